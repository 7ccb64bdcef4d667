import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();
const { headers } = await signIn('anita');
type Figures = Record<string, number>;
const send = async <T = Figures>(address: string, body?: object) => (await ask<T>(address, body, headers)).body;

const [from, to] = ['2020-01-01T00:00:00', '2090-01-01T00:00:00'];
const kinds = { income_statistics: true, expense_statistics: true, order_counts: true, stock_statistics: true };
const stats = (garage_ids: string[]) =>
  send<Record<string, Figures>>('POST analytics/stats', { ...kinds, garage_ids, date_from: from, date_to: to });

test('the accounts, the home page and the stock show the same totals as the dashboard', async () => {
  // one expense is overpaid, which must not reduce what is due for others, and one is cancelled
  const spend = (amount: number) =>
    send('POST oms/expense', { garage_id: 1, amount, paid_amount: amount, expense_date: '2026-01-05T10:00:00' });
  const { expense_id } = await spend(100);
  await send(`PUT oms/expense/${expense_id}`, { garage_id: 1, amount: 60, expense_date: '2026-01-05T10:00:00' });
  const { expense_id: cancelled } = await spend(70);
  await send(`DELETE oms/expense/${cancelled}?garage_id=1`);

  const { income_statistics, expense_statistics, order_statistics, stock_statistics } = await stats(['1']);
  const period = `date_from=${from}&date_to=${to}`;
  expect(income_statistics).toEqual(await send(`GET oms/payment/garage/1/income/v2?${period}`));
  const [parts, others] = await Promise.all(
    [true, false].map((part_purchase) => send(`GET oms/expense/summary?garage_id=1&part_purchase=${part_purchase}&${period}`)),
  );
  for (const member of ['total_paid', 'total_due']) expect(expense_statistics![member]).toBeCloseTo(parts![member]! + others![member]!, 2);

  const counts = await send<{ order_status: string; count: number }[]>('GET oms/order/count?garage_id=1');
  const count = (...statuses: string[]) =>
    counts.filter(({ order_status }) => statuses.includes(order_status)).reduce((sum, entry) => sum + entry.count, 0);
  expect(order_statistics).toEqual({
    open_orders: count('CREATED', 'IN_PROGRESS', 'VEHICLE_READY'),
    payment_due_orders: count('PAYMENT_DUE'),
    completed_orders: count('PAYMENT_DONE', 'COMPLETED'),
    total_orders: counts.reduce((sum, entry) => sum + entry.count, 0) - count('CANCELLED'),
  });
  expect(stock_statistics).toMatchObject({ total_stock_value: (await send('GET oms/stock/summary?garage_id=1'))['total_stock_value'] });
});

test("days begin and end in the garage's time zone", async () => {
  const times = { '2019-03-04T18:29:59': 0.1, '2019-03-04T18:30:00': 0.2, '2019-03-05T18:29:59': 0.4, '2019-03-05T18:30:00': 0.8 };
  for (const [expense_date, amount] of Object.entries(times)) await send('POST oms/expense', { garage_id: 1, amount, expense_date });
  const day = { date_from: '2019-03-04T18:30:00', date_to: '2019-03-05T18:29:59', garage_ids: ['1'] };
  const { expense_details } = await send<Record<string, object>>('POST analytics/stats/grouped', { ...day, grouped_by: 'DAY' });
  const spent = { total_expense: 0.6, total_paid: 0, total_due: 0.6 };
  expect(expense_details).toEqual({
    expense_stats_per_interval_per_garage: { '05-03-2019': { 1: spent } },
    expense_stats_per_garage_per_interval: { 1: { '05-03-2019': spent } },
  });
});

test.each([
  ['anita', 'who owns the head office', 200],
  ['nandini', 'who owns a branch', 400],
  ['suresh', 'a technician of the head office', 400],
  ['abdullah', 'a stranger', 400],
] as const)('%s, %s, requests the statistics of all branches: status %i', async (who, _, status) => {
  const requested = { ...kinds, garage_ids: ['2', '4', '1'] };
  expect((await ask('POST analytics/stats', requested, (await signIn(who)).headers)).status).toBe(status);
});
