import { expect, it } from 'vitest';
import type { CurrencyExchange, StoredPayment } from '#backend/payments';
import { calculatePayment, type Terms } from '#rules/money/payment-calculation';
import { isStored, paymentError, type PaidOrder, paymentLines, type PaymentForm } from './payment';

const form = (changes: Partial<PaymentForm> = {}): PaymentForm => ({ side: 'CUSTOMER', day: '2026-03-05', ...changes });
const bill = (due: number, paid = 0) => ({ total: due + paid, discount: 0, due, paid });
const terms = (changes: Partial<Terms> = {}) => ({ isReturn: false, rate: 1, balance: 0, ...changes });
const points = { usesPoints: true };

const EXTRA = "You can't add more amount than total order amount, please verify or edit invoice.";
it.each<[string, Partial<Terms>, PaymentForm, boolean, string | undefined]>([
  ['the whole amount', {}, form(), false, undefined],
  ['points only', { balance: 200 }, form(points), false, undefined],
  ['an empty amount', {}, form({ amount: '' }), false, 'Please enter amount'],
  ['0', {}, form({ amount: '0' }), false, 'Please enter amount'],
  ['half a cent', {}, form({ amount: '0.005' }), false, 'Please enter amount'],
  ['half a cent too much', {}, form({ amount: '50.005' }), false, 'Please enter amount'],
  ['a negative amount', {}, form({ amount: '-5' }), false, 'Amount should not be less than 0'],
  ['a cent too much', {}, form({ amount: '150.01' }), false, EXTRA],
  ['too much with the points', { balance: 100 }, form({ ...points, amount: '150' }), false, EXTRA],
  ['too much in a stronger currency', { rate: 0.5 }, form({ amount: '100' }), false, EXTRA],
  ['too much for one side of a split bill', {}, form({ amount: '600' }), true, 'Amount to pay is greater than due amount'],
  ['a return of a part of the advance', { isReturn: true }, form({ amount: '20' }), false, undefined],
  [
    'a return of more than the advance',
    { isReturn: true },
    form({ amount: '60' }),
    false,
    'Return amount cannot be greater than received amount',
  ],
  [
    'a return of more than one side has paid',
    { isReturn: true },
    form({ amount: '60' }),
    true,
    'Amount to return is greater than paid amount',
  ],
  ['a negative return', { isReturn: true }, form({ amount: '-5' }), false, 'Returned amount cannot be negative'],
])('checks the amount of a payment: %s', (_, input, typed, split, message) => {
  const { isReturn = false } = input;
  const sum = calculatePayment(bill(150, 50), typed, terms(input));
  expect(paymentError(sum, { paid: 50, isReturn, hasMethod: true, split })?.message).toBe(message);
});

const order = {
  order_id: 7,
  customer_id: 8,
  invoice_id: 1,
  insurance_invoice_id: 2,
  insurance_invoice: { total: 500 },
  split_bill_enabled: true,
  payments: [] as StoredPayment[],
} as PaidOrder;
const attempt = (rate: number, isReturn = false) => ({
  isReturn,
  channel: 'CASH',
  time: '2026-03-05T10:00:00',
  uuids: ['money', 'points'] as const,
  currency: { currency_code: 'USD', exchange_value: rate } as CurrencyExchange,
});

it('stores points before money, each with its own idempotency key', () => {
  const input = form({ ...points, reference_number: 'A1' });
  const lines = paymentLines(order, input, calculatePayment(bill(150), input, terms({ balance: 100, rate: 4 })), attempt(4));
  expect(lines).toMatchObject([
    { uuid: 'points', payment_channel: 'LOYALTY_POINT', amount: 100, invoice_id: 1, reference_number: 'A1' },
    { uuid: 'money', payment_channel: 'CASH', amount: 50, currency_value: 200, currency_code: 'USD', exchange_rate: 4, invoice_id: 1 },
  ]);
  const stored = lines.map((line, payment_id) => ({ ...line, payment_id }));
  expect([isStored(lines, stored), isStored(lines, stored.slice(1)), isStored(lines, [])]).toEqual([true, false, false]);
});

it("stores a return as a negative amount, and for the insurer's own invoice", () => {
  const input = form({ side: 'INSURANCE', amount: '80' });
  const lines = paymentLines(order, input, calculatePayment(bill(0, 50), input, terms({ isReturn: true, rate: 4 })), attempt(4, true));
  expect(lines).toMatchObject([{ amount: -20, currency_value: -80, invoice_id: 2 }]);
});

it('returns what was paid with points as points', () => {
  const payments = [{ amount: 30 }, { amount: 100, payment_channel: 'LOYALTY_POINT' }] as StoredPayment[];
  const sum = calculatePayment(bill(0, 130), form(), terms({ isReturn: true, rate: 4 }));
  const lines = paymentLines({ ...order, payments }, form(), sum, attempt(4, true));
  expect(lines).toMatchObject([
    { amount: -100, payment_channel: 'LOYALTY_POINT' },
    { amount: -30, payment_channel: 'CASH', currency_value: -120 },
  ]);
});
