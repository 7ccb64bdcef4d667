import type { CustomerData } from '#backend/customers';
import type { Order } from '#backend/orders';
import { openWith } from './support/session';
import { expect, openAs, people, press, send, slipIn, test } from './support/test';

const CHANGED = 'Somebody else has changed this meanwhile.';
const SINCE_OPENED = 'This order was changed since you opened it.';

test('what a colleague stores while an order is on its way is not lost, neither to the editor nor to an invoice', async ({ page }) => {
  test.slow();
  await openAs(page, people.anita);
  const search = 'oms/order/search/v3?garage_id=1&include_invoice=true';
  const ready = await send<{ orders: Order[] }>(page, 'GET', `${search}&statuses=VEHICLE_READY`);
  const order = ready.orders.find(({ order_type }) => order_type === 'REPAIR_ORDER')!;
  const load = async () => (await send<{ orders: Order[] }>(page, 'GET', `${search}&order_id=${order.order_id}`)).orders[0]!;
  const advise = (garage_recommendation: string) => send(page, 'PUT', `oms/order/${order.order_id}`, { garage_recommendation });
  const address = `**/api/oms/order/${order.order_id}?*`;

  await openWith(page, '/order-details', { order });
  await press(page, 'Options');
  await press(page, 'Edit Order');
  const advice = page.getByLabel('Garage recommendations');
  await advice.fill('Rotate the tyres');
  await slipIn(page, address, () => advise('The brakes are worn'));
  await press(page, 'Update Order');
  await expect(page.getByText(CHANGED)).toBeVisible();
  expect((await load()).garage_recommendation).toBe('The brakes are worn');
  await expect(advice).toHaveValue('Rotate the tyres');
  await press(page, 'Update Order');
  await expect(page.getByText(SINCE_OPENED)).toBeVisible();
  await press(page, 'Save');
  await expect(page.getByText('Order updated successfully!')).toBeVisible();
  await press(page, 'Ok');
  expect((await load()).garage_recommendation).toBe('Rotate the tyres');

  await openWith(page, '/order-details', { order: await load() });
  await press(page, 'Prepare Invoice');
  await press(page, 'Preview Invoice');
  await slipIn(page, address, () => advise('The clutch slips'));
  await press(page, 'Create Invoice');
  await expect(page.getByText(CHANGED)).toBeVisible();
  expect(await load()).toMatchObject({ garage_recommendation: 'The clutch slips', order_status: 'VEHICLE_READY' });
  await press(page, 'Create Invoice');
  await expect(page.getByText(SINCE_OPENED)).toBeVisible();
  await press(page, 'Save');
  await expect.poll(async () => (await load()).invoice?.total).toBe(order.total_invoice_amount);
});

test('a form that was overtaken shows what is stored by now, and keeps what was typed', async ({ page }) => {
  await openAs(page, people.anita);
  const search = 'customer/customer/search/v3?search_string=Divya&garage_id=1&page=0';
  const [customer_data] = await send<CustomerData[]>(page, 'GET', search);
  const path = `customer/customer/${customer_data!.user_id}`;
  await openWith(page, '/customer-info', { customer_data });
  await page.getByLabel('Customer name').fill('Divya Menon');
  await slipIn(page, `**/api/${path}`, () => send(page, 'PUT', path, { primary_email: 'divya@example.in' }));
  await press(page, 'SAVE');
  await expect(page.getByText(CHANGED)).toBeVisible();
  await expect(page.getByLabel('Email')).toHaveValue('divya@example.in');
  await expect(page.getByLabel('Customer name')).toHaveValue('Divya Menon');
  await press(page, 'SAVE');
  await expect.poll(() => send<CustomerData>(page, 'GET', path)).toMatchObject({ display_name: 'Divya Menon', email: 'divya@example.in' });
});
