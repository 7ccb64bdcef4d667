import type { Locator, Page } from '@playwright/test';
import type { CustomerData } from '#backend/customers';
import { findOrders, orderWithoutAppointment, readOrder, rows } from './support/orders';
import { openWith } from './support/session';
import { addFirst, dialog, expect, field, openAs, people, press, reload, says, seen, send, test, waitForDraft } from './support/test';

const cell = (row: Locator, label: string) => row.getByLabel(label, { exact: true });
const recommendation = (page: Page) => page.getByLabel('Garage recommendations').filter({ visible: true });

/** Sells a maintenance contract with two free vehicle washes, valid for a year. */
async function sellContract(page: Page): Promise<void> {
  await press(page, 'Maintenance contract');
  await press(page, 'New contract');
  await field(page, 'Contract name').fill('Silver');
  await field(page, 'Contract price').fill('1000');
  await page.getByRole('button', { name: 'Tax' }).click();
  await page.getByRole('radio', { name: '18%' }).click();
  await press(page, 'Apply');
  await page.locator('ion-select', { hasText: 'Validity' }).click();
  await page.locator('ion-popover').getByText('12 months', { exact: true }).click();
  await press(page, 'Add service');
  await dialog(page).getByText('Vehicle wash').click();
  await press(page, 'Choose');
  await field(page, 'Qty').fill('2');
  await press(page, 'Create contract');
  // if the vehicle already has a contract, the app asks first
  const replace = page.getByText('Sell another contract?');
  const invoice = page.getByRole('button', { name: 'Create maintenance contract invoice' });
  await expect(replace.or(invoice)).toBeVisible();
  if (await replace.isVisible()) await press(page, 'Continue');
  await invoice.dblclick();
}

test('an order keeps its input while a maintenance contract is sold, and can use the contract', async ({ page }) => {
  test.slow();
  await openAs(page, people.anita);
  const { user_info_response: userInfo, user_vehicle_info_response: vehicleInfo } = await orderWithoutAppointment(page);
  await openWith(page, '/create-repair-order', { mode: 'CREATE', userInfo, vehicleInfo });
  await addFirst(page, 'Add part');
  await cell(rows(page).first(), 'Rate').fill('118');
  await recommendation(page).fill('Align the wheels');
  await sellContract(page);

  await expect(page).toHaveURL(/create-repair-order/);
  await expect(recommendation(page)).toHaveValue('Align the wheels');
  await expect(cell(rows(page).last(), 'Rate')).toHaveValue('118.00');
  await says(page, 'Silver');
  // the contract's wash was added, because the order had no services
  await expect(rows(page)).toHaveCount(2);
  await press(page, 'Apply contract discount');
  await expect(cell(rows(page).first(), 'Discount %')).toHaveValue('100.00');
  await waitForDraft(page, '"applied":');
  await page.reload();
  await expect(cell(rows(page).first(), 'Discount %')).toHaveValue('100.00');

  // an existing order, whose unsaved changes are kept only in the browser's history
  const [order] = (await findOrders(page, 'statuses=IN_PROGRESS')).filter((item) => item.services_break_up.length && item.user_car_id);
  await openWith(page, '/order-details', { order });
  await press(page, 'Options');
  await press(page, 'Edit order');
  await cell(rows(page).first(), 'Qty').fill('7');
  await press(page, 'Maintenance contract');
  await press(page, 'Back');
  await sellContract(page);
  await expect(cell(rows(page).first(), 'Qty')).toHaveValue('7');
  await says(page, 'Silver');
  await press(page, 'Update order');
  await expect(page.getByText('Order updated successfully').or(page.getByText('Contract discount applied?'))).toBeVisible();
});

test('an order keeps its input when its vehicle gets a new owner', async ({ page }) => {
  test.slow();
  await openAs(page, people.anita);
  const stored = await orderWithoutAppointment(page);
  const changeOwner = async () => {
    await press(page, 'Edit vehicle');
    await press(page, 'Change ownership');
    // textContent, because innerText is empty while the dialog opens
    const name = ((await dialog(page).getByRole('radio').first().locator('bdi').textContent()) ?? '').trim();
    await dialog(page).getByRole('radio').first().click();
    await dialog(page).getByRole('button', { name: 'Change ownership' }).click();
    await press(page, 'Confirm');
    await expect(dialog(page)).toHaveCount(0);
    // the previous editor is still visible for a moment
    await expect(seen(page, 'app-visit-card').filter({ hasText: name })).toBeVisible();
    await expect(seen(page, 'app-visit-card')).toHaveCount(1);
    return name;
  };
  await openWith(page, '/order-details', { order: stored });
  await press(page, 'Options');
  await press(page, 'Edit order');
  await recommendation(page).fill('Align the wheels');
  const name = await changeOwner();
  await expect(recommendation(page)).toHaveValue('Align the wheels');
  await reload(page, 'Align the wheels');
  await expect(recommendation(page)).toHaveValue('Align the wheels');
  await expect(seen(page, 'app-visit-card')).toContainText(name);
  // leaving with unsaved changes needs a confirmation
  await press(page, 'Back');
  await expect(page.locator('ion-alert')).toBeVisible();
  await page.locator('ion-alert').getByRole('button').first().click();
  await press(page, 'Update order');
  await press(page, 'OK');
  const changed = await readOrder(page, stored.order_id);
  expect(changed).toMatchObject({ garage_recommendation: 'Align the wheels', user_info_response: { display_name: name } });

  const { user_info_response: userInfo, user_vehicle_info_response: vehicleInfo } = changed;
  await openWith(page, '/create-repair-order', { mode: 'CREATE', userInfo, vehicleInfo, odometer: 45200 });
  await addFirst(page, 'Add part');
  await cell(rows(page).first(), 'Rate').fill('118');
  await page.getByPlaceholder('Customer requests/complaints').first().fill('Brakes squeal');
  const nextOwner = await changeOwner();
  const expectUnchanged = async () => {
    await expect(cell(rows(page).first(), 'Rate')).toHaveValue('118.00');
    await expect(page.getByPlaceholder('Customer requests/complaints').filter({ visible: true }).first()).toHaveValue('Brakes squeal');
    await expect(page.getByRole('button', { name: '45200 Km' }).filter({ visible: true })).toBeVisible();
  };
  await expectUnchanged();
  await page.reload();
  await expectUnchanged();
  await press(page, 'Continue');
  await press(page, 'Create repair order');
  await press(page, 'Without signature');
  await expect(page.getByText('Order created successfully')).toBeVisible();
  const [newOrder] = await findOrders(page, 'order_type=REPAIR_ORDER');
  expect(newOrder).toMatchObject({ user_car_id: vehicleInfo!.user_car_id, user_info_response: { display_name: nextOwner } });
});

test('if a vehicle is sold in another window, its open order is for the new owner', async ({ page, isMobile }) => {
  test.slow();
  await openAs(page, people.anita);
  const order = (await findOrders(page, 'statuses=VEHICLE_READY')).find((item) => item.user_car_id && !item.customer_amc_package_id)!;
  const { order_id, user_info_response: seller, user_vehicle_info_response: vehicleInfo } = order;
  const { customer_list } = await send<{ customer_list: CustomerData[] }>(page, 'GET', 'customer/customer/search/v2?garage_id=1');
  const buyer = customer_list.find(({ user_id }) => user_id !== seller!.user_id)!;
  const sellTo = ({ user_id }: CustomerData) =>
    send(page, 'PUT', `customer/customer/user_car/${vehicleInfo!.user_car_id}/owner?to_customer_id=${user_id}`, {});
  const message = page.getByText('This vehicle has a new owner. Please check the customer.');
  const confirmNewOwner = async () => {
    await expect(message).toBeVisible();
    await press(page, 'OK');
  };
  const expectCustomer = async ({ display_name }: CustomerData) => {
    await confirmNewOwner();
    await expect(seen(page, 'app-visit-card').filter({ hasText: display_name })).toBeVisible();
    await expect(seen(page, 'app-visit-card')).toHaveCount(1);
  };
  await openWith(page, '/order-details', { order });
  await press(page, 'Prepare invoice');
  await recommendation(page).fill('Align the wheels');
  await press(page, 'Preview invoice');
  await sellTo(buyer);
  await press(page, 'Create invoice');
  await confirmNewOwner();
  await press(page, 'Back');
  await press(page, 'Preview invoice');
  await expectCustomer(buyer);
  // the vehicle goes back to the previous owner
  await sellTo(seller!);
  await press(page, 'Preview invoice');
  await expectCustomer(seller!);
  await press(page, 'Preview invoice');
  await press(page, 'Create invoice');
  await press(page, 'Do not set');
  const billed = { order_status: 'PAYMENT_DUE', customer_id: seller!.user_id, garage_recommendation: 'Align the wheels' };
  expect(await readOrder(page, order_id)).toMatchObject(billed);

  await openWith(page, '/create-repair-order', { mode: 'CREATE', userInfo: seller, vehicleInfo });
  await addFirst(page, 'Add part');
  await cell(rows(page).first(), 'Rate').fill('118');
  await sellTo(buyer);
  await press(page, 'Continue');
  await expectCustomer(buyer);
  await expect(cell(rows(page).first(), 'Rate')).toHaveValue('118.00');
  await press(page, 'Continue');
  await sellTo(seller!);
  await press(page, 'Create repair order');
  if (isMobile) await press(page, 'Without signature');
  await expect(message).toBeVisible();
  await expect(message).toBeHidden();
  await press(page, 'Back');
  await press(page, 'Continue');
  await expectCustomer(seller!);
  await expect(cell(rows(page).first(), 'Rate')).toHaveValue('118.00');
});
