import { expect, it } from 'vitest';
import { refundMode } from './refund-mode';

it.each([
  [[], undefined],
  [['CASH 100', 'BANK 500'], 'BANK'],
  // half of the bank payment was refunded
  [['CASH 100', 'BANK 500', 'BANK -250'], 'BANK'],
  [['CASH 100', 'BANK 500', 'BANK -500'], 'CASH'],
  [['CASH 100', 'BANK 200', 'CASH 50', 'CASH -50'], 'BANK'],
  // a refund before the latest payments
  [['CASH 100', 'CASH -100', 'CASH 30', 'BANK 20', 'BANK -20'], 'CASH'],
  // the bank payment was refunded in cash
  [['CASH 100', 'BANK 500', 'CASH -500'], 'BANK'],
  [['UPI 80', 'LOYALTY_POINT 20'], 'UPI'],
  // a vendor's credit paid for part of it and is restored
  [['CASH 60', 'CREDIT_POINT 30'], 'CREDIT_POINT'],
  [['CASH 60', 'CREDIT_POINT 30', 'CREDIT_POINT -30'], 'CASH'],
  [['CASH 100', 'CASH -100'], undefined],
])('after the payments %o a refund is made by %s', (payments, mode) => {
  const paid = payments.map((payment, day) => {
    const [payment_channel, amount] = payment.split(' ');
    return { payment_channel, amount, transaction_date: `2026-03-0${day + 1}T10:00:00` };
  });
  // backends send payments in either order
  expect([refundMode(paid), refundMode(paid.reverse())]).toEqual([mode, mode]);
});
