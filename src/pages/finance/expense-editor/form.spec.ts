import { expect, it } from 'vitest';
import type { ExpenseEntry } from '#backend/ledgers';
import { type ExpenseFields, type ExpenseSource, errorIn, fieldsOf, taxAmount, taxOf, toExpense } from './form';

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

it('stores again what nobody touched, at the same moment', () => {
  const whole = source({ expense: stored });
  // the garage's own time, which the request turns back into UTC
  const expected: Partial<ExpenseEntry> = { ...stored, expense_date: '2026-03-02T01:30:00', purchase_order_id: undefined };
  delete expected.expense_id;
  expect(toExpense(fields({}, whole), whole, 1)).toEqual(expected);
});

it('books a new expense on credit, for the order it was opened from', () => {
  const whole = source({ order: { external_order_id: 77 } as ExpenseSource['order'] });
  const sent = toExpense(fields({ head: 'TOWING', amount: '118', comment: ' night ' }, whole), whole, 1);
  expect(sent).toMatchObject({ expense_head: 'TOWING', amount: 118, status: 'CREDIT', paid_amount: 0, payment_mode: 'CASH' });
  expect(sent).toMatchObject({ ro_external_order_id: 77, tax_category_id: null, tax_amount: 0, comment: 'night', ref_image_link: '' });
  expect(toExpense(fields({ amount: 1 }), source(), 1)).toMatchObject({ expense_head: 'PART PURCHASE', ro_external_order_id: null });
});

const bought = { ...stored, tax_category_id: undefined, purchase_order_id: 3, tax_amount: 7 };
it.each<[string, Partial<ExpenseFields>, Partial<ExpenseSource>, number]>([
  ['the tax in 118', { isTaxed: true, tax_category_id: 1, amount: '118' }, {}, 18],
  ['cents', { isTaxed: true, tax_category_id: 1, amount: 100 }, {}, 15.25],
  ['the only tax by itself', { isTaxed: true, amount: 105 }, { taxes: [tax(2, 5)] }, 5],
  ['none while none is chosen', { isTaxed: true, amount: 105 }, {}, 0],
  ['none while it is off', { isTaxed: false, amount: 118 }, { expense: stored }, 0],
  ['that of the parts of a stock-in', {}, { expense: bought }, 7],
  ['the same where there is only one tax', {}, { expense: bought, taxes: [tax(1, 18)] }, 7],
  ['a tax that is no longer offered', { amount: 236 }, { expense: stored, taxes: [tax(2, 5)] }, 36],
])('works out %s', (_, changes, input, expected) => {
  const whole = source(input);
  expect(taxAmount(fields(changes, whole), whole)).toBe(expected);
});

it('keeps the tax of an old expense, though another one is the only one now', () => {
  const whole = source({ expense: stored, taxes: [tax(2, 5)] });
  expect(taxOf(fields({}, whole), whole)).toMatchObject({ tax_category_id: 1, total_value: 18 });
});

it('shows the vendor invoice of a stock-in, and stores it nowhere else', () => {
  const whole = source({ expense: { ...stored, reference_id: undefined, reference_number: 'INV-7' } });
  expect(fields({}, whole).reference_id).toBe('INV-7');
  expect(toExpense(fields({}, whole), whole, 1).reference_id).toBeUndefined();
  expect(toExpense(fields({ reference_id: '' }, whole), whole, 1).reference_id).toBe('');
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
])('judges %j (purchase: %s)', (changes, isPurchase, expected) => {
  expect(errorIn(fields(changes), { isPurchase, lacksTax: false })).toBe(expected);
  if (!expected) expect(errorIn(fields(changes), { isPurchase, lacksTax: true })).toBe('Please select tax');
});
