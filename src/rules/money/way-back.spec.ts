import { expect, it } from 'vitest';
import { wayBack } from './way-back';

it.each([
  [[], undefined],
  [['CASH 100', 'BANK 500'], 'BANK'],
  // half of it came back
  [['CASH 100', 'BANK 500', 'BANK -250'], 'BANK'],
  [['CASH 100', 'BANK 500', 'BANK -500'], 'CASH'],
  [['CASH 100', 'BANK 200', 'CASH 50', 'CASH -50'], 'BANK'],
  // what came back before the latest payment
  [['CASH 100', 'CASH -100', 'CASH 30', 'BANK 20', 'BANK -20'], 'CASH'],
  // somebody gave back cash for what lies at the bank
  [['CASH 100', 'BANK 500', 'CASH -500'], 'BANK'],
  [['UPI 80', 'LOYALTY_POINT 20'], 'UPI'],
  // what a vendor owed pays for a part, and is owed again
  [['CASH 60', 'CREDIT_POINT 30'], 'CREDIT_POINT'],
  [['CASH 60', 'CREDIT_POINT 30', 'CREDIT_POINT -30'], 'CASH'],
  [['CASH 100', 'CASH -100'], undefined],
])('after %o the money goes back by %s', (payments, mode) => {
  const paid = payments.map((one, day) => {
    const [payment_channel, amount] = one.split(' ');
    return { payment_channel, amount, transaction_date: `2026-03-0${day + 1}T10:00:00` };
  });
  // backends list them in either order
  expect([wayBack(paid), wayBack(paid.reverse())]).toEqual([mode, mode]);
});
