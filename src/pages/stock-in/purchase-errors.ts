import { text } from '#core/words/text';
import { toNumber, type Amount } from '#rules/money/rounding';
import { expenseError } from '#rules/stock-in/expenses';
import { netPrice, type PurchaseTerms } from '#rules/stock-in/pricing';
import type { PurchasedPart } from '#rules/stock-in/purchased-part';
import type { Purchase } from './purchase';

const isEmpty = (value: Amount) => value === undefined || value === null || value === '' || Number.isNaN(Number(value));

/** Why a line can't be saved. Free parts have a price of 0. */
export function lineError(line: PurchasedPart, terms: PurchaseTerms): string | undefined {
  if (isEmpty(line.price) || !(toNumber(line.quantity) > 0)) return text('Please enter purchase price and quantity.');
  return netPrice(line, terms) < 0 ? text('Purchase price cannot be negative') : undefined;
}
/** Why a line can't be reviewed yet. Saving doesn't require a tax, because the tax of a stored purchase may have been deleted since. */
export const reviewError = (line: PurchasedPart, terms: PurchaseTerms): string | undefined =>
  lineError(line, terms) ?? (terms.isTaxed && !line.purchaseTax ? text('Please select tax') : undefined);

/** Clocks may differ by a day, and a delivery of the next day may be entered in the evening. */
const MAX_AHEAD_MS = 2 * 24 * 3_600_000;
const instant = (local: string) => Date.parse(`${local.slice(0, 19)}Z`);

/** The first reason why a purchase can't be saved. `now` is the current time in the garage's time zone. */
export function purchaseError({ form, rows, terms }: Purchase, now: string): string | undefined {
  const { vendor, paymentMode, date, expenses } = form();
  if (!rows().length) return text('Please add parts');
  if (!paymentMode) return text('Please select payment channel');
  if (!vendor) return text('Please select or add your vendor');
  const lineErrors = rows().map(({ purchased }) => lineError(purchased(), terms()));
  const error = lineErrors.find(Boolean);
  if (error) return error;
  if (!date) return text('Please provide stock-in date');
  if (instant(date) - instant(now) >= MAX_AHEAD_MS) return text('Future stock-in dates are not allowed');
  return expenseError(expenses, terms().isTaxed);
}
