import { round, toNumber, type Amount } from './rounding';
import { taxRateOf, withoutTax, type TaxRates } from './tax';

interface Priced {
  quantity?: Amount;
  /** Percent. */
  discount?: Amount;
  tax_category?: TaxRates | null;
}
/** What a cart row must have to be priced: the rate is the price of one unit as it was entered. */
export type PricedRow = Priced & {
  /** The line as which the row was billed, whose terms it keeps: only its quantity changes. */
  billed?: PricedLine;
} & ({ service: { price?: Amount } } | { part: { mrp?: Amount } });
/** What an order line must have: its unit price never holds tax. */
export type PricedLine = Priced & { unit_price?: Amount };

/** How the entered rates are meant. */
export interface RateTerms {
  /** The garage's `is_tax_applicable`. */
  isGstActive: boolean;
  serviceTaxInclusive: boolean;
  partTaxInclusive: boolean;
}

/** What a line or a sum of lines comes to. Lines aren't rounded: only sums and what is shown are. */
export interface Amounts {
  /** Before discount and tax. */
  price: number;
  /** Before tax. */
  discount: number;
  /** After the discount, before tax. */
  cost: number;
  tax: number;
  /** What is to be paid. */
  total: number;
}

function amounts(price: number, taxRate: number, line: Priced): Amounts {
  const discount = (price * toNumber(line.discount)) / 100;
  const cost = price - discount;
  const tax = (cost * taxRate) / 100;
  return { price, discount, cost, tax, total: cost + tax };
}

export const rateOf = (row: PricedRow) => toNumber('part' in row ? row.part.mrp : row.service.price);

/** The row's rate without tax: the unit price of its order line. */
export function unitPriceOf(row: PricedRow, { isGstActive, serviceTaxInclusive, partTaxInclusive }: RateTerms): number {
  if (row.billed) return toNumber(row.billed.unit_price);
  const inclusive = 'part' in row ? partTaxInclusive : serviceTaxInclusive;
  return isGstActive && inclusive ? withoutTax(rateOf(row), taxRateOf(row.tax_category)) : rateOf(row);
}

/** A line with another quantity; its price holds that of one unit as many times. */
export const withQuantity = <L extends { quantity?: number; price?: number }>(line: L, quantity: number): L => ({
  ...line,
  quantity,
  price: line.quantity ? round(((line.price ?? 0) / line.quantity) * quantity, 4) : line.price,
});

export const lineAmounts = (line: PricedLine): Amounts =>
  amounts(toNumber(line.unit_price) * toNumber(line.quantity), taxRateOf(line.tax_category), line);

/** A rate below 0, which can be typed but not stored, takes nothing off what others cost. */
export function rowAmounts(row: PricedRow, terms: RateTerms): Amounts {
  if (row.billed) return lineAmounts({ ...row.billed, quantity: row.quantity });
  return amounts(Math.max(0, unitPriceOf(row, terms) * toNumber(row.quantity)), terms.isGstActive ? taxRateOf(row.tax_category) : 0, row);
}
