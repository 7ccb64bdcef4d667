import { rateOf, unitPriceOf, type PricedRow, type RateTerms } from './line';
import { round, toNumber, type Amount } from './rounding';

/** The discount of a cart row. `discount` is the percent and decides; the amount is calculated from it and the entered rate. */
export type DiscountedRow = PricedRow & {
  discountValue?: Amount;
  /**
   * The discount was entered as a percent, so the amount is locked. If `hasDiscountValue` is set too, the discount comes from the order and
   * both are locked.
   */
  hasDiscountPercent?: boolean;
  /** The discount was entered as an amount, so the percent is locked. */
  hasDiscountValue?: boolean;
  /** The percent before the user entered a discount in this row. */
  instead_of?: number;
};

const enteredPrice = (row: PricedRow) => rateOf(row) * toNumber(row.quantity);

/** Sets a discount that was entered as a percent. */
export const discountByPercent = <R extends DiscountedRow>(row: R, discount: Amount): R => ({
  ...row,
  discount,
  discountValue: round((enteredPrice(row) * toNumber(discount)) / 100),
  hasDiscountPercent: toNumber(discount) > 0,
  hasDiscountValue: false,
  instead_of: undefined,
});

/** Sets a discount that was entered as an amount. The percent isn't rounded, so that exactly this amount is taken off. */
export function discountByValue<R extends DiscountedRow>(row: R, discountValue: Amount): R {
  const value = toNumber(discountValue);
  const price = enteredPrice(row);
  // without a price, while the rate or quantity is being edited, the previous percent is kept
  const discount = price ? (value / price) * 100 : value && row.discount;
  return { ...row, discount, discountValue, hasDiscountPercent: false, hasDiscountValue: value > 0 };
}

/** Sets one percent on many rows: from a contract, or for all services or all parts. */
export const discountByOrder = <R extends DiscountedRow>(row: R, discount: number): R => ({
  ...discountByPercent(row, discount),
  hasDiscountPercent: discount > 0,
  hasDiscountValue: discount > 0,
});

/** The total percent of two discounts, where the second applies to the price after the first. */
export const combinePercents = (first: Amount, second: number) => toNumber(first) + second - (toNumber(first) * second) / 100;

/**
 * The reverse of `combinePercents`: the first percent, from the total and the second. Anything below 0.001 is a rounding error and counts
 * as 0.
 */
export function firstPercentOf(whole: Amount, second: number): number {
  const first = second < 100 ? ((toNumber(whole) - second) / (100 - second)) * 100 : 0;
  return first > 0.001 ? round(first, 8) : 0;
}

/**
 * Replaces a row by `typed`, the same row with a discount that the user entered, and remembers the previous percent, so that `withoutTypedDiscount`
 * can restore it.
 */
export const withTypedDiscount = <R extends DiscountedRow>(row: R, typed: R): R => ({
  ...typed,
  instead_of: row.instead_of ?? toNumber(row.discount),
});

export const withoutTypedDiscount = <R extends DiscountedRow>(row: R): R =>
  row.instead_of === undefined ? row : discountByPercent(row, row.instead_of);

/** Recalculates the discount after the rate or quantity has changed. A percent stays the same percent, an amount the same amount. */
export function followDiscount<R extends DiscountedRow>(row: R): R {
  if (row.hasDiscountValue && !row.hasDiscountPercent) return discountByValue(row, row.discountValue);
  return { ...row, discountValue: round((enteredPrice(row) * toNumber(row.discount)) / 100) };
}

/** The percent that equals a fixed amount off a price before tax. More than 100 if the amount exceeds the price. */
export function percentOfAmount(amount: Amount, price: number): number {
  // four decimals are exact to the cent up to 10,000; each further digit of the price needs one more
  const decimals = Math.max(4, String(Math.trunc(price)).length);
  return round((toNumber(amount) / (price || 1)) * 100, decimals);
}

/** Applies a row's share of a fixed amount. The amount is taken off before tax and is shown without tax. */
export const fixedAmountDiscount = <R extends DiscountedRow>(row: R, percent: number, terms: RateTerms): R => ({
  ...discountByOrder(row, percent),
  discountValue: round((unitPriceOf(row, terms) * toNumber(row.quantity) * percent) / 100, 4),
});

/** Why a percent is refused, if it is. `limit` is the user's `max_discount`: undefined means no limit, 0 means no discount at all. */
export function refusedPercent(percent: Amount, limit: number | null | undefined): 'aboveHundred' | 'aboveLimit' | 'negative' | undefined {
  const value = toNumber(percent);
  if (value > 100) return 'aboveHundred';
  if (value > (limit ?? 100)) return 'aboveLimit';
  return value < 0 ? 'negative' : undefined;
}
