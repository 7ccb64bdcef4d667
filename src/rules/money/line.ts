import { round, toNumber, type Amount } from './rounding';
import { taxRateOf, withoutTax, type TaxRates } from './tax';

interface Priced {
  quantity?: Amount;
  /** In percent. */
  discount?: Amount;
  tax_category?: TaxRates | null;
}
/** What is needed to price a cart row. Its rate is the price of one unit as the user entered it, with or without tax. */
export type PricedRow = Priced & {
  /** The order line as it was billed. Such a row keeps its price and tax; only its quantity can change. */
  billed?: PricedLine;
} & ({ service: { price?: Amount } } | { part: { mrp?: Amount } });
/** What is needed to price an order line. `unit_price` never includes tax. */
export type PricedLine = Priced & { unit_price?: Amount };

/** Whether the entered rates include tax. */
export interface RateTerms {
  /** The garage's `is_tax_applicable`: whether it charges tax at all. */
  isGstActive: boolean;
  serviceTaxInclusive: boolean;
  partTaxInclusive: boolean;
}

/** The amounts of one line or of several. Lines aren't rounded, only sums and what is displayed. */
export interface Amounts {
  /** Before discount and tax. */
  price: number;
  /** Before tax. */
  discount: number;
  /** After discount, before tax. */
  cost: number;
  tax: number;
  /** After discount and tax. */
  total: number;
}

function amounts(price: number, taxRate: number, line: Priced): Amounts {
  const discount = (price * toNumber(line.discount)) / 100;
  const cost = price - discount;
  const tax = (cost * taxRate) / 100;
  return { price, discount, cost, tax, total: cost + tax };
}

export const rateOf = (row: PricedRow) => toNumber('part' in row ? row.part.mrp : row.service.price);

/** The row's rate without tax, which is the `unit_price` of its order line. */
export function unitPriceOf(row: PricedRow, { isGstActive, serviceTaxInclusive, partTaxInclusive }: RateTerms): number {
  if (row.billed) return toNumber(row.billed.unit_price);
  const inclusive = 'part' in row ? partTaxInclusive : serviceTaxInclusive;
  return isGstActive && inclusive ? withoutTax(rateOf(row), taxRateOf(row.tax_category)) : rateOf(row);
}

/** The line with another quantity, and its `price` scaled accordingly. */
export const withQuantity = <L extends { quantity?: number; price?: number }>(line: L, quantity: number): L => ({
  ...line,
  quantity,
  price: line.quantity ? round(((line.price ?? 0) / line.quantity) * quantity, 4) : line.price,
});

export const lineAmounts = (line: PricedLine): Amounts =>
  amounts(toNumber(line.unit_price) * toNumber(line.quantity), taxRateOf(line.tax_category), line);

/** The amounts of a cart row. A negative rate can be typed but not stored, so it counts as 0 and doesn't lower the total. */
export function rowAmounts(row: PricedRow, terms: RateTerms): Amounts {
  if (row.billed) return lineAmounts({ ...row.billed, quantity: row.quantity });
  return amounts(Math.max(0, unitPriceOf(row, terms) * toNumber(row.quantity)), terms.isGstActive ? taxRateOf(row.tax_category) : 0, row);
}
