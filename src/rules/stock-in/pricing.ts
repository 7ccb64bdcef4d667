import { round, toNumber, type Amount } from '#rules/money/rounding';
import { PRICE_DECIMALS, priceWithTax } from '#rules/money/purchase-price';
import { taxRateOf, type TaxRates, withoutTax } from '#rules/money/tax';

/**
 * How the price of a line was given. `net`: without tax. `gross`: with it, as stored purchases, orders and the catalogue hold it. `untaxed`:
 * while no tax applied to the purchase, or for a part that names none, so that it is all there is to pay, and holds the tax when one applies
 * after all.
 */
export type PriceBasis = 'net' | 'gross' | 'untaxed';

/** What money needs of a purchased part. Prices are those of one unit, in the garage's currency. */
export interface PurchaseLine {
  quantity: Amount;
  price: Amount;
  basis: PriceBasis;
  /** The price as it was typed in the vendor's currency, and the rate it was converted at. */
  foreign?: { price: Amount; rate: number };
  purchaseTax?: TaxRates | null;
}

/** What holds for all lines of a purchase. */
export interface PurchaseTerms {
  isTaxed: boolean;
  /** How much of the vendor's currency makes one of the garage's. Undefined while there is no conversion. */
  conversionRate?: number;
}

const rateOf = (line: PurchaseLine) => taxRateOf(line.purchaseTax);

/** The price without tax. It isn't rounded: with its tax it is exactly the price that came with tax. */
export function netPrice(line: PurchaseLine, { isTaxed }: PurchaseTerms): number {
  const price = toNumber(line.price);
  return line.basis === 'net' || (line.basis === 'untaxed' && !isTaxed) ? price : withoutTax(price, rateOf(line));
}

/** What one unit costs in the end; without tax that is its net price. */
export function unitCost(line: PurchaseLine, terms: PurchaseTerms): number {
  if (!terms.isTaxed) return round(netPrice(line, terms), PRICE_DECIMALS);
  return line.basis === 'net' ? priceWithTax(toNumber(line.price), rateOf(line)) : round(toNumber(line.price), PRICE_DECIMALS);
}

export interface PurchaseAmounts {
  /** With tax. */
  total: number;
  tax: number;
}

export const lineAmounts = (line: PurchaseLine, terms: PurchaseTerms): PurchaseAmounts => ({
  total: unitCost(line, terms) * toNumber(line.quantity),
  tax: terms.isTaxed ? (netPrice(line, terms) * rateOf(line) * toNumber(line.quantity)) / 100 : 0,
});

/** The total is rounded after each line, as the vendors' invoices are read here. */
export const sumOf = (lines: readonly PurchaseAmounts[]): PurchaseAmounts => ({
  total: lines.reduce((sum, { total }) => round(sum + total), 0),
  tax: round(lines.reduce((sum, { tax }) => sum + tax, 0)),
});

/** The price field was typed in: it is the price without tax, or all there is to pay when no tax applies. */
export const withPrice = <L extends PurchaseLine>(line: L, price: Amount, { isTaxed }: PurchaseTerms): L => ({
  ...line,
  price,
  basis: isTaxed ? 'net' : 'untaxed',
  foreign: undefined,
});

/** The price without tax stays, what it costs with tax follows. */
export const withPurchaseTax = <L extends PurchaseLine>(line: L, purchaseTax: L['purchaseTax'], terms: PurchaseTerms): L =>
  taxRateOf(purchaseTax) === taxRateOf(line.purchaseTax)
    ? { ...line, purchaseTax }
    : { ...line, purchaseTax, price: round(netPrice(line, terms), PRICE_DECIMALS), basis: 'net' };

/** The price in the vendor's currency was typed. One below 0, or without a rate, changes nothing. */
export function withForeignPrice<L extends PurchaseLine>(line: L, price: Amount, terms: PurchaseTerms): L {
  const rate = terms.conversionRate;
  if (!rate || toNumber(price) < 0) return line;
  return { ...withPrice(line, toNumber(price) / rate, terms), foreign: { price, rate } };
}

/** As it was typed, as long as that still is the line's price; else worked out from the price in the garage's currency. */
export function foreignPrice(line: PurchaseLine, terms: PurchaseTerms): Amount {
  const { isTaxed, conversionRate = 0 } = terms;
  const isAsTyped = line.foreign?.rate === conversionRate && (line.basis === 'net' || !isTaxed);
  return isAsTyped ? line.foreign!.price : round(netPrice(line, terms) * conversionRate, foreignDecimals(terms));
}
export const foreignDecimals = ({ isTaxed }: PurchaseTerms) => (isTaxed ? 4 : 2);

/** What one unit of the vendor's currency is worth. */
export const inverseRate = (conversionRate: number) => round(1 / conversionRate, 4);
