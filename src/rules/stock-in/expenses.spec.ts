/*
 * Checks the round trip of purchase expenses: stored entries become editable rows without tax, and
 * rows become entries with tax again. The helpers build one valid new row and one stored entry,
 * and each test changes just the members it is about. The terms are taxed and unpaid unless a test
 * overrides them.
 */
import { expect, it } from 'vitest';
import type { ExpenseEntry } from '#backend/ledgers';
import type { TaxCategory } from '#backend/lists';
import { expenseError, NON_TAXABLE, newExpense, sumOfExpenses, toExpenseRows, toExpenses, type ExpenseRow } from './expenses';

const gst: TaxCategory = { tax_category_id: 4, tax_name: 'GST', total_value: 18, tax_component_list: [] };
const terms = {
  isTaxed: true,
  isPaid: false,
  payment_mode: 'CASH',
  garage_id: 1,
  garage_vendor_id: 7,
  expense_date: '2026-03-05T10:20:30',
};
/**
 * `newExpense` leaves the amount at 0 and the tax undefined, so both are filled in here to make
 * the row pass `expenseError`.
 */
const row = (changes: Partial<ExpenseRow> = {}): ExpenseRow => ({ ...newExpense([], 'Freight'), amount: '100', tax: gst, ...changes });
const stored = (changes: Partial<ExpenseEntry> = {}): ExpenseEntry => ({
  expense_id: 9,
  garage_id: 1,
  expense_head: 'Freight',
  expense_date: '',
  amount: 118,
  paid_amount: 118,
  tax_category_id: 4,
  status: 'PAID',
  payment_mode: 'BANK_TRANSFER',
  ...changes,
});

it.each<[string, ExpenseRow, boolean, Partial<ExpenseEntry> & { amount: number }]>([
  ['with tax', row(), true, { amount: 118, tax_category_id: 4, tax_amount: 18 }],
  ['that is non-taxable', row({ tax: NON_TAXABLE }), true, { amount: 100, tax_category_id: null, tax_amount: 0 }],
  ['in a purchase without tax', row(), false, { amount: 100, tax_category_id: null, tax_amount: 0 }],
])('sends an expense %s', (_, expenseRow, isTaxed, expected) => {
  const [sent] = toExpenses([expenseRow], { ...terms, isTaxed });
  const { amount, tax_category_id, tax_amount } = sent!;
  expect({ amount, tax_category_id, tax_amount }).toEqual(expected);
  // The same row twice must give exactly double, so the sum and the sent entry have to agree on
  // amount and tax.
  expect(sumOfExpenses([expenseRow, expenseRow], isTaxed)).toEqual({ total: expected.amount * 2, tax: (expected.tax_amount ?? 0) * 2 });
});

it('new expenses are paid if the purchase is paid; stored ones do not change', () => {
  // Only the first row carries `stored`, so its status, paid amount and payment method win over
  // the terms. The second takes them from the terms.
  const rows = [...toExpenseRows([stored()], [gst], true), row()];
  const payments = (isPaid: boolean) =>
    toExpenses(rows, { ...terms, isPaid }).map(({ status, paid_amount, payment_mode }) => [status, paid_amount, payment_mode]);
  const before = ['PAID', 118, 'BANK_TRANSFER'];
  expect(payments(false)).toEqual([before, ['CREDIT', 0, 'CASH']]);
  expect(payments(true)).toEqual([before, ['PAID', 118, 'CASH']]);
});

// For the missing category 99, the rate is derived from the stored amounts: 0.5 * 100 / (10.5 -
// 0.5) = 5.
it.each([
  ['a category', stored({ amount: 10 }), 18],
  ['no category', stored({ amount: 10, tax_category_id: null }), 0],
  ['a category that no longer exists', stored({ amount: 10.5, tax_amount: 0.5, tax_category_id: 99 }), 5],
])('sends an unchanged expense with exactly the same amount if it has %s', (_, expense, rate) => {
  const rows = toExpenseRows([expense], [gst], true);
  expect(rows[0]!.tax!.total_value).toBe(rate);
  expect(expenseError(rows, true)).toBeUndefined();
  expect(toExpenses(rows, terms)).toMatchObject([{ expense_id: 9, amount: expense.amount }]);
});

// A valid row comes first, so the error must stem from the second. An empty amount counts as 0 and
// is accepted.
it.each([
  [row({ head: '' }), true, /expense head/],
  [row({ amount: '-1' }), true, /no amount/],
  [row({ tax: undefined }), true, /no tax/],
  [row({ tax: undefined, amount: '' }), false, /^$/],
])('checks the expense %o', (expenseRow, isTaxed, error) => expect(expenseError([row(), expenseRow], isTaxed) ?? '').toMatch(error));
