import type { Locator, Page } from '@playwright/test';
import type { PageParams } from '#core/pages/page-table';
import type { CustomerAmcPackage } from '#backend/contracts';
import type { CustomerCredit } from '#backend/customers';
import type { Order } from '#backend/orders';
import type { ServicePackage } from '#backend/packages';
import { drawSignature, findOrders, rows } from './support/orders';
import { openWith } from './support/session';
import { addFirst, dialog, expect, failNext, openAs, people, press, reload, says, send, test, waitForDraft } from './support/test';

const total = (page: Page) =>
  page
    .locator('ion-footer')
    .filter({ visible: true })
    .getByText(/^₹ [\d,]+/);
const cell = (row: Locator, label: string) => row.getByLabel(label, { exact: true });

async function startOrder(page: Page, plate: string) {
  await page.getByRole('searchbox').fill(plate);
  await page.getByRole('button', { name: plate }).first().click();
  await press(page, 'Next');
}

test('the draft of a new order is kept and can be continued', async ({ page }) => {
  test.slow();
  await openAs(page, people.anita, '/create-customer');
  await startOrder(page, 'KA01');
  await press(page, 'Continue');
  await expect(page.getByText('Please select at least one part/service')).toBeVisible();

  await addFirst(page, 'Add service');
  await cell(rows(page).first(), 'Rate').fill('100');
  await addFirst(page, 'Add part');
  await cell(rows(page).last(), 'Rate').fill('118');
  await rows(page).last().getByRole('button', { name: 'Tax %' }).click();
  await page.getByRole('radio', { name: '18%' }).click();
  await press(page, 'OK');
  await expect(total(page)).toHaveText('₹ 236.00');

  // the order total is 200 before tax
  const discount = page.getByLabel('Discount', { exact: true });
  await discount.fill('201');
  await expect(page.getByText('Entered discount amount is greater than total order estimate')).toBeVisible();
  await discount.fill('20');
  await expect(total(page)).toHaveText('₹ 212.40');
  await expect(cell(rows(page).first(), 'Discount %')).not.toBeEditable();
  await page.getByPlaceholder('Customer requests/complaints').first().fill('Brakes squeal');
  await press(page, 'Odometer');
  await page.getByPlaceholder('Km*').fill('٤٥,200.9');
  await press(page, 'Add');
  await press(page, '45200 Km');
  await page.locator('ion-alert').getByRole('button', { name: 'Add' }).click();
  await expect(page.getByRole('button', { name: '45200 Km' })).toBeVisible();

  await press(page, 'Back');
  await press(page, 'Next');
  await expect(page.getByText('Do you want to continue from draft?')).toBeVisible();
  await press(page, 'Yes');
  const expectUnchanged = async () => {
    await expect(total(page)).toHaveText('₹ 212.40');
    await expect(rows(page)).toHaveCount(2);
    await expect(page.getByPlaceholder('Customer requests/complaints').filter({ visible: true }).first()).toHaveValue('Brakes squeal');
  };
  await expectUnchanged();
  await page.reload();
  await expectUnchanged();

  await press(page, 'Continue');
  await expect(page.getByRole('button', { name: 'Create repair order' })).toBeVisible();
  await says(page, '212.40');
  await press(page, 'Back');
  await expectUnchanged();

  await cell(rows(page).first(), 'Qty').fill('');
  await press(page, 'Continue');
  await expect(rows(page).first().getByText('Entered service quantity must be greater than 0')).toBeVisible();

  await press(page, 'Reset');
  await press(page, 'OK');
  await expect(rows(page)).toHaveCount(0);
  await page.reload();
  await expect(total(page)).toHaveText('₹ 0.00');
});

test('recommendations are numbered in the order of selection, after the existing ones', async ({ page }) => {
  await openAs(page, people.anita);
  const orders = await findOrders(page, 'statuses=IN_PROGRESS');
  const order = { ...orders[0]!, garage_recommendation: '1. Align the wheels\n' };
  await openWith(page, '/create-repair-order', { mode: 'EDIT', order, userInfo: order.user_info_response } satisfies Partial<
    PageParams['CreateRepairOrder']
  >);
  await expect(rows(page).first()).toBeVisible();
  await page.waitForLoadState('networkidle');
  await failNext(page, { method: 'GET', path: 'customer/garage/:g/property/v1/names', status: 500 });
  await page.reload();
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();

  // the garage's settings, which failed to load, are requested again
  await press(page, 'Add service');
  await press(page, 'Close');
  await press(page, 'Select');
  await page.getByRole('checkbox', { name: 'Rotate the tyres' }).click();
  await page.getByRole('checkbox', { name: 'Change the brake pads' }).click();
  await dialog(page).getByRole('button', { name: 'Select' }).click();
  await expect(page.getByLabel('Garage recommendations')).toHaveValue(
    '1. Align the wheels\n2. Rotate the tyres at the next visit\n3. Change the brake pads within 5,000 km\n',
  );
});

test('an order is updated only once, even if the backend fails at first', async ({ page }) => {
  // Imran may give a discount of up to 10 %
  await openAs(page, people.imran);
  const orders = await findOrders(page, 'statuses=IN_PROGRESS');
  const order = orders.find(({ services_break_up }) => services_break_up.length)!;
  await openWith(page, '/order-details', { order });
  await press(page, 'Options');
  await press(page, 'Edit order');

  await cell(rows(page).first(), 'Qty').fill('7');
  const percent = cell(rows(page).first(), 'Discount %');
  await percent.fill('12.5');
  await expect(page.getByText('Discount % cannot be greater than Max Discount of 10 %')).toBeVisible();
  await percent.fill('7.5');
  const shownTotal = Number((await total(page).innerText()).replace(/[^\d.]/g, ''));
  expect(shownTotal).not.toBe(order.total_invoice_amount);

  // phones unload the page while the user is in another app
  await reload(page, '"7.5"');
  await expect(percent).toHaveValue('7.5');
  await press(page, 'Back');
  await expect(page.getByText('Do you want to continue without saving your changes?')).toBeVisible();
  await press(page, 'Cancel');

  // what a colleague has entered meanwhile isn't lost either
  const advice = page.getByLabel('Garage recommendations');
  await advice.fill('Change the brake pads');
  await send(page, 'PUT', `oms/order/${order.order_id}`, { garage_recommendation: 'The brakes are worn' });
  await press(page, 'Update order');
  await expect(page.getByText('Saved now: The brakes are worn (Garage recommendations)')).toBeVisible();
  await press(page, 'Cancel');
  await advice.fill('The brakes are worn');
  // the user's own tags are saved at once, and don't count as a colleague's change
  await page.locator('app-tags-card').getByRole('button').click();
  await dialog(page).getByText('Fleet').click();
  await press(page, 'Choose');
  await expect(dialog(page)).toHaveCount(0);

  await failNext(page, { method: 'PUT', path: 'oms/order/:id', status: 500 });
  await press(page, 'Update order');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  await expect(cell(rows(page).first(), 'Qty')).toHaveValue('7');

  // the order is stored while the page reloads, which doesn't count as a colleague's change
  await failNext(page, { method: 'PUT', path: 'oms/order/:id', delay_ms: 1000 });
  const saving = page.waitForRequest((request) => request.method() === 'PUT');
  await press(page, 'Update order');
  await saving;
  await page.reload();
  const quantity = async () => (await send<Order>(page, 'GET', `oms/order/data?order_id=${order.order_id}`)).services_break_up[0]!.quantity;
  await expect.poll(quantity).toBe(7);

  const sent: string[] = [];
  page.on('request', (request) => {
    if (request.method() === 'PUT') sent.push(request.url());
  });
  await failNext(page, { method: 'PUT', path: 'oms/order/:id', delay_ms: 500 });
  await page.getByRole('button', { name: 'Update order' }).evaluate((button: HTMLElement) => {
    button.click();
    button.click();
  });
  await expect(page.getByText('Order updated successfully')).toBeVisible();
  expect(sent).toHaveLength(1);
  await press(page, 'OK');
  await expect(page).toHaveURL(/repair-order/);
  await expect(page.getByText(`#${order.external_order_id}`).filter({ visible: true }).first()).toBeVisible();
  const after = await send<Order>(page, 'GET', `oms/order/data?order_id=${order.order_id}`);
  expect([after.total_invoice_amount, after.services_break_up[0]!.quantity, after.order_status]).toEqual([shownTotal, 7, 'IN_PROGRESS']);
});

test('the next order of a vehicle with a contract offers the services and parts that are left in it', async ({ page }) => {
  await openAs(page, people.anita);
  const [contract] = await send<CustomerAmcPackage[]>(page, 'GET', 'oms/customer_amc_package/all');
  const { customer_id, vehicle_id, customer_package_id } = contract!;
  // an agreed discount could be as high as that of the contract
  const { customer_credit_id } = await send<Partial<CustomerCredit>>(page, 'GET', `oms/credit?customerId=${customer_id}`);
  if (customer_credit_id) await send(page, 'DELETE', `oms/credit?creditId=${customer_credit_id}`);
  // the used quantities of the contract's two washes and its oil filter
  const used = async () => {
    const { services, parts } = await send<CustomerAmcPackage>(page, 'GET', `oms/customer_amc_package/${customer_package_id}`);
    return [...services, ...parts].map(({ availed_quantity }) => availed_quantity);
  };
  const orders = await findOrders(page, `user_id=${customer_id}`);
  const { user_info_response: userInfo, user_vehicle_info_response: vehicleInfo } = orders.find((item) => item.user_car_id === vehicle_id)!;
  const next = { mode: 'CREATE', userInfo, vehicleInfo } as const;
  await openWith(page, '/create-repair-order', next);
  await expect(rows(page)).toHaveCount(2);
  await press(page, 'Continue');
  await expect(page.getByText('are you sure you have applied the discount?')).toBeVisible();
  await press(page, 'Go back');
  await press(page, 'Apply contract discount');
  await expect(total(page)).toHaveText('₹ 0.00');

  // a discount on the whole order doesn't change the items that are free under the contract, even after a reload
  await addFirst(page, 'Add part');
  await cell(rows(page).last(), 'Rate').fill('100');
  await page.getByLabel('Discount', { exact: true }).fill('10');
  const wash = rows(page).first();
  await expect(cell(wash, 'Discount %')).toHaveValue('100.00');
  await waitForDraft(page, '"discountValue":"10"');
  const failure = { method: 'GET', path: 'oms/customer_amc_package', status: 500 } as const;
  await failNext(page, failure);
  await page.reload();
  await expect(rows(page)).toHaveCount(3);
  await expect(cell(wash, 'Discount %')).toHaveValue('100.00');
  // the app doesn't know whether the contract is still valid
  await failNext(page, { ...failure, times: 2 });
  await press(page, 'Continue');
  await expect(page.getByText("The vehicle's maintenance contract could not be loaded")).toBeVisible();
  // the contract also includes a discount on the added part
  await press(page, 'Continue');
  await expect(page.getByText('are you sure you have applied the discount?')).toBeVisible();
  await press(page, 'Go back');
  await press(page, 'Apply contract discount');
  await press(page, 'Continue');
  await press(page, 'Create repair order');
  await drawSignature(page);
  await press(page, 'Save');
  await expect(page).toHaveURL(/repair-order/);
  expect(await used()).toEqual([1, 1]);

  // one more wash is left for this order, whose own first wash doesn't count as used
  const [order] = await findOrders(page, `amc_package_id=${customer_package_id}`);
  expect(order!.order_type).toBe('AMC');
  await openWith(page, '/order-details', { order });
  await expect(page.getByText('Yearly care contract')).toBeVisible();
  await press(page, 'Options');
  await press(page, 'Edit order');
  await cell(wash, 'Qty').fill('2');
  await expect(cell(wash, 'Discount %')).toHaveValue('100.00');
  await press(page, 'Update order');
  await press(page, 'OK');
  expect(await used()).toEqual([2, 1]);

  await openWith(page, '/create-repair-order', next);
  await says(page, 'Yearly care contract');
  await expect(rows(page)).toHaveCount(0);
});

test('packages add their listed price to an order, and removing a package removes its items', async ({ page }) => {
  await openAs(page, people.anita);
  const [existing] = await findOrders(page, 'statuses=IN_PROGRESS');
  const { user_info_response: userInfo, user_vehicle_info_response: vehicleInfo } = existing!;
  await openWith(page, '/create-repair-order', { mode: 'CREATE', userInfo, vehicleInfo });
  await addFirst(page, 'Add part');
  await cell(rows(page).first(), 'Rate').fill('100');
  const before = await total(page).innerText();

  const choose = async (...names: string[]) => {
    await press(page, 'Add package');
    for (const name of names) await dialog(page).getByRole('checkbox', { name }).click();
    await press(page, 'Choose');
    await expect(dialog(page)).toHaveCount(0);
  };
  await choose('Oil change', 'Summer check');
  await says(page, 'Summer check');
  const packages = await send<ServicePackage[]>(page, 'GET', 'oms/service_package?garage_id=1');
  const findPackage = (name: string) => packages.find(({ service_package_name }) => service_package_name === name)!;
  const amount = (text: string) => Number(text.replace(/[^\d.]/g, ''));
  const expected = amount(before) + findPackage('Oil change').mrp! + findPackage('Summer check').mrp!;
  expect(amount(await total(page).innerText())).toBeCloseTo(expected, 2);
  const discount = page.getByLabel('Discount', { exact: true });
  await discount.fill('10');
  await expect.poll(async () => expected - amount(await total(page).innerText())).toBeGreaterThan(9);
  await discount.fill('');
  await expect.poll(async () => amount(await total(page).innerText())).toBeCloseTo(expected, 2);
  await press(page, 'Continue');
  await press(page, 'Create repair order');
  await drawSignature(page);
  await press(page, 'Save');
  await expect(page).toHaveURL(/repair-order/);

  const [order] = await findOrders(page, `user_id=${userInfo!.user_id}&statuses=CREATED`);
  expect(order!.total_invoice_amount).toBeCloseTo(expected, 2);
  // the contents of the package have changed since, and it is no longer sold
  const { service_package_id, service_package_name } = findPackage('Summer check');
  const { services_json } = findPackage('Oil change');
  const changes = { garage_id: 1, service_package_name, active: false, mrp: 9999, services_json, parts_json: [] };
  await send(page, 'PUT', `oms/service_package/${service_package_id}`, changes);
  await openWith(page, '/create-repair-order', { mode: 'EDIT', order, userInfo });
  await failNext(page, { method: 'GET', path: 'oms/service_package/v1', status: 500 });
  await press(page, 'Add package');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  await choose('Oil change', 'Summer check');
  await expect(rows(page)).toHaveCount(1);
  await expect(total(page)).toHaveText(before);
});

test("the page doesn't move when a response arrives late", async ({ page }) => {
  await openAs(page, people.anita);
  const [order] = await findOrders(page, 'order_type=REPAIR_ORDER&statuses=IN_PROGRESS');
  const [unpaid] = await findOrders(page, 'order_type=REPAIR_ORDER&statuses=PAYMENT_DUE');
  const { user_info_response: userInfo, user_vehicle_info_response: vehicleInfo } = order!;
  const stock = await send<{ stock_master_response_list: object[] }>(page, 'GET', 'oms/stock/v2?garage_id=1&page_number=0');
  const [stock_data] = stock.stock_master_response_list;
  const settings = '**/property/v1/names*';
  const pages = [
    { address: '/order-details', params: { order }, delayed: settings, lateText: 'Bay', fixedText: 'Created at' },
    {
      address: '/create-repair-order',
      params: { mode: 'EDIT', order, userInfo, vehicleInfo },
      delayed: settings,
      lateText: 'Maintenance contract',
      fixedText: 'Garage recommendations',
    },
    {
      address: '/customer-details',
      params: { customer: unpaid!.user_info_response },
      delayed: '**/payment/customer/*/summary*',
      lateText: 'Clear due',
      fixedText: 'NOTIFICATIONS',
    },
    {
      address: '/tabs/private/inventory-add-new-stock',
      params: { mode: 'EDIT', stock_data },
      delayed: '**/oms/garage_vendor?*',
      lateText: 'Lakshmi Lubricants',
      fixedText: 'Work in progress',
    },
    { address: '/tabs/dashboard', params: {}, delayed: '**/order/due/v2*', lateText: /^₹[\d,.]+$/, fixedText: 'Payment due' },
  ];
  for (const { address, params, delayed, lateText, fixedText } of pages) {
    let respond = () => {};
    const measured = new Promise<void>((resolve) => (respond = resolve));
    await page.route(delayed, async (route) => {
      await measured;
      await route.fallback();
    });
    await openWith(page, address, params);
    const element = page.getByText(fixedText).filter({ visible: true });
    const top = async () => Math.round((await element.boundingBox())!.y);
    await expect(element).toBeVisible();
    await page.evaluate(() => document.fonts.ready);
    await expect(page.getByText(lateText, { exact: true }).filter({ visible: true })).toHaveCount(0);
    const before = await top();
    respond();
    await expect(page.getByText(lateText, { exact: true }).filter({ visible: true }).first()).toBeVisible();
    expect(await top()).toBe(before);
    await page.unrouteAll({ behavior: 'ignoreErrors' });
  }
});

test('a desktop screen shows eight rows of an order at once', { tag: '@desktop' }, async ({ page }) => {
  await openAs(page, people.anita);
  const orders = await findOrders(page, 'statuses=IN_PROGRESS');
  const order = orders.find(({ services_break_up, parts_break_up }) => services_break_up.length && parts_break_up.length)!;
  const four = <T>([line]: T[], id: string) => [1, 2, 3, 4].map((number) => ({ ...line, [id]: number }));
  const services_break_up = four(order.services_break_up, 'service_id');
  const parts_break_up = four(order.parts_break_up, 'part_id');
  const input = { mode: 'EDIT', order: { ...order, services_break_up, parts_break_up }, userInfo: order.user_info_response };
  await openWith(page, '/create-repair-order', input);
  await expect(rows(page)).toHaveCount(8);
  for (const row of await rows(page).all()) await expect(cell(row, 'Rate')).toBeInViewport({ ratio: 1 });
});
