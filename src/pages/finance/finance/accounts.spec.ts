import { expect, it } from 'vitest';
import type { Order } from '#backend/orders';
import { balance, incomeOf, incomePayments, type FinanceFilter } from './accounts';

const march: FinanceFilter = { days: { from: '2024-03-01', to: '2024-03-31' }, vendorIds: [], type: 'PAYMENT' };
const payment = (transaction_date: string | undefined, amount: number) => ({ transaction_date, amount });
const order = (changes: object) =>
  ({ order_status: 'PAYMENT_DUE', total_invoice_amount: 1000, payments: [], ...changes }) as unknown as Order;

it.each([
  ['more was received than paid', 1000.3, 300.1, 700.2],
  ['the amounts are less than 1', 0.3, 0.2, 0.1],
  ['less was received than paid', 800, 1000, -200],
])('calculates the balance if %s', (_case, received, paid, net) => {
  const sums = { expenses: { total_paid: paid, total_due: 0.1 }, parts: { total_paid: 0, total_due: 0.2, total_overpaid: 40 }, received };
  expect(balance(sums)).toEqual({ income: received, paid, due: 0.3, overpaid: 40, net });
  expect(balance({ ...sums, billed: 5000 })).toMatchObject({ income: 5000, net });
});

it('counts payments by their date in the garage’s time zone', () => {
  const paidOrder = order({
    payments: [
      payment('2024-02-29T20:30:00', 100),
      payment('2024-03-10T08:00:00', -20),
      payment('2024-03-31T20:30:00', 7),
      payment(undefined, 50),
    ],
  });
  expect(incomeOf(paidOrder, march, 'Asia/Kolkata')).toBe(80);
  expect(incomeOf(paidOrder, march, 'UTC')).toBe(-13);
  expect(incomePayments(paidOrder, { ...march, type: 'INVOICE' }, 'Asia/Kolkata')).toHaveLength(4);
});

it('doesn’t count loyalty points as income', () => {
  const payments = [
    { ...payment('2024-03-10T08:00:00', 882) },
    { ...payment('2024-03-10T08:00:00', 118), payment_channel: 'LOYALTY_POINT' },
  ];
  expect(incomeOf(order({ payments }), march, 'UTC')).toBe(882);
  const byInvoice: FinanceFilter = { ...march, type: 'INVOICE' };
  expect(incomeOf(order({ payments }), byInvoice, 'UTC')).toBe(882);
});

it.each([
  ['that was paid after the period', [payment('2024-05-10T08:00:00', 1000)], 1000],
  ['with a refund', [payment('2024-03-10T08:00:00', 1000), { ...payment('2024-05-10T08:00:00', -236), order_return_id: 7 }], 764],
  ['that was paid only with loyalty points', [{ ...payment('2024-03-10T08:00:00', 1000), payment_channel: 'LOYALTY_POINT' }], 0],
  ['without payments', [], undefined],
])('calculates the income from an invoice %s', (_, payments, income) =>
  expect(incomeOf(order({ payments }), { ...march, type: 'INVOICE' }, 'UTC')).toBe(income),
);
