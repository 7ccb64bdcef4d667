import { expect, test } from 'vitest';
import { startReports } from './report-tables/testing';

const { addAsha, addCashback, send, read } = await startReports('2031-03-05T10:00:00Z');
const [yesterday, today] = [4, 5].map((date) => [`2031-03-0${date - 1}T18:30:00`, `2031-03-0${date}T18:29:59`] as const);

const customer_id = await addAsha();
// orders with this code earn points
const discount_code_id = await addCashback();
const polish = (quantity: number) => ({ service_id: 1, service_name: 'Polish', quantity, unit_price: 200 });
const bill = async (quantity: number, more = {}, invoice_date?: string) => {
  const lines = { services_break_up: [polish(quantity)], total_invoice_amount: 200 * quantity };
  const { order_id } = await send('POST oms/order/order', { order_type: 'REPAIR_ORDER', customer_id, ...lines, ...more });
  await send('POST oms/invoice', { order_id, total: 200 * quantity, invoice_date });
  return order_id!;
};
const pay = (order_id: number, amount: number, payment_channel = 'CASH') =>
  send('POST oms/payment/v2', [{ order_id, amount, payment_channel }]);

const dated = await bill(3, { discount_code_id }, '2031-03-04T10:00:00');
await pay(dated, 600);
const returnRequest = { services_break_up: [polish(1)], labour_amount: 200, total_amount: 200, payment_method: 'CASH' };
await send('POST oms/order_return', { parent_order_id: dated, ...returnRequest });
await pay(await bill(2), 150);
const paidWithPoints = await bill(1);
await pay(paidWithPoints, 50, 'LOYALTY_POINT');
await pay(paidWithPoints, 150);

test.each([
  ['yesterday', yesterday!, 1, 400],
  ['today', today!, 2, 300],
])('income by invoice date is the sum of the payments for the listed invoices: %s', async (_, [from, to], count, income) => {
  const listed = await send<{ orders: { order_id: number; payments: { amount: number; payment_channel: string }[] }[] }>(
    `GET oms/invoice/report/income/1/v3?type=INVOICE&date_from=${from}&date_to=${to}`,
  );
  const all = await send<{ order_id: number }[]>(
    `GET oms/invoice/report/income?garage_id=1&type=INVOICE&from=${from}&to=${to}&fields=order_id`,
  );
  const ids = all.map(({ order_id }) => order_id);
  expect(ids).toEqual(listed.orders.map(({ order_id }) => order_id));
  expect(ids).toHaveLength(count);
  expect(await send('POST oms/payment/garage/1', { order_ids: ids })).toEqual({ total_income: income });
});

test("a customer's total is the money paid less refunds, and agrees with the file of their orders", async () => {
  expect(await send(`GET oms/payment/customer/${customer_id}/summary?garage_id=1`)).toMatchObject({ total_paid: 700, total_due: 250 });
  const { link } = await send<{ link: string }>(
    `GET oms/order/csv?garage_id=1&customer_id=${customer_id}&status=PAYMENT_DONE,COMPLETED,PAYMENT_DUE`,
  );
  const rows = (await read(link)).toString().replaceAll('"', '').trim().split('\r\n').slice(1);
  const amounts = rows.map((row) => row.split(',').slice(-3).map(Number));
  expect(amounts.sort(([value = 0], [other = 0]) => value - other)).toEqual([
    [200, 200, 0],
    [400, 150, 250],
    [400, 400, 0],
  ]);
});
