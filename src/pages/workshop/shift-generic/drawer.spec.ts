import { expect, it } from 'vitest';
import type { CurrencyExchange, PaymentMethod } from '#backend/payments';
import { currenciesOf } from '#rules/money/currencies';
import { cashTotal, type Drawer, drawerError, isSameCount, mergeDrawers, toDeclaration, toDrawer, valueOf } from './drawer';

const rate = (currency_code: string, exchange_value: number): CurrencyExchange => ({
  garage_id: 1,
  currency_code,
  currency_symbol: currency_code,
  exchange_value,
});
const ownCurrency = { garage_id: 1, currency_code: 'INR', currency_symbol: '₹' };
const currencies = currenciesOf([rate('USD', 0.5), rate('INR', 7), rate('XXX', 0)], ownCurrency);
const methods = [
  { method_id: 3, method_name: 'DEBIT_CARD' },
  { method_id: 1, method_name: 'CASH' },
] as PaymentMethod[];
const shift = { garage_id: 1, user_id: 7, shift_id: 9 };
const row = (denomination: string, count: string, currency_code = 'INR') => ({ currency_code, denomination, count });
const card = (amount: string) => ({ method: 'DEBIT_CARD', method_id: 3, amount });
const drawer: Drawer = { cash: [row('50', '10'), row('100', '1', 'USD')], takings: [card('20.5')] };

it('converts each row with the exchange rate of its currency, which is 1 for the garage’s own', () => {
  expect(drawer.cash.map((cashRow) => valueOf(cashRow, currencies))).toEqual([500, 200]);
  expect(cashTotal(drawer, currencies)).toBe(700);
  expect(cashTotal({ cash: [row('', '3'), row('-', '2')], takings: [] }, currencies)).toBe(0);
});

it.each<[string | undefined, Partial<Drawer>]>([
  [undefined, {}],
  [undefined, { cash: [row('0', '0')] }],
  ['Please add denomination to continue', { cash: [] }],
  ['One or more denominations have count 0, please enter count greater than 0', { cash: [row('', '')] }],
  ['Please enter the denomination', { cash: [row('1.2.3', '4')] }],
  ['This currency has no exchange rate', { cash: [row('1', '1', 'XXX')] }],
  ['This currency has no exchange rate', { cash: [row('1', '1', 'EUR')] }],
  ['One or more denominations have amount less than 0', { cash: [row('-5', '1')] }],
  ['One or more declarations are empty. Please fill them in to proceed.', { takings: [card('')] }],
])('shows "%s" for a count with %o', (error, changes) => expect(drawerError({ ...drawer, ...changes }, currencies)).toBe(error));

it('stores the cash as the last payment method, and leaves it out when the count is loaded again', () => {
  const stored = toDeclaration(drawer, shift, currencies, methods);
  expect(stored).toEqual({
    ...shift,
    total_amount: 700,
    declarations: [
      { method: 'DEBIT_CARD', method_id: 3, amount: 20.5 },
      { method: 'CASH', method_id: 1, amount: 700 },
    ],
    denomination: [
      { currency_code: 'INR', denomination: 50, count: 10 },
      { currency_code: 'USD', denomination: 100, count: 1 },
    ],
  });
  expect(toDrawer(stored)).toEqual(drawer);
  expect(toDeclaration(drawer, shift, currencies, []).declarations).toHaveLength(1);
  expect(isSameCount(stored, { ...stored, user_id: 8 })).toBe(true);
  expect(isSameCount(stored, {})).toBe(false);
});

it('merges the counts of two users, and reports a conflict where both have changed the same row', () => {
  const before = { cash: [row('50', '10'), row('20', '3'), row('10', '7')], takings: [card('20')] };
  const typed = { cash: [row('50', '12'), row('20', '4'), row('5', '1')], takings: [card('30')] };
  const stored = {
    cash: [row('50', '11'), row('20', '3'), row('10', '7'), row('1', '9')],
    takings: [card('20'), { ...card('8'), method_id: 4 }],
  };
  const merged = mergeDrawers({ typed, before, stored }, (method) => method);
  expect(merged.conflicts).toEqual([{ name: '50 INR', now: '11' }]);
  expect(merged.typed).toEqual({
    cash: [row('50', '12'), row('20', '4'), row('1', '9'), row('5', '1')],
    takings: [card('30'), { ...card('8'), method_id: 4 }],
  });
  expect(merged.theirs.cash?.[0]).toEqual(row('50', '11'));
});
