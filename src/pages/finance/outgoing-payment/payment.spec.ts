import { expect, it } from 'vitest';
import type { CurrencyExchange } from '#backend/payments';
import { calculatePayment } from '#rules/money/payment-calculation';
import { paymentError, type PaymentForm, paymentLines } from './payment';

const form = (changes: PaymentForm = {}): PaymentForm => ({ day: '2026-03-05', ...changes });
const sum = (typed: PaymentForm, balance = 0, rate = 1) =>
  calculatePayment({ due: 100, paid: 0 }, typed, { isReturn: false, rate, balance });
const details = { expense_id: 9, user_id: 2, channel: 'CASH' };

it.each<[string, PaymentForm, number, string | undefined]>([
  ['the whole amount', {}, 0, undefined],
  ['only vendor credit', { usesPoints: true }, 150, undefined],
  ['an amount of 0', { amount: '0' }, 0, 'Zero amount payment not allowed'],
  ['no amount', { amount: '' }, 0, 'Please enter amount'],
  ['one cent too much', { amount: '100.01' }, 0, 'Amount should not be greater than due amount'],
  ['too much in addition to the vendor credit', { usesPoints: true, amount: '80' }, 30, 'Amount should not be greater than due amount'],
  ['no day', { day: undefined }, 0, 'Please provide transaction date'],
])('checks a payment with %s', (_, changes, balance, expected) => {
  const typed = form(changes);
  expect(paymentError(sum(typed, balance), typed)).toBe(expected);
});

it('splits a payment into money and vendor credit, and sends the foreign currency', () => {
  const typed = form({ usesPoints: true });
  expect(paymentLines(typed, sum(typed, 30), details)).toMatchObject([
    { amount: 70, currency_value: 70, payment_channel: 'CASH' },
    { amount: 30, payment_channel: 'CREDIT_POINT' },
  ]);
  expect(paymentLines(typed, sum(typed, 150), details)).toMatchObject([{ amount: 100, payment_channel: 'CREDIT_POINT' }]);
  const foreign = { currency_code: 'USD', exchange_value: 4 } as CurrencyExchange;
  const [paid] = paymentLines(form(), sum(form(), 0, 4), { ...details, foreign });
  expect(paid).toMatchObject({ amount: 100, currency_value: 400, currency_code: 'USD', exchange_rate: 4 });
});
