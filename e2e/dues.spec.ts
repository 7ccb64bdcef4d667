import type { Page } from '@playwright/test';
import type { CustomerData, InsuranceCompany, InsurerTotals } from '#backend/customers';
import type { Order } from '#backend/orders';
import { formatAmount, formatExact } from '#rules/money/rounding';
import { findOrders } from './support/orders';
import { openWith } from './support/session';
import {
  answer,
  expect,
  failNext,
  loseAnswer,
  openAs,
  people,
  press,
  reload,
  says,
  seen,
  send,
  test,
  waitForLateResponse,
} from './support/test';

const PAY = 'oms/payment/all';
const rows = (page: Page) => seen(page, 'app-due-row');
const tick = (page: Page, index: number) => rows(page).nth(index).getByRole('checkbox');
const paymentTotal = (page: Page) => seen(page, 'ion-footer .vm-total');
const number = (amount: string) => Number(amount.replace(/[^\d.-]/g, ''));

async function savePayment(page: Page): Promise<void> {
  await press(page, 'Save payment');
  await answer(page, 'Save payment');
}

/** Creates a customer with this number of unpaid orders of 100.10 each. */
async function createFleet(page: Page, count: number): Promise<CustomerData> {
  const mobile_number = '919812300000';
  const fleet = await send<CustomerData>(page, 'POST', 'customer/customer', {
    display_name: 'Forty Cabs',
    mobile_number,
    garage_id: 1,
    address: {},
  });
  const { user_id: customer_id } = fleet;
  const bill = async () => {
    const services_break_up = [{ service_id: 1, service_name: 'Oil change', quantity: 1, unit_price: 100.1, price: 100.1 }];
    const order = { garage_id: 1, customer_id, order_type: 'REPAIR_ORDER', services_break_up, total_invoice_amount: 100.1 };
    const { order_id } = await send<Order>(page, 'POST', 'oms/order/order', order);
    await send(page, 'POST', 'oms/invoice', { order_id, total: 100.1 });
  };
  await Promise.all(Array.from({ length: count }, bill));
  return fleet;
}

/** Creates a bill of 118, half of which is paid by an insurer. */
async function createClaim(page: Page): Promise<void> {
  const orders = await findOrders(page);
  const car = orders.map((order) => order.user_vehicle_info_response).find((item) => item?.insurance_company_id)!;
  const tax_category = { tax_category_id: 1, tax_name: 'GST 18', total_value: 18, tax_component_list: [] };
  const dent = { service_id: 1, service_name: 'Dent', quantity: 1, unit_price: 100, price: 100, tax_category, insurance_percentage: 50 };
  const { order_id } = await send<Order>(page, 'POST', 'oms/order/order', {
    garage_id: 1,
    customer_id: car.user_id,
    user_car_id: car.user_car_id,
    insurance_company_id: car.insurance_company_id,
    order_type: 'REPAIR_ORDER',
    split_bill_enabled: true,
    total_invoice_amount: 118,
    services_break_up: [dent],
  });
  await send(page, 'POST', 'oms/invoice/split_bill', { invoice_data: { order_id, uuid: crypto.randomUUID() } });
}

test('one transfer pays fifty orders of a fleet, and is stored only once in spite of failures', async ({ page, pageErrors }) => {
  test.slow();
  await openAs(page, people.anita, '/customer');
  const fleet = await createFleet(page, 60);
  await page.reload();
  await seen(page, '.vm-person').filter({ hasText: 'Forty Cabs' }).first().click();
  const due = seen(page, '.shares > .vm-bar').filter({ hasText: 'Total due' });
  await expect(due).toContainText('6,006.00');
  await due.getByRole('button', { name: 'Clear due' }).click();

  await expect(rows(page)).toHaveCount(50);
  await press(page, 'Load more');
  await expect(rows(page)).toHaveCount(60);
  await press(page, 'Save payment');
  await says(page, 'Please select at least one valid order to continue');
  await page.getByRole('checkbox', { name: 'Selected 0 of 60' }).click();
  await expect(paymentTotal(page)).toContainText('5,005.00');
  await tick(page, 50).click();
  await says(page, 'Excess order selection');
  await answer(page, 'OK');
  await expect(tick(page, 50)).not.toBeChecked();

  const amount = rows(page).nth(4).getByLabel('Paying now');
  await amount.evaluate((field) => field.scrollIntoView({ block: 'end' }));
  await amount.fill('100.11');
  await amount.blur();
  await says(page, 'Amount paid cannot be greater than due amount');
  await expect(page.getByText('Please select at least one valid order to continue')).toBeHidden();
  // the message doesn't cover the field
  const isSeen = await amount.evaluate((field) => {
    const { left, top, width, height } = field.getBoundingClientRect();
    return document.elementFromPoint(left + width / 2, top + height / 2) === field;
  });
  expect(isSeen).toBe(true);
  await amount.fill('50.05');
  await expect(paymentTotal(page)).toContainText('4,954.95');
  // the selected orders of the second page are restored, too
  await tick(page, 0).click();
  await tick(page, 55).click();
  await page.getByLabel('Reference number').fill('NEFT-4711');
  await reload(page, 'NEFT-4711');
  await expect(page.getByRole('checkbox', { name: 'Selected 50 of 60' })).toBeVisible();
  await expect(paymentTotal(page)).toContainText('4,954.95');
  await expect(page.getByLabel('Reference number')).toHaveValue('NEFT-4711');

  // a colleague records a payment for one of the orders: nothing is stored, and the other orders stay selected
  const { orders } = await send<{ orders: Order[] }>(
    page,
    'GET',
    `oms/invoice/search?garage_id=1&customer_id=${fleet.user_id}&page_size=99`,
  );
  const { order_id, invoice_id } = orders[5]!;
  await send(page, 'PUT', PAY, [{ order_id, invoice_id, amount: 100.1, payment_channel: 'CASH', uuid: 'colleague' }]);
  await savePayment(page);
  await says(page, 'The amount due has changed. Please check it.');
  await expect(page.getByRole('checkbox', { name: 'Selected 49 of 59' })).toBeVisible();
  await expect(paymentTotal(page)).toContainText('4,854.85');

  // the payment is stored, but the response is lost. Sending it again doesn't store a second one
  await loseAnswer(page, `**/${PAY}`);
  await savePayment(page);
  await says(page, 'Check your internet connection');
  pageErrors.splice(0);
  await savePayment(page);
  await expect(due).toContainText(formatAmount(6006 - 100.1 - 4854.85));
  const paid = await send<{ total_paid: number }>(page, 'GET', `oms/payment/customer/${fleet.user_id}/summary`);
  expect(paid.total_paid).toBe(4954.95);
});

test('an insurer is added, and another one pays its due amount', async ({ page }) => {
  await openAs(page, people.anita, '/tabs/menu-screen');
  await createClaim(page);
  await page.getByText('Insurance partners').click();
  await press(page, 'Add');
  await page.getByLabel('Insurance company *').fill('Harbour Mutual');
  await press(page, 'Save & close');
  const card = (name: string) => seen(page, 'app-insurer-info-card').filter({ hasText: name });
  await expect(card('Harbour Mutual').first()).toContainText('Invoices: 0');

  const totals = await send<InsurerTotals[]>(page, 'GET', 'oms/insurance/company?garage_id=1');
  const insurers = await send<InsuranceCompany[]>(page, 'GET', 'customer/insurance?garage_id=1');
  const dues = await send<{ orders: Order[] }>(page, 'GET', 'oms/invoice/due/clear?garage_id=1&page_size=99');
  const id = dues.orders[0]!.insurance_company_id!;
  const insurer = insurers.find((insuranceCompany) => insuranceCompany.id === id)!;
  const { amount, invoiceCount } = totals.find(({ insuranceCompanyId }) => insuranceCompanyId === id)!;
  await expect(card(insurer.insurance_company_name)).toContainText(`Invoices: ${invoiceCount}`);
  await card(insurer.insurance_company_name).getByRole('button').click();
  const { amount: paid } = await send<{ amount: number }>(page, 'GET', `oms/insurance/company/paid/${id}?garage_id=1`);
  const details = seen(page, 'app-insurer-info-card[isDetails]').filter({ hasText: insurer.insurance_company_name });
  await expect(details).toContainText(formatExact(amount));
  await expect(details).toContainText(formatAmount(amount - paid));

  await press(page, 'Edit');
  await page.getByLabel('Tax no.', { exact: true }).fill('29AAACN4165C2ZP');
  await press(page, 'Save & close');
  await expect(details).toContainText('29AAACN4165C2ZP');

  await seen(page, 'ion-toggle').click();
  await reload(page, '"dueOnly":true');
  await expect(seen(page, 'ion-toggle')).toHaveJSProperty('checked', true);
  const unpaid = dues.orders.filter((order) => order.insurance_company_id === id);
  for (const { external_order_id } of unpaid)
    await expect(seen(page, 'app-order-card').filter({ hasText: `#${external_order_id}` })).toBeVisible();
  await press(page, 'Clear due');
  await page.getByRole('checkbox', { name: `Selected 0 of ${unpaid.length}` }).click();
  await expect.poll(async () => number(await paymentTotal(page).innerText())).toBeCloseTo(amount - paid, 2);
  await failNext(page, { method: 'PUT', path: PAY, status: 500 });
  await savePayment(page);
  await says(page, 'Something went wrong. Please contact administrator.');
  await savePayment(page);
  await expect(details).toContainText(/₹0\.00/);
  const remaining = await send<{ orders: Order[] }>(page, 'GET', `oms/invoice/due/clear?garage_id=1&insurance_company_id=${id}`);
  expect(remaining.orders).toEqual([]);
});

/**
 * Delays the next response of an address: the backend handles the request at once, but the page gets the response only after `arrive()`.
 */
function holdNext(page: Page, address: string) {
  let release = () => {};
  const released = new Promise<void>((resolve) => (release = resolve));
  const handled = new Promise<void>((resolve) => {
    void page.route(
      address,
      async (route) => {
        const response = await route.fetch();
        resolve();
        await released;
        await route.fulfill({ response });
      },
      { times: 1 },
    );
  });
  const arrive = async () => {
    const response = page.waitForResponse(address);
    release();
    await waitForLateResponse(page, response);
  };
  return { handled, arrive };
}

test("a response that arrives late doesn't replace newer data", async ({ page }) => {
  await openAs(page, people.anita, '/customer');
  const customer = await createFleet(page, 1);

  await openWith(page, '/customer-details', { customer });
  await press(page, 'Clear due');
  await expect(rows(page)).toHaveCount(1);
  const unpaid = holdNext(page, '**/payment/customer/*/summary*');
  await press(page, 'Back');
  await unpaid.handled;
  await press(page, 'Clear due');
  await tick(page, 0).click();
  await savePayment(page);
  const due = seen(page, '.shares > .vm-bar').filter({ hasText: 'Total due' });
  await expect(due).toContainText('₹0.00');
  await unpaid.arrive();
  await expect(due).toContainText('₹0.00');

  const previous = holdNext(page, '**/oms/order/count*');
  await page.goto('/tabs/dashboard');
  await previous.handled;
  await page.getByRole('tab', { name: 'More' }).click();
  await expect(seen(page, 'ion-item, button').filter({ hasText: 'My garage' }).first()).toBeVisible();
  await createFleet(page, 1);
  await page.getByRole('tab', { name: 'Home' }).click();
  const count = seen(page, '.vm-tile').filter({ hasText: 'Payment due' }).locator('.vm-status');
  const latest = await count.innerText();
  await previous.arrive();
  await expect(count).toHaveText(latest);
});

test("if a payment was stored without a response, the next amount isn't added without a confirmation", async ({ page, pageErrors }) => {
  await openAs(page, people.anita, '/customer');
  const fleet = await createFleet(page, 2);
  await openWith(page, '/customer-due-clear', { customer_data: fleet });
  const amount = rows(page).first().getByLabel('Paying now');
  await amount.fill('99.60');
  await press(page, 'Save payment');
  await says(page, /₹0\.50. stays unpaid and won't be requested again/);
  await answer(page, 'Cancel');
  await loseAnswer(page, `**/${PAY}`);
  const total = seen(page, 'ion-footer .vm-pair').filter({ hasText: 'Total due' });
  for (const [typed, message] of [
    ['40', 'Check your internet connection'],
    ['50', 'Something went wrong'],
    ['50', 'Your first attempt was saved after all'],
  ] as const) {
    if (message.startsWith('Something')) await failNext(page, { method: 'GET', path: 'oms/order/search/v3', status: 500 });
    await amount.fill(typed);
    await savePayment(page);
    await says(page, message);
  }
  pageErrors.splice(0);
  await answer(page, 'Cancel');
  // the due amount is updated and the input stays, even after a reload
  for (const isReloaded of [false, true]) {
    if (isReloaded) await page.reload();
    await expect(total).toContainText('160.20');
    await expect(amount).toHaveValue('50.00');
  }
  await expect(page.getByText('The amount due has changed')).toHaveCount(0);
  const paid = async () => (await send<{ total_paid: number }>(page, 'GET', `oms/payment/customer/${fleet.user_id}/summary`)).total_paid;
  expect(await paid()).toBe(40);

  await savePayment(page);
  await answer(page, 'Save as another');
  await expect(rows(page).first()).toContainText('60.10');
  await expect(amount).toHaveValue('50.00');
  // a colleague records a part of the payment meanwhile
  const { orders } = await send<{ orders: Order[] }>(page, 'GET', `oms/invoice/search?garage_id=1&customer_id=${fleet.user_id}`);
  for (const { order_id, invoice_id } of orders)
    await send(page, 'PUT', PAY, [{ order_id, invoice_id, amount: 5, payment_channel: 'CASH', uuid: `colleague ${order_id}` }]);
  await answer(page, 'Save payment');
  await says(page, 'The amount due has changed. Please check it.');
  expect(await paid()).toBe(50);
  await amount.fill('50');
  await savePayment(page);
  await page.waitForURL(({ pathname }) => !pathname.startsWith('/customer-due-clear'));
  expect(await paid()).toBe(100);
});
