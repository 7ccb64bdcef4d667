import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';
import { utcToLocal } from './engine/times';
import { discountOf } from './money';
import type { orderView } from './records/order-view';

type Order = ReturnType<typeof orderView>;
const { ask, signIn } = startForTest();
const { headers } = await signIn('rajesh');
const search = async (query: string) =>
  (await ask<{ orders: Order[]; total_elements: number }>(`GET oms/order/search/v3?garage_id=1&page_size=500${query}`, undefined, headers))
    .body;

test("the list contains only the requested statuses and dates, in the garage's time zone", async () => {
  const [{ created_at: opened = '' } = {}] = (await search('&statuses=COMPLETED')).orders;
  const day = utcToLocal(opened, 'Asia/Kolkata').slice(0, 10);
  const dayOf = ({ created_at = '' }: Order) => utcToLocal(created_at, 'Asia/Kolkata').slice(0, 10);
  const { orders } = await search(`&statuses=COMPLETED,PAYMENT_DONE&date_from=${day}&date_to=${day}`);
  expect(orders.map(({ created_at }) => created_at)).toContain(opened);
  expect(new Set(orders.map(dayOf))).toEqual(new Set([day]));
  expect(orders.every(({ order_status = '' }) => ['COMPLETED', 'PAYMENT_DONE'].includes(order_status))).toBe(true);
  // searches that include the customer use the garage's time zone, so the order is found by its exact second there
  const local = utcToLocal(opened, 'Asia/Kolkata');
  expect((await search(`&include_customer=true&date_from=${local}&date_to=${local}`)).orders).toMatchObject([{ created_at: opened }]);
});

test.each([
  ['', 'desc'],
  ['&sort_by=orderId&reverse_order=true', 'desc'],
  ['&sort_by=orderId', 'asc'],
])('the list with the query "%s" is sorted by order number: %s', async (query, direction) => {
  const numbers = (await search(query)).orders.map(({ external_order_id = 0 }) => external_order_id);
  expect(numbers).toEqual([...numbers].sort((a, b) => (direction === 'asc' ? a - b : b - a)));
});

test('the counts and due totals match the lists', async () => {
  const counts = await ask<{ order_status: string; count: number }[]>('GET oms/order/count?garage_id=1', undefined, headers);
  for (const { order_status, count } of counts.body) expect((await search(`&statuses=${order_status}`)).total_elements).toBe(count);
  const due = async (credit: boolean) =>
    (await search(`&statuses=PAYMENT_DUE&is_credit_order=${credit}`)).orders.reduce((sum, { due_amount }) => sum + due_amount, 0);
  const { body } = await ask('GET oms/order/due/v2?garageId=1', undefined, headers);
  expect(body['total_due']).toBeCloseTo(await due(false), 2);
  expect(body['credit_total_due']).toBeCloseTo(await due(true), 2);
});

// 1 at 1000 less 10 % and 2 at 50, both with 18 % tax
const lines = [
  { quantity: 1, unit_price: 1000, discount: 10, tax_category: { total_value: 18 } },
  { quantity: 2, unit_price: 50, tax_category: { total_value: 18 } },
];
test.each([
  ['from before the discount', 1280, 100],
  ['from after the discount', 1180, 0],
  ['with a rounding error', 1279.99, 100],
  ['that matches neither', 1300, 0],
])('the discount is found for a total %s', (_, total, discount) => expect(discountOf(total, lines)).toBe(discount));

test('the activity log names the signed-in user, not the one in the request', async () => {
  const suresh = await signIn('suresh');
  const entry = { type: 'ORDER', type_id: 1, action: 'Called', user_name: 'Rajesh Kulkarni' };
  await ask('POST activity/user_activity/GLOBAL?garage_id=1', entry, suresh.headers);
  const { body } = await ask('GET activity/user_activity/GLOBAL?garage_id=1&type=ORDER&type_id=1', undefined, headers);
  expect(body).toMatchObject([{ action: 'Called', user_id: suresh.user_id, user_name: expect.stringContaining('Suresh') as string }]);
});
