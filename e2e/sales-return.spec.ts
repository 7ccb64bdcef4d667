/*
 * Checks sales returns in the browser and then against the backend's own records. Setup goes
 * through `send`, so the pages start from known amounts, and the steps under test are then clicked
 * in the app. The first test splits one sale into three returns with failures between them; its
 * order matters, because each return lowers the quantity left for the next. The second test edits
 * an invoice of which one part has already come back, and compares the new totals.
 */
import type { Order, OrderReturn } from '#backend/orders';
import type { StoredPayment } from '#backend/payments';
import { findOrders, readOrder } from './support/orders';
import { openWith } from './support/session';
import { dialog, expect, failNext, loseAnswer, openAs, people, press, reload, seen, send, test } from './support/test';

test('parts of a paid order are returned in several steps, each only once and at the price that was paid', async ({ page, pageErrors }) => {
  await openAs(page, people.anita, '/');
  const orders = await findOrders(page);
  const { part_id } = await send<{ part_id: number }>(page, 'POST', 'oms/part', { part_name: 'Cabin filter', mrp: 118, garage_id: 1 });
  await send(page, 'POST', 'oms/stock', { part_id, running_stock: 9, garage_id: 1 });
  // each unit costs 118 including 18 % tax, minus 10 %
  const tax_category = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };
  // One unit costs 100 + 18 % = 118, and 5 × 118 = 590. The 10 % discount gives 531 for the line,
  // so the refund for each unit is 106.20: 212.40 for two and 318.60 for three.
  const line = {
    part_id,
    part_name: 'Cabin filter',
    quantity: 5,
    unit_price: 100,
    price: 590,
    discount: 10,
    tax_inclusive: true,
    tax_category,
  };
  const sale = { order_type: 'COUNTER_SALE', garage_id: 1, customer_id: orders[0]!.customer_id, total_invoice_amount: 531 };
  const order = await send<Order>(page, 'POST', 'oms/order/order', { ...sale, services_break_up: [], parts_break_up: [line] });
  const { order_id } = order;
  await send(page, 'POST', 'oms/payment/v2', [{ order_id, amount: 531, payment_channel: 'CASH' }]);

  // `order` is the answer from before the payment, so its status is set here by hand for the page.
  await openWith(page, '/order-details', { order: { ...order, order_status: 'PAYMENT_DONE' } });
  await press(page, 'Options');
  await press(page, 'Sales order return');
  const returns = seen(page, 'app-sales-returns .vm-card');
  const quantity = page.getByRole('textbox', { name: 'Return qty' });
  const card = page.locator('ion-card', { has: quantity });
  const choose = async () => {
    await press(page, 'Create sales return');
    await press(page, 'Parts');
    // the price is shown because an item may be on two lines at different prices
    await expect(dialog(page).getByText('531.00')).toBeVisible();
    await dialog(page).getByText('Cabin filter (5)').click();
    await press(page, 'Choose');
  };
  const confirmReturn = async () => {
    await press(page, 'Return');
    // The double click must not store two returns; the counts of `returns` below would show it.
    await page.locator('ion-alert').getByRole('button', { name: 'OK' }).dblclick();
  };

  await choose();
  await confirmReturn();
  await expect(page.getByText('Please enter parts quantity')).toBeVisible();
  await quantity.fill('2');
  await expect(card).toContainText('212.40');
  // The 500 and the lost answer are followed by a plain retry with the same quantity. One card
  // afterwards means that neither attempt left an additional return behind.
  await failNext(page, { method: 'POST', path: 'oms/order_return', status: 500 });
  await confirmReturn();
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  await loseAnswer(page, '**/api/oms/order_return');
  await confirmReturn();
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  // `splice` empties the fixture's own array, not a copy, so the errors of the failed requests are
  // dropped.
  pageErrors.splice(0);
  await confirmReturn();
  await expect(returns).toHaveCount(1);

  await choose();
  // Two of the five units are back, so 3 is the most that is left and 4 is refused.
  await quantity.fill('4');
  await quantity.blur();
  await expect(page.getByText('Returned quantity cannot be greater than purchase quantity')).toBeVisible();
  await quantity.fill('3');
  // Cancelling the question keeps the page open, and the entered 3 also has to survive the reload:
  // 3 × 106.20 = 318.60.
  await press(page, 'Back');
  await page.locator('ion-alert').getByRole('button', { name: 'Cancel' }).click();
  await reload(page, 'quantities');
  await expect(card).toContainText('318.60');
  const orderReturn = { parent_order_id: order_id, garage_id: 1, payment_method: 'CASH' };
  // Stores a return of one unit while the open page still holds 3. With 2 + 1 already returned, 3
  // more would make 6 of 5, so the confirmation is refused and the quantity has to go down to 2.
  await send(page, 'POST', 'oms/order_return', { ...orderReturn, parts_break_up: [{ ...line, quantity: 1 }], total_amount: 106.2 });
  await confirmReturn();
  await expect(page.getByText("You can't return more items than were sold")).toBeVisible();
  await quantity.fill('2');
  await expect(card).toContainText('212.40');
  await confirmReturn();
  await expect(returns).toHaveCount(3);
  await returns.first().getByText('Details').click();
  await expect(seen(page, 'ion-card').filter({ hasText: 'Cabin filter' })).toContainText('212.40');
  await press(page, 'Back');
  // All five units are back after 2 + 1 + 2, so the part can't be chosen again.
  await press(page, 'Create sales return');
  await press(page, 'Parts');
  await expect(page.getByText("This was already returned, or isn't on the invoice.")).toBeVisible();

  const { content } = await send<{ content: OrderReturn[] }>(
    page,
    'GET',
    `oms/order_return?garage_id=1&page=0&parent_order_id=${order_id}`,
  );
  expect(content).toMatchObject([{ parts_amount: 180, parts_tax_amount: 32.4, total_amount: 212.4 }, {}, {}]);
  const payments = await send<StoredPayment[]>(page, 'GET', `oms/payment?order_id=${order_id}`);
  // The comparator sorts by number; the default sort compares text and would put -106.2 first. The
  // refunds add up to 531, exactly what was paid.
  expect(payments.map(({ amount }) => amount).sort((a, b) => a - b)).toEqual([-212.4, -212.4, -106.2, 531]);
  expect(await send(page, 'GET', `oms/stock?garage_id=1&part_ids=${part_id}`)).toMatchObject([{ running_stock: 9 }]);
});

test("correcting an invoice keeps its returned parts, and their refund isn't paid again", { tag: '@sizes' }, async ({ page }) => {
  await openAs(page);
  const tax_category = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };
  const lineOf = async (part_name: string, mrp: number, quantity: number) => {
    const { part_id } = await send<{ part_id: number }>(page, 'POST', 'oms/part', { part_name, mrp, garage_id: 1 });
    return { part_id, part_name, quantity, unit_price: mrp, price: mrp * quantity, insurance_percentage: 100, tax_category };
  };
  // Before tax the lines are 3 × 200 and 1 × 50, so the invoice is 650 × 1.18 = 767. One returned
  // filter is 200 × 1.18 = 236.
  const [filter, belt] = [await lineOf('Cabin filter', 200, 3), await lineOf('Fan belt', 50, 1)];
  const orders = await findOrders(page, 'statuses=VEHICLE_READY');
  const { customer_id, user_car_id } = orders.find(({ order_type }) => order_type === 'REPAIR_ORDER')!;
  const sale = { order_type: 'REPAIR_ORDER', garage_id: 1, customer_id, user_car_id, total_invoice_amount: 767 };
  const { order_id } = await send<Order>(page, 'POST', 'oms/order/order', {
    ...sale,
    services_break_up: [],
    parts_break_up: [filter, belt],
  });
  await send(page, 'POST', 'oms/invoice', { order_id, garage_id: 1 });
  await send(page, 'POST', 'oms/payment/v2', [{ order_id, amount: 767, payment_channel: 'CASH' }]);
  const orderReturn = { parent_order_id: order_id, garage_id: 1, payment_method: 'CASH', total_amount: 236 };
  await send(page, 'POST', 'oms/order_return', { ...orderReturn, parts_break_up: [{ ...filter, quantity: 1 }] });
  await send(page, 'PUT', `oms/order/${order_id}`, { status: 'VEHICLE_READY' });
  const load = () => readOrder(page, order_id);

  await openWith(page, '/order-details', { order: await load() });
  await press(page, 'Prepare invoice');
  const row = (name: string) => page.locator('app-cart-row', { hasText: name });
  const reason = 'already returned, so only its quantity can be increased';
  await expect(row('Cabin filter')).toContainText(reason);
  await row('Cabin filter').getByRole('button', { name: 'Remove' }).dblclick();
  await expect(page.locator('ion-alert')).toContainText(reason);
  await press(page, 'OK');
  // 2 would still cover the one returned filter, but the limit is the 3 on the invoice, so the
  // preview is refused.
  await row('Cabin filter').getByLabel('Qty').fill('2');
  await press(page, 'Preview invoice');
  await expect(page.locator('ion-toast')).toContainText(reason);
  await row('Cabin filter').getByLabel('Qty').fill('4');
  await row('Fan belt').getByRole('button', { name: 'Remove' }).click();
  await press(page, 'Preview invoice');
  await press(page, 'Create invoice');
  await expect(page.getByText('Invoice created successfully')).toBeVisible();
  // Four filters without the belt cost 800 × 1.18 = 944. The 767 still count as paid in full
  // although 236 were refunded, so 944 - 767 = 177 are due.
  expect(await load()).toMatchObject({ total_invoice_amount: 944, paid_amount: 767, due_amount: 177 });
});
