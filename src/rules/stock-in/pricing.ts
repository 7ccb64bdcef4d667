import { round, toNumber, type Amount } from '#rules/money/rounding';
import { PRICE_DECIMALS, priceWithTax } from '#rules/money/purchase-price';
import { taxRateOf, type TaxRates, withoutTax } from '#rules/money/tax';

/**
 * What the price of a line includes. `net`: no tax. `gross`: tax, as in stored purchases, orders and the catalogue. `untaxed`: everything
 * that has to be paid, because the purchase had no tax when the price was entered, or the part has none. If the purchase gets a tax later,
 * the price includes it.
 */
export type PriceBasis = 'net' | 'gross' | 'untaxed';

/** What is needed to calculate the price of a purchased part. Prices are for one unit, in the garage's currency. */
export interface PurchaseLine {
  quantity: Amount;
  price: Amount;
  basis: PriceBasis;
  /** The price that the user has typed in the vendor's currency, and the exchange rate at that time. */
  foreign?: { price: Amount; rate: number };
  purchaseTax?: TaxRates | null;
}

/** What applies to all lines of a purchase. */
export interface PurchaseTerms {
  isTaxed: boolean;
  /** How many units of the vendor's currency are one unit of the garage's. Undefined if prices aren't converted. */
  conversionRate?: number;
}

const rateOf = (line: PurchaseLine) => taxRateOf(line.purchaseTax);

/** The price without tax. It isn't rounded, so that adding the tax again results in exactly the original price. */
export function netPrice(line: PurchaseLine, { isTaxed }: PurchaseTerms): number {
  const price = toNumber(line.price);
  return line.basis === 'net' || (line.basis === 'untaxed' && !isTaxed) ? price : withoutTax(price, rateOf(line));
}

/** The price of one unit including tax, if the purchase has tax. */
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

/** Adds up lines. The total is rounded after each line, as on vendors' invoices. */
export const sumOf = (lines: readonly PurchaseAmounts[]): PurchaseAmounts => ({
  total: lines.reduce((sum, { total }) => round(sum + total), 0),
  tax: round(lines.reduce((sum, { tax }) => sum + tax, 0)),
});

/** Sets the price that the user has typed: without tax, or everything that has to be paid if the purchase has no tax. */
export const withPrice = <L extends PurchaseLine>(line: L, price: Amount, { isTaxed }: PurchaseTerms): L => ({
  ...line,
  price,
  basis: isTaxed ? 'net' : 'untaxed',
  foreign: undefined,
});

/** Changes the tax. The price without tax stays the same. */
export const withPurchaseTax = <L extends PurchaseLine>(line: L, purchaseTax: L['purchaseTax'], terms: PurchaseTerms): L =>
  taxRateOf(purchaseTax) === taxRateOf(line.purchaseTax)
    ? { ...line, purchaseTax }
    : { ...line, purchaseTax, price: round(netPrice(line, terms), PRICE_DECIMALS), basis: 'net' };

/**
 * Sets the price from the one that the user has typed in the vendor's currency. Ignores negative prices, and does nothing without an
 * exchange rate.
 */
export function withForeignPrice<L extends PurchaseLine>(line: L, price: Amount, terms: PurchaseTerms): L {
  const rate = terms.conversionRate;
  if (!rate || toNumber(price) < 0) return line;
  return { ...withPrice(line, toNumber(price) / rate, terms), foreign: { price, rate } };
}

/**
 * The price in the vendor's currency: as the user has typed it, or calculated if the price, the exchange rate or the tax has changed since.
 */
export function foreignPrice(line: PurchaseLine, terms: PurchaseTerms): Amount {
  const { isTaxed, conversionRate = 0 } = terms;
  const isAsTyped = line.foreign?.rate === conversionRate && (line.basis === 'net' || !isTaxed);
  return isAsTyped ? line.foreign!.price : round(netPrice(line, terms) * conversionRate, foreignDecimals(terms));
}
export const foreignDecimals = ({ isTaxed }: PurchaseTerms) => (isTaxed ? 4 : 2);

/** The value of one unit of the vendor's currency. */
export const inverseRate = (conversionRate: number) => round(1 / conversionRate, 4);
