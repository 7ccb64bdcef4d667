import type { CustomerData } from '#backend/customers';
import type { Order } from '#backend/orders';
import { openWith } from './support/session';
import { expect, openAs, people, press, send, slipIn, test } from './support/test';

const CHANGED = 'Somebody else has changed this meanwhile.';

test('what a colleague stores while an order is on its way is not lost, neither to the editor nor to an invoice', async ({ page }) => {
  test.slow();
  await openAs(page, people.anita);
  const search = 'oms/order/search/v3?garage_id=1&include_invoice=true';
  const ready = await send<{ orders: Order[] }>(page, 'GET', `${search}&statuses=VEHICLE_READY`);
  const order = ready.orders.find(({ order_type }) => order_type === 'REPAIR_ORDER')!;
  const load = async () => (await send<{ orders: Order[] }>(page, 'GET', `${search}&order_id=${order.order_id}`)).orders[0]!;
  const write = (notes: Partial<Order>) => send(page, 'PUT', `oms/order/${order.order_id}`, notes);
  const address = `**/api/oms/order/${order.order_id}?*`;

  await openWith(page, '/order-details', { order });
  await press(page, 'Options');
  await press(page, 'Edit Order');
  const advice = page.getByLabel('Garage recommendations');
  await advice.fill('Rotate the tyres');
  await slipIn(page, address, () => write({ garage_recommendation: 'The brakes are worn', comments: 'Wipers smear' }));
  await press(page, 'Update Order');
  await expect(page.getByText(CHANGED)).toBeVisible();
  expect((await load()).garage_recommendation).toBe('The brakes are worn');
  await expect(advice).toHaveValue('Rotate the tyres');
  await press(page, 'Update Order');
  await expect(page.getByText('You have both changed: Garage recommendations (The brakes are worn)')).toBeVisible();
  await press(page, 'Keep mine');
  await expect(page.getByText('Order updated successfully!')).toBeVisible();
  await press(page, 'Ok');
  expect(await load()).toMatchObject({ garage_recommendation: 'Rotate the tyres', comments: 'Wipers smear' });

  await openWith(page, '/order-details', { order: await load() });
  await press(page, 'Prepare Invoice');
  await press(page, 'Preview Invoice');
  await slipIn(page, address, () => write({ garage_recommendation: 'The clutch slips' }));
  await press(page, 'Create Invoice');
  await expect(page.getByText(CHANGED)).toBeVisible();
  expect(await load()).toMatchObject({ garage_recommendation: 'The clutch slips', order_status: 'VEHICLE_READY' });
  await expect(page.getByText(CHANGED)).toBeHidden();
  // between the order and its invoice
  await slipIn(page, '**/api/oms/invoice?*', () => write({ comments: 'The horn is weak' }));
  await press(page, 'Create Invoice');
  await expect(page.getByText(CHANGED)).toBeVisible();
  expect((await load()).order_status).toBe('VEHICLE_READY');
  await press(page, 'Create Invoice');
  await expect.poll(async () => (await load()).invoice?.total).toBe(order.total_invoice_amount);
  expect(await load()).toMatchObject({ garage_recommendation: 'The clutch slips', comments: 'The horn is weak' });
});

test('a form that was overtaken shows what is stored by now, and asks whose change stays where both changed the same', async ({ page }) => {
  await openAs(page, people.anita);
  const search = 'customer/customer/search/v3?search_string=Divya&garage_id=1&page=0';
  const [customer_data] = await send<CustomerData[]>(page, 'GET', search);
  const path = `customer/customer/${customer_data!.user_id}`;
  await openWith(page, '/customer-info', { customer_data });
  await page.getByLabel('Customer name').fill('Divya Rao');
  await slipIn(page, `**/api/${path}`, () => send(page, 'PUT', path, { primary_email: 'divya@example.in', display_name: 'Divya Nair' }));
  await press(page, 'SAVE');
  await expect(page.getByText(CHANGED)).toBeVisible();
  await expect(page.getByLabel('Email')).toHaveValue('divya@example.in');
  await expect(page.getByLabel('Customer name')).toHaveValue('Divya Rao');
  await press(page, 'SAVE');
  await expect(page.getByText('Stored now: Divya Nair')).toBeVisible();
  await press(page, 'Keep mine');
  // the form closes, which loads the page below it anew
  await page.waitForURL(/dashboard/);
  await expect.poll(() => send<CustomerData>(page, 'GET', path)).toMatchObject({ display_name: 'Divya Rao', email: 'divya@example.in' });
});
