import { round, toNumber, type Amount } from '#rules/money/rounding';
import { taxRateOf, withTax, type TaxRates } from '#rules/money/tax';
import { netPrice, unitCost, type PurchaseLine, type PurchaseTerms } from './pricing';

/** A purchased part with the price at which the garage sells it. */
export interface SoldLine extends PurchaseLine {
  sellingPrice: Amount;
  sellingTax?: TaxRates | null;
  /** The initial selling price and tax of the line. */
  soldBefore?: Pick<SoldLine, 'sellingPrice' | 'sellingTax'>;
  /** In percent of the price without tax. */
  margin?: Amount;
}

const isMissing = (margin: Amount) => margin === undefined || margin === null || margin === '';

/**
 * Calculates the selling price from the margin. Must be called when the margin or the purchase price changes, if the purchase has margins.
 * With a margin of 0 the part is sold at cost. Without a margin the selling price doesn't change. If the user removes the margin, the
 * initial selling price is restored.
 */
export function withMargin<L extends SoldLine>(line: L, margin: Amount, terms: PurchaseTerms): L {
  if (isMissing(margin)) return isMissing(line.margin) ? line : { ...line, margin, sellingPrice: line.soldBefore?.sellingPrice };
  const price = withTax(netPrice(line, terms), toNumber(margin));
  const tax = terms.isTaxed && toNumber(margin) ? taxRateOf(line.sellingTax) : 0;
  return { ...line, margin, sellingPrice: round(withTax(price, tax)) };
}

/** Sets the selling price that the user has typed. Its tax is unknown until the user chooses one, unless it is the initial price. */
export function withSellingPrice<L extends SoldLine>(line: L, sellingPrice: Amount, { isTaxed }: PurchaseTerms): L {
  const isPrevious = toNumber(sellingPrice) === toNumber(line.soldBefore?.sellingPrice);
  const sellingTax = isPrevious ? (line.sellingTax ?? line.soldBefore?.sellingTax) : undefined;
  return { ...line, sellingPrice, sellingTax: isTaxed ? sellingTax : line.sellingTax };
}

export const isSoldBelowCost = (line: SoldLine, terms: PurchaseTerms) => toNumber(line.sellingPrice) < unitCost(line, terms);
