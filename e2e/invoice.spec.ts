import type { GarageUser } from '#core/session/records';
import type { Invoice } from '#backend/invoices';
import type { Order } from '#backend/orders';
import { round } from '#rules/money/rounding';
import { findOrders, readOrder } from './support/orders';
import { openWith, storeSession } from './support/session';
import { expect, failNext, loseAnswer, openAs, people, press, send, test } from './support/test';

test("a prepaid order is billed despite a colleague's change, and stays due if completing it fails", async ({ page, pageErrors }) => {
  test.slow();
  await openAs(page, people.anita);
  const ready = await findOrders(page, 'statuses=VEHICLE_READY');
  const order = ready.find(({ order_type, due_amount }) => order_type === 'REPAIR_ORDER' && due_amount)!;
  const { order_id, due_amount: amount } = order;
  await send(page, 'POST', 'oms/payment/v2', [{ order_id, amount, payment_channel: 'CASH' }]);
  const load = () => readOrder(page, order_id);
  const bills = async () =>
    (await send<Invoice[]>(page, 'GET', `oms/invoice/v2?order_id=${order_id}`)).map(({ total, invoice_date }) => ({ total, invoice_date }));

  await openWith(page, '/order-details', { order: await load() });
  await press(page, 'Prepare invoice');
  // the earliest invoice date is the minute in which the order was created
  const date = page.getByLabel('Invoice date').filter({ visible: true });
  await date.fill((await date.getAttribute('min'))!);
  await press(page, 'Preview invoice');
  await page.getByText('Mark order as completed').click();

  // a colleague sets the order back to "In progress"
  await send(page, 'PUT', `oms/order/${order_id}`, { status: 'IN_PROGRESS' });
  await press(page, 'Create invoice');
  await expect(page.getByText('A colleague has changed: Status (In progress).')).toBeVisible();
  await press(page, 'Cancel');
  expect(await bills()).toEqual([]);
  await press(page, 'Create invoice');
  await loseAnswer(page, `**/api/oms/order/${order_id}?*`);
  await press(page, 'Save');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  // the user's own update, whose response was lost, doesn't count as a colleague's change
  await failNext(page, { method: 'PUT', path: 'oms/payment/complete_order', status: 500 });
  await press(page, 'Create invoice');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  await press(page, 'Do not set');
  await expect(page).toHaveURL(/repair-order/);
  expect(await bills()).toEqual([{ total: amount, invoice_date: `${order.created_at.slice(0, 16)}:00` }]);
  expect((await load()).order_status).toBe('PAYMENT_DUE');

  // the order was paid in advance, so that no further payment will complete it
  await openWith(page, '/order-details', { order: await load() });
  await press(page, 'Mark order as completed');
  await expect(page.getByText('Status updated successfully')).toBeVisible();
  expect((await load()).order_status).toBe('PAYMENT_DONE');

  await page.goto('/pdf-history');
  await expect(page.getByText('No order chosen')).toBeVisible();
  await failNext(page, { method: 'GET', path: 'oms/object/order/history', status: 500, times: 2 });
  await openWith(page, '/pdf-history', { orderID: order_id });
  await press(page, 'Try again');
  await press(page, 'Try again');
  await expect(page.getByRole('button', { name: 'Download invoice' })).toBeVisible();
});

test('editing an invoice keeps its adjustment, warranty and date', async ({ page }) => {
  await openAs(page, people.anita);
  const ready = await findOrders(page, 'statuses=VEHICLE_READY');
  const order = ready.find(({ order_type }) => order_type === 'REPAIR_ORDER')!;
  const load = () => readOrder(page, order.order_id);
  const warranty = page.locator('ion-select', { hasText: 'Warranty' });

  await openWith(page, '/order-details', { order });
  await press(page, 'Prepare invoice');
  await warranty.click();
  await page.locator('ion-popover').getByText('6 months').click();
  // the popover returns the focus while it closes
  await expect(page.locator('ion-popover')).toHaveCount(0);
  await page.getByLabel('Adjustment').fill('-0.35');
  await press(page, 'Preview invoice');
  await press(page, 'Create invoice');
  await expect(page.getByText('Set reminder for next service')).toBeVisible();
  await page.goBack();
  await expect(page).toHaveURL(/repair-order/);
  const before = await load();
  expect(before.due_amount).toBe(round(order.due_amount - 0.35));

  await openWith(page, '/order-details', { order: before });
  await press(page, 'Options');
  await press(page, 'Edit invoice');
  await expect(warranty).toContainText('6 months');
  await press(page, 'Preview invoice');
  await expect(page.getByRole('paragraph').filter({ hasText: '6 months' })).toBeVisible();
  await press(page, 'Create invoice');
  await expect(page.getByText('Invoice created successfully')).toBeVisible();
  const after = await load();
  const invoiceValues = ({ due_amount, invoice }: Order) => [
    due_amount,
    invoice!.total,
    invoice!.adjustment,
    invoice!.warranty_id,
    invoice!.invoice_date,
  ];
  expect(invoiceValues(after)).toEqual(invoiceValues(before));

  await openWith(page, '/order-details', { order: after });
  await press(page, 'Options');
  await press(page, 'Edit invoice');
  await warranty.click();
  await page.locator('ion-popover').getByText('No warranty').click();
  await expect(page.locator('ion-popover')).toHaveCount(0);
  await expect(warranty).toContainText('No warranty');
  await press(page, 'Preview invoice');
  await press(page, 'Create invoice');
  await expect(page.getByText('Invoice created successfully')).toBeVisible();
  expect((await load()).invoice!.warranty_id).toBeFalsy();
});

test("users who may only create invoices can edit their own until it is paid, but not a colleague's", async ({ page, pageErrors }) => {
  await openAs(page, people.anita);
  const orders = await findOrders(page, 'statuses=VEHICLE_READY');
  const [theirs, own] = orders.filter(({ order_type, paid_amount }) => order_type === 'REPAIR_ORDER' && !paid_amount) as [Order, Order];
  const load = ({ order_id }: Order) => readOrder(page, order_id);
  await send(page, 'POST', 'oms/invoice', { order_id: theirs.order_id });
  const users = await send<GarageUser[]>(page, 'GET', 'customer/garage/user?garage_id=1');
  const { user_id } = users.find(({ mobile_number }) => mobile_number === people.imran.mobile_number)!;
  await send(page, 'PUT', 'customer/garage/user/update', { user_id, roles: 'VIEW_ORDER,PAYMENT,CREATE_INVOICE' });
  await storeSession(page.context(), people.imran);

  const openBill = async (order: Order) => {
    await openWith(page, '/order-details', { order: await load(order) });
    await press(page, 'Add payment');
    await press(page, 'Invoice');
  };
  await openBill(theirs);
  await expect(page.getByText('You have no access. Please ask your garage owner.')).toBeVisible();

  await openWith(page, '/order-details', { order: own });
  await press(page, 'Prepare invoice');
  await press(page, 'Preview invoice');
  await loseAnswer(page, '**/api/oms/invoice?*');
  await press(page, 'Create invoice');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  // the invoice is stored already
  await press(page, 'Back');
  const correct = async (adjustment: number) => {
    await page.getByLabel('Adjustment').filter({ visible: true }).fill(String(adjustment));
    await press(page, 'Preview invoice');
    await press(page, 'Create invoice');
  };
  await correct(-1);
  const printed = page.waitForResponse(/oms\/invoice\/generate/);
  await press(page, 'Set');
  expect((await printed).status()).toBe(200);
  await expect(page).toHaveURL(/repair-order/);
  expect((await load(own)).invoice).toMatchObject({ adjustment: -1, total: round(own.due_amount - 1) });
  await openBill(own);
  await correct(-2);
  await expect(page.getByText('Invoice created successfully')).toBeVisible();
  expect((await load(own)).invoice).toMatchObject({ adjustment: -2, total: round(own.due_amount - 2) });

  // a payment that was refunded completely doesn't count
  const pay = (amount: number) => send(page, 'POST', 'oms/payment', { order_id: own.order_id, amount, payment_channel: 'CASH' });
  await pay(100);
  await pay(-100);
  await openWith(page, '/order-details', { order: await load(own) });
  await press(page, 'Options');
  await press(page, 'Edit invoice');
  await correct(-3);
  await expect(page.getByText('Invoice created successfully')).toBeVisible();
  expect((await load(own)).invoice).toMatchObject({ adjustment: -3, total: round(own.due_amount - 3) });
});
