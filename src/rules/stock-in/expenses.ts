import { text } from '#core/words/text';
import type { ExpenseEntry } from '#backend/ledgers';
import type { TaxCategory } from '#backend/lists';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { taxRateOf, withoutTax } from '#rules/money/tax';

export type ExpenseTax = Pick<TaxCategory, 'tax_category_id' | 'tax_name' | 'total_value'>;
export const NON_TAXABLE: ExpenseTax = { tax_category_id: 0, tax_name: text('Non-taxable'), total_value: 0 };

/** An additional cost of a purchase, such as freight. */
export interface ExpenseRow {
  /** Identifies rows that aren't stored yet. */
  key: number;
  /** The name of the expense category. Empty until the user has chosen one. */
  head: string;
  /** Before tax. */
  amount: Amount;
  tax?: ExpenseTax;
  comment: string;
  /** The expense as it was stored. */
  stored?: ExpenseEntry;
}

/** What applies to all expenses of a purchase. */
export interface ExpenseTerms {
  isTaxed: boolean;
  /** Whether new expenses are paid. Stored ones don't change. */
  isPaid: boolean;
  /** The name of a payment method. */
  payment_mode: string;
  garage_id: number;
  garage_vendor_id?: number;
  ro_external_order_id?: ExpenseEntry['ro_external_order_id'];
  /** In the garage's time zone. */
  expense_date: string;
}

export function expenseAmounts({ amount, tax }: ExpenseRow, isTaxed: boolean): { total: number; tax: number } {
  const taxed = isTaxed ? (toNumber(amount) * taxRateOf(tax)) / 100 : 0;
  return { total: round(toNumber(amount) + taxed), tax: taxed };
}

export function sumOfExpenses(rows: readonly ExpenseRow[], isTaxed: boolean): { total: number; tax: number } {
  const amounts = rows.map((row) => expenseAmounts(row, isTaxed));
  return { total: round(amounts.reduce((sum, { total }) => sum + total, 0)), tax: amounts.reduce((sum, { tax }) => sum + tax, 0) };
}

export const newExpense = (rows: readonly ExpenseRow[], head: string): ExpenseRow => ({
  key: 1 + Math.max(0, ...rows.map(({ key }) => key)),
  head,
  amount: 0,
  comment: '',
});

/** The first error that prevents the expenses from being saved. */
export function expenseError(rows: readonly ExpenseRow[], isTaxed: boolean): string | undefined {
  for (const { head, amount, tax } of rows) {
    if (!head) return text('One of the expenses has no expense head. Please choose it');
    if (toNumber(amount) < 0) return text('One of the expenses has no amount. Please enter it');
    if (isTaxed && !tax) return text('One of the expenses has no tax. Please enter it');
  }
  return undefined;
}

/** The tax of a stored expense, even if its category no longer exists. */
function storedTax({ tax_category_id, tax_amount = 0, amount }: ExpenseEntry, taxes: readonly TaxCategory[]): ExpenseTax {
  if (!tax_category_id) return NON_TAXABLE;
  const total_value = round((tax_amount * 100) / (amount - tax_amount || 1));
  return taxes.find((tax) => tax.tax_category_id === tax_category_id) ?? { tax_category_id, tax_name: `${total_value}%`, total_value };
}

/**
 * Converts stored expenses to rows. The amounts before tax aren't rounded, so that unchanged ones are stored again with exactly the same
 * total.
 */
export const toExpenseRows = (expenses: readonly ExpenseEntry[], taxes: readonly TaxCategory[], isTaxed: boolean): ExpenseRow[] =>
  expenses.map((stored, index) => {
    const tax = isTaxed ? storedTax(stored, taxes) : undefined;
    const amount = withoutTax(stored.amount, taxRateOf(tax));
    return { key: index + 1, head: stored.expense_head, amount, tax, comment: stored.comment ?? '', stored };
  });

export function toExpenses(rows: readonly ExpenseRow[], terms: ExpenseTerms): ExpenseEntry[] {
  const { isTaxed, isPaid, payment_mode, ...purchase } = terms;
  return rows.map((row) => {
    const { head, amount: net, tax, comment, stored } = row;
    const amount = expenseAmounts(row, isTaxed).total;
    const taxed = isTaxed && !!tax?.tax_category_id;
    const {
      status,
      paid_amount,
      payment_mode: storedMode,
    } = stored ?? {
      status: isPaid ? ('PAID' as const) : ('CREDIT' as const),
      paid_amount: isPaid ? amount : 0,
      payment_mode,
    };
    return {
      ...purchase,
      expense_head: head,
      comment,
      amount,
      status,
      paid_amount,
      payment_mode: storedMode ?? payment_mode,
      ...(stored && { expense_id: stored.expense_id }),
      // if these members were left out, the stored values would stay
      tax_category_id: taxed ? tax.tax_category_id : null,
      tax_amount: taxed ? round(amount - toNumber(net)) : 0,
    };
  });
}
