import { expect, it } from 'vitest';
import type { Order } from '#backend/orders';
import { balance, incomeOf, incomePayments, type Shown } from './accounts';

const march: Shown = { days: { from: '2024-03-01', to: '2024-03-31' }, vendorIds: [], type: 'PAYMENT' };
const payment = (transaction_date: string | undefined, amount: number) => ({ transaction_date, amount });
const order = (changes: object) =>
  ({ order_status: 'PAYMENT_DUE', total_invoice_amount: 1000, payments: [], ...changes }) as unknown as Order;

it.each([
  ['more came in than went out', 1000.3, 300.1, 700.2],
  ['the same', 0.3, 0.2, 0.1],
  ['less', 800, 1000, -200],
])('%s', (_case, received, paid, net) => {
  const sums = { expenses: { total_paid: paid, total_due: 0.1 }, parts: { total_paid: 0, total_due: 0.2, total_overpaid: 40 }, received };
  expect(balance(sums)).toEqual({ income: received, paid, due: 0.3, overpaid: 40, net });
  expect(balance({ ...sums, billed: 5000 })).toMatchObject({ income: 5000, net });
});

it('counts payments by the days of the garage', () => {
  const one = order({
    payments: [
      payment('2024-02-29T20:30:00', 100),
      payment('2024-03-10T08:00:00', -20),
      payment('2024-03-31T20:30:00', 7),
      payment(undefined, 50),
    ],
  });
  expect(incomeOf(one, march, 'Asia/Kolkata')).toBe(80);
  expect(incomeOf(one, march, 'UTC')).toBe(-13);
  expect(incomePayments(one, { ...march, type: 'INVOICE' }, 'Asia/Kolkata')).toHaveLength(4);
});

it('counts no points as income', () => {
  const payments = [
    { ...payment('2024-03-10T08:00:00', 882) },
    { ...payment('2024-03-10T08:00:00', 118), payment_channel: 'LOYALTY_POINT' },
  ];
  expect(incomeOf(order({ payments }), march, 'UTC')).toBe(882);
  const byInvoice: Shown = { ...march, type: 'INVOICE' };
  expect(incomeOf(order({ payments }), byInvoice, 'UTC')).toBe(882);
});

it.each([
  ['paid long after it', [payment('2024-05-10T08:00:00', 1000)], 1000],
  [
    'of which a part came back',
    [payment('2024-03-10T08:00:00', 1000), { ...payment('2024-05-10T08:00:00', -236), order_return_id: 7 }],
    764,
  ],
  ['paid with points alone', [{ ...payment('2024-03-10T08:00:00', 1000), payment_channel: 'LOYALTY_POINT' }], 0],
  ['that nobody has paid', [], undefined],
])('tells what came in for an invoice %s', (_, payments, income) =>
  expect(incomeOf(order({ payments }), { ...march, type: 'INVOICE' }, 'UTC')).toBe(income),
);
