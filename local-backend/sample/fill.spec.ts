import { expect, test } from 'vitest';
import { sampleData } from '../spaces';
import { startForTest } from '../engine/testing';
import { utcToLocal } from '../engine/times';
import { Inspection } from '../records/inspections';
import { WorkLog } from '../records/labour';
import type { orderView } from '../records/order-view';
import { Order } from '../records/orders';
import { Payment } from '../records/payments';
import { SIZES } from './sizes';

type ShownOrder = ReturnType<typeof orderView>;
const { ask, signIn } = startForTest(SIZES);
const { headers } = await signIn('anita');
const count = async (address: string) => (await ask<{ total_elements: number }>(`GET ${address}`, undefined, headers)).body.total_elements;

test('the largest sample garage has lists as long as those of a real garage', async () => {
  expect(await count('oms/order/summary?garage_id=1')).toBeGreaterThanOrEqual(285);
  expect(await count('customer/customer/search/v2?garage_id=1')).toBeGreaterThanOrEqual(300);
  expect(await count('customer/customer/user_car/v3?garage_id=1&page_number=0')).toBeGreaterThanOrEqual(400);
  expect(await count('oms/part/v3?garage_id=1')).toBeGreaterThanOrEqual(1000);
  expect(await count('oms/service/v2/lucene?garage_id=1')).toBeGreaterThanOrEqual(200);
  expect(await count('oms/stock/v2?garage_id=1&is_out_of_stock=true')).toBeGreaterThanOrEqual(50);
});

test('nine or ten orders come on a working day, and there is room for all vehicles in the workshop', async () => {
  const { orders } = (await ask<{ orders: ShownOrder[] }>('GET oms/order/search/v3?garage_id=1&page_size=600', undefined, headers)).body;
  const arrivals = orders.map(({ created_at = '' }) => utcToLocal(created_at, 'Asia/Kolkata'));
  const [today, ...days] = [...new Set(arrivals.map((time) => time.slice(0, 10)))];
  // the oldest day may be incomplete
  for (const day of days.slice(0, -1)) {
    const clock = arrivals.filter((time) => time.startsWith(day)).map((time) => time.slice(11));
    expect([9, 10], day).toContain(clock.length);
    expect(clock.at(-1)! >= '09:05' && clock[0]! <= '18:20', day).toBe(true);
  }
  expect(arrivals.filter((time) => time.startsWith(today!)).length).toBeLessThanOrEqual(10);
  const inHouse = orders.filter(({ order_status = '' }) => ['CREATED', 'IN_PROGRESS', 'VEHICLE_READY'].includes(order_status));
  expect(inHouse.length).toBeGreaterThanOrEqual(12);
  expect(inHouse.length).toBeLessThanOrEqual(18);
});

test('no garage has spent more than it had', async () => {
  for (const [who, garage_id] of [
    ['rajesh', 1],
    ['rajesh', 2],
    ['abdullah', 3],
    ['rajesh', 4],
  ] as const) {
    const { headers } = await signIn(who);
    const { body } = await ask<{ available_credits: number }[]>(`GET oms/ledger?garage_id=${garage_id}`, undefined, headers);
    const balances = body.map(({ available_credits }) => available_credits);
    expect(Math.min(...balances), `garage ${garage_id}`).toBeGreaterThan(0);
    expect(balances.length).toBeGreaterThan(1);
  }
});

test('the sample orders include every status, and each order is paid as its status says', async () => {
  const { orders } = (
    await ask<{ orders: ShownOrder[] }>('GET oms/order/search/v3?garage_id=1&page_size=600&include_invoice=true', undefined, headers)
  ).body;
  const some = (matches: (shownOrder: ShownOrder) => unknown) => expect(orders.filter(matches).length).toBeGreaterThan(2);
  for (const status of ['CREATED', 'IN_PROGRESS', 'VEHICLE_READY', 'PAYMENT_DUE', 'PAYMENT_DONE', 'COMPLETED', 'CANCELLED'])
    some(({ order_status }) => order_status === status);
  some(({ order_type }) => order_type === 'COUNTER_SALE');
  some(({ credit_order }) => credit_order);
  some(({ discount }) => discount);
  some(({ insurance_invoice }) => insurance_invoice);
  for (const { order_status = '', due_amount, external_order_id } of orders) {
    if (order_status === 'PAYMENT_DUE') expect(due_amount, `order ${external_order_id}`).toBeGreaterThanOrEqual(1);
    if (['PAYMENT_DONE', 'COMPLETED'].includes(order_status)) expect(due_amount, `order ${external_order_id}`).toBe(0);
  }
});

test('work begins after the vehicle came, technicians do one thing at a time, and payments are above 0', () => {
  const store = sampleData(SIZES);
  const arrivals = new Map(store.all(Order).map(({ order_id, created_at = '' }) => [order_id, created_at]));
  const logs = store.all(WorkLog).toSorted((workLog, other) => (workLog.start_time! < other.start_time! ? -1 : 1));
  expect(logs.length).toBeGreaterThan(5);
  const busyUntil = new Map<number, string>();
  for (const { order_id = 0, user_id = 0, user_name, start_time = '', end_time = '9' } of logs) {
    expect(start_time >= arrivals.get(order_id)!, `order ${order_id}`).toBe(true);
    expect(start_time >= (busyUntil.get(user_id) ?? ''), `${user_name} at ${start_time}`).toBe(true);
    busyUntil.set(user_id, end_time);
  }
  for (const { order_id, created_at = '' } of store.all(Inspection))
    if (order_id) expect(created_at < arrivals.get(order_id)!, `inspection of order ${order_id}`).toBe(true);
  expect(Math.min(...store.all(Payment).map(({ amount = 0 }) => amount))).toBeGreaterThan(0);
});

test('orders contain the work that the customers approved', () => {
  const store = sampleData(SIZES);
  const orders = store.all(Order).filter(({ inspection_id }) => inspection_id);
  const approved = orders.flatMap(({ inspected_items = [], services_break_up = [], parts_break_up = [] }) => {
    const orderedItems = new Set([
      ...services_break_up.map(({ service_id }) => service_id),
      ...parts_break_up.map(({ part_id }) => part_id),
    ]);
    expect(inspected_items).not.toEqual([]);
    return inspected_items.map(({ item_id }) => orderedItems.has(item_id));
  });
  expect(approved.length).toBeGreaterThan(0);
  expect(approved).not.toContain(false);
});
