import { rateOf, unitPriceOf, type PricedRow, type RateTerms } from './line';
import { round, toNumber, type Amount } from './rounding';

/** A cart row's discount. The percent counts; the amount beside it is what the percent takes off the rate as entered. */
export type DiscountedRow = PricedRow & {
  discountValue?: Amount;
  /** Given as a percent: the amount is locked. With both marks the discount comes from the order and neither can be typed. */
  hasDiscountPercent?: boolean;
  /** Given as an amount: the percent is locked. */
  hasDiscountValue?: boolean;
  /** The percent that the row was given before somebody typed the present discount. */
  instead_of?: number;
};

const entered = (row: PricedRow) => rateOf(row) * toNumber(row.quantity);

/** The percent was typed in the row. */
export const discountByPercent = <R extends DiscountedRow>(row: R, discount: Amount): R => ({
  ...row,
  discount,
  discountValue: round((entered(row) * toNumber(discount)) / 100),
  hasDiscountPercent: toNumber(discount) > 0,
  hasDiscountValue: false,
  instead_of: undefined,
});

/** The amount was typed in the row. Its percent isn't rounded, so that exactly this amount comes off. */
export function discountByValue<R extends DiscountedRow>(row: R, discountValue: Amount): R {
  const value = toNumber(discountValue);
  const price = entered(row);
  // while the rate or the quantity is typed anew there is no price to take a percent of: the former one waits
  const discount = price ? (value / price) * 100 : value && row.discount;
  return { ...row, discount, discountValue, hasDiscountPercent: false, hasDiscountValue: value > 0 };
}

/** One percent for many rows: by contract, for all services, for all parts. */
export const discountByOrder = <R extends DiscountedRow>(row: R, discount: number): R => ({
  ...discountByPercent(row, discount),
  hasDiscountPercent: discount > 0,
  hasDiscountValue: discount > 0,
});

/** The percent of two discounts, of which the second comes off what the first one left. */
export const onTopOf = (first: Amount, second: number) => toNumber(first) + second - (toNumber(first) * second) / 100;

/** The first of two such discounts, when both together and the second are known. A mere trace of one comes from rounding. */
export function offWhichCame(whole: Amount, second: number): number {
  const first = second < 100 ? ((toNumber(whole) - second) / (100 - second)) * 100 : 0;
  return first > 0.001 ? round(first, 8) : 0;
}

/** `typed` is the row with a discount that somebody typed: what it had from a package or an agreement isn't forgotten. */
export const typedOver = <R extends DiscountedRow>(row: R, typed: R): R => ({
  ...typed,
  instead_of: row.instead_of ?? toNumber(row.discount),
});

export const withoutTyped = <R extends DiscountedRow>(row: R): R =>
  row.instead_of === undefined ? row : discountByPercent(row, row.instead_of);

/** After a new rate or quantity: the discount stays as it was given, as a percent or an amount, and the other of the two follows. */
export function followDiscount<R extends DiscountedRow>(row: R): R {
  if (row.hasDiscountValue && !row.hasDiscountPercent) return discountByValue(row, row.discountValue);
  return { ...row, discountValue: round((entered(row) * toNumber(row.discount)) / 100) };
}

/** The one percent that takes a fixed amount off a price before tax. Above 100, the amount is more than there is to pay. */
export function percentOfAmount(amount: Amount, price: number): number {
  // four decimals hit the cent up to 10,000; each further digit of the price needs one more
  const decimals = Math.max(4, String(Math.trunc(price)).length);
  return round((toNumber(amount) / (price || 1)) * 100, decimals);
}

/** A row's share of a fixed amount, which comes off before tax and is shown so. */
export const fixedAmountDiscount = <R extends DiscountedRow>(row: R, percent: number, terms: RateTerms): R => ({
  ...discountByOrder(row, percent),
  discountValue: round((unitPriceOf(row, terms) * toNumber(row.quantity) * percent) / 100, 4),
});

/** Why a percent can't be given. The limit is the user's `max_discount`: missing means none, 0 that no discount may be given. */
export function refusedPercent(percent: Amount, limit: number | null | undefined): 'aboveHundred' | 'aboveLimit' | 'negative' | undefined {
  const value = toNumber(percent);
  if (value > 100) return 'aboveHundred';
  if (value > (limit ?? 100)) return 'aboveLimit';
  return value < 0 ? 'negative' : undefined;
}
