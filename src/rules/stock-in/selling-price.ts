import { round, toNumber, type Amount } from '#rules/money/rounding';
import { taxRateOf, withTax, type TaxRates } from '#rules/money/tax';
import { netPrice, unitCost, type PurchaseLine, type PurchaseTerms } from './pricing';

/** What the garage sells a purchased part for. */
export interface SoldLine extends PurchaseLine {
  sellingPrice: Amount;
  sellingTax?: TaxRates | null;
  /** Selling price and tax that the line began with. */
  soldBefore?: Pick<SoldLine, 'sellingPrice' | 'sellingTax'>;
  /** Percent of the price without tax. */
  margin?: Amount;
}

const isMissing = (margin: Amount) => margin === undefined || margin === null || margin === '';

/**
 * To be called when the margin or the purchase price changes, as long as the purchase has margins. A margin of 0 sells at cost; without one
 * the selling price stays, and one that is taken away leaves the former price.
 */
export function withMargin<L extends SoldLine>(line: L, margin: Amount, terms: PurchaseTerms): L {
  if (isMissing(margin)) return isMissing(line.margin) ? line : { ...line, margin, sellingPrice: line.soldBefore?.sellingPrice };
  const price = withTax(netPrice(line, terms), toNumber(margin));
  const tax = terms.isTaxed && toNumber(margin) ? taxRateOf(line.sellingTax) : 0;
  return { ...line, margin, sellingPrice: round(withTax(price, tax)) };
}

/** A selling price of one's own holds no known tax, until one is chosen. The former price has its former tax. */
export function withSellingPrice<L extends SoldLine>(line: L, sellingPrice: Amount, { isTaxed }: PurchaseTerms): L {
  const isPrevious = toNumber(sellingPrice) === toNumber(line.soldBefore?.sellingPrice);
  const sellingTax = isPrevious ? (line.sellingTax ?? line.soldBefore?.sellingTax) : undefined;
  return { ...line, sellingPrice, sellingTax: isTaxed ? sellingTax : line.sellingTax };
}

export const isSoldBelowCost = (line: SoldLine, terms: PurchaseTerms) => toNumber(line.sellingPrice) < unitCost(line, terms);
