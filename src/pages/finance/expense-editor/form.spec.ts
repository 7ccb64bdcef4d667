import { expect, it } from 'vitest';
import type { ExpenseEntry } from '#backend/ledgers';
import { type ExpenseFields, type ExpenseSource, expenseError, fieldsOf, taxAmount, taxOf, toExpense } from './form';

const tax = (tax_category_id: number, total_value: number) => ({ tax_category_id, total_value, tax_name: 'GST', tax_component_list: [] });
const taxes = [tax(1, 18), tax(2, 5)];
const ZONE = 'Asia/Kolkata';
const stored: ExpenseEntry = {
  expense_id: 9,
  garage_id: 1,
  expense_head: 'RENT',
  amount: 118,
  tax_category_id: 1,
  tax_amount: 18,
  paid_amount: 50,
  status: 'CREDIT',
  payment_mode: 'BANK_TRANSFER',
  garage_vendor_id: 4,
  ro_external_order_id: 77,
  comment: 'May',
  reference_id: 'A1',
  expense_date: '2026-03-01T20:00:00',
  ref_image_link: 'https://a/1.png,https://a/2.png',
};
const source = (changes: Partial<ExpenseSource> = {}): ExpenseSource => ({ taxes, now: '2026-03-05T10:20:30', ...changes });
const fields = (changes: Partial<ExpenseFields> = {}, of = source()): ExpenseFields => ({ ...fieldsOf(of, ZONE), ...changes });

it('sends an unchanged expense as it was loaded', () => {
  const formSource = source({ expense: stored });
  // the garage's local time, which is converted back to UTC when the request is sent
  const expected: Partial<ExpenseEntry> = { ...stored, expense_date: '2026-03-02T01:30:00', purchase_order_id: undefined };
  delete expected.expense_id;
  expect(toExpense(fields({}, formSource), formSource, 1)).toEqual(expected);
});

it('creates an unpaid expense for the order from which the form was opened', () => {
  const formSource = source({ order: { external_order_id: 77 } as ExpenseSource['order'] });
  const sent = toExpense(fields({ head: 'TOWING', amount: '118', comment: ' night ' }, formSource), formSource, 1);
  expect(sent).toMatchObject({ expense_head: 'TOWING', amount: 118, status: 'CREDIT', paid_amount: 0, payment_mode: 'CASH' });
  expect(sent).toMatchObject({ ro_external_order_id: 77, tax_category_id: null, tax_amount: 0, comment: 'night', ref_image_link: '' });
  expect(toExpense(fields({ amount: 1 }), source(), 1)).toMatchObject({ expense_head: 'PART PURCHASE', ro_external_order_id: null });
});

const stockIn = { ...stored, tax_category_id: undefined, purchase_order_id: 3, tax_amount: 7 };
it.each<[string, Partial<ExpenseFields>, Partial<ExpenseSource>, number]>([
  ['the tax included in 118', { isTaxed: true, tax_category_id: 1, amount: '118' }, {}, 18],
  ['a tax with cents', { isTaxed: true, tax_category_id: 1, amount: 100 }, {}, 15.25],
  ['the garage’s only tax without a choice', { isTaxed: true, amount: 105 }, { taxes: [tax(2, 5)] }, 5],
  ['no tax until one is chosen', { isTaxed: true, amount: 105 }, {}, 0],
  ['no tax if it is switched off', { isTaxed: false, amount: 118 }, { expense: stored }, 0],
  ['the tax of the parts of a stock-in', {}, { expense: stockIn }, 7],
  ['the same if the garage has only one tax', {}, { expense: stockIn, taxes: [tax(1, 18)] }, 7],
  ['a tax that the garage no longer has', { amount: 236 }, { expense: stored, taxes: [tax(2, 5)] }, 36],
])('calculates %s', (_, changes, input, expected) => {
  const formSource = source(input);
  expect(taxAmount(fields(changes, formSource), formSource)).toBe(expected);
});

it('keeps the tax of an old expense, even if the garage has only another one now', () => {
  const formSource = source({ expense: stored, taxes: [tax(2, 5)] });
  expect(taxOf(fields({}, formSource), formSource)).toMatchObject({ tax_category_id: 1, total_value: 18 });
});

it('shows the invoice number of a stock-in, but doesn’t store it as the reference', () => {
  const formSource = source({ expense: { ...stored, reference_id: undefined, reference_number: 'INV-7' } });
  expect(fields({}, formSource).reference_id).toBe('INV-7');
  expect(toExpense(fields({}, formSource), formSource, 1).reference_id).toBeUndefined();
  expect(toExpense(fields({ reference_id: '' }, formSource), formSource, 1).reference_id).toBe('');
});

const vendor = { garage_vendor_id: 4 };
it.each<[Partial<ExpenseFields>, boolean, string | undefined]>([
  [{ amount: '-1' }, false, 'Amount should not be less than 0'],
  [{ amount: '' }, false, 'Please enter amount'],
  [{ amount: '0.001', head: 'RENT' }, false, 'Please enter amount'],
  [{ amount: 5 }, false, 'Please select expense label'],
  [{ amount: 5, head: 'RENT', time: '' }, false, 'Please select date'],
  [{ amount: 5, head: 'RENT' }, false, undefined],
  [{ amount: 0 }, true, 'Please select vendor'],
  [{ amount: 0, vendor }, true, 'Please enter amount'],
  [{ amount: 5, vendor }, true, undefined],
])('checks an expense with %j (purchase: %s)', (changes, isPurchase, expected) => {
  expect(expenseError(fields(changes), { isPurchase, lacksTax: false })).toBe(expected);
  if (!expected) expect(expenseError(fields(changes), { isPurchase, lacksTax: true })).toBe('Please select tax');
});
