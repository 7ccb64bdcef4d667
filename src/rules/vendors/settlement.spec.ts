/*
 * Checks how a payment to a vendor is split into shares for its purchases, validated and added to
 * what was paid before. Most tests use the same three unpaid purchases, for which 600 is due in
 * total. Amounts occur both as numbers and as typed text, because the functions accept both.
 */
import { expect, it } from 'vitest';
import type { ExpenseEntry } from '#backend/ledgers';
import { purchaseDue, vendorDues } from './due';
import { newestFirst, payable, pendingOf, settledPurchases, settlementError, settlementOf, shareError, spread } from './settlement';

/**
 * The id is also the month of `created_at`, so a higher id means a newer purchase. It must be a
 * single digit from 1 to 9 to give a valid month.
 */
const purchase = (expense_id: number, amount: number, paid_amount?: number | null): ExpenseEntry => ({
  expense_id,
  amount,
  paid_amount,
  garage_id: 1,
  expense_head: 'PART PURCHASE',
  expense_date: '2026-01-01T00:00:00',
  created_at: `2026-0${expense_id}-01T00:00:00`,
});
const january = purchase(1, 100);
/**
 * Not in order of age, so a missing sort would be noticed.
 */
const purchases = [january, purchase(3, 300, null), purchase(2, 200, 0)];

it.each<[string, number, number | null | undefined, number]>([
  ['a part', 500, 200, 300],
  ['nothing', 500, undefined, 500],
  ['null, which means nothing', 500, null, 500],
  ['everything, with a floating-point error', 0.3, 0.1 + 0.2, 0],
])('calculates what is due for a purchase if the paid amount is: %s', (_, amount, paid, due) =>
  expect(purchaseDue(purchase(1, amount, paid))).toBe(due),
);

it('does not subtract an overpaid purchase from what is due for others', () =>
  expect(vendorDues([...purchases, purchase(4, 100, 150)])).toEqual({ due: 600, overpaid: 50 }));

it.each<[string | number, number[]]>([
  [600, [300, 200, 100]],
  ['250', [0, 150, 100]],
  [99.99, [0, 0, 99.99]],
  [0, [0, 0, 0]],
  ['', [0, 0, 0]],
  [700, [0, 0, 0]],
  [-5, [0, 0, 0]],
])('distributes a payment of %s over the purchases, the oldest first', (settlement, expected) => {
  // For '250', January takes 100, February the remaining 150 of its 200, and March gets 0.
  const shares = spread(settlement, purchases);
  expect(newestFirst(purchases).map(({ expense_id }) => shares.get(expense_id!))).toEqual(expected);
  // The shares add up to the whole payment, or to 0 if it is refused, such as 700.
  expect(settlementOf(shares)).toBe(settlementError(settlement, purchases) ? 0 : Number(settlement));
});

it('refuses payments that are negative or exceed what is due', () => {
  expect(settlementError(600.01, purchases)).toBe('Paid amount cannot be greater than due amount');
  expect(settlementError(-1, purchases)).toBe('Vendor settlement amount cannot be negative');
  expect(shareError(120, january)).toBe('Paid amount cannot be greater than due amount');
  expect(shareError(-1, january)).toBe('Paid amount cannot be negative');
  expect([shareError('100', january), settlementError('600', purchases)]).toEqual([undefined, undefined]);
});

it('pays nothing for a purchase that a colleague has paid meanwhile', () => {
  const shares = new Map([
    [1, '80'],
    [2, '200'],
    [9, '50'],
  ]);
  // Now 80 is due for the first purchase, so its share still fits. For the second it is 199.99, so
  // 200 is too much. Id 9 isn't in this list and is dropped.
  const latest = [purchase(1, 100, 20), purchase(2, 200, 0.01)];
  expect([...payable(shares, latest)]).toEqual([
    [1, '80'],
    [2, 0],
  ]);
});

it('adds payments to earlier ones, and leaves out purchases without a payment', () => {
  const half = purchase(5, 500, 200);
  const shares = new Map([
    [1, '0.'],
    [5, '300'],
  ]);
  expect(pendingOf(half, shares)).toBe(0);
  // '0.' counts as no payment, so January is left out. The other one gets 200 + 300 = 500.
  expect(settledPurchases([january, half], shares, { payment_mode: 'CASH' })).toEqual([
    { ...half, paid_amount: 500, payment_mode: 'CASH' },
  ]);
  expect(settledPurchases([january], new Map([[1, 0.1]]), {})[0]?.paid_amount).toBe(0.1);
});
