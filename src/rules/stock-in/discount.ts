import { text } from '#core/words/text';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { withPrice, type PurchaseLine, type PurchaseTerms } from './pricing';

/** A line with a vendor's discount. Only the price after the discount is stored. */
export interface DiscountedPurchase extends PurchaseLine {
  /** The price of one unit. If undefined, the line has no discount. */
  priceBefore?: Amount;
  /** A percentage, or an amount for each unit. */
  discount?: Amount;
}
export type DiscountKind = 'PERCENTAGE' | 'AMOUNT';

/**
 * Calculates the price after the discount. Must be called when the price before discount or the discount changes. `kind` is undefined if
 * the purchase has no discounts. An invalid discount becomes 0, and `objection` explains why. The first digits of the typed discount may
 * already have reduced the price, so it is reset, too.
 */
export function applyDiscount<L extends DiscountedPurchase>(
  line: L,
  kind: DiscountKind | undefined,
  terms: PurchaseTerms,
): { line: L; objection?: string } {
  const [before, discount] = [toNumber(line.priceBefore), toNumber(line.discount)];
  if (before < 0) return { line: { ...line, priceBefore: 0 }, objection: text('Purchase price without discount cannot be negative') };
  if (line.priceBefore === undefined) return { line };

  const off = !kind ? 0 : kind === 'AMOUNT' ? discount : (before * discount) / 100;
  const refused = (objection: string) => ({ line: withPrice({ ...line, discount: 0 }, before, terms), objection });
  if (discount < 0) return refused(text('Stock-in discount cannot be negative'));
  if (off > before) return refused(text('Discount amount cannot be greater than purchase price'));
  return { line: withPrice(line, before - off, terms) };
}

/** Sets the price before discount from a price in the vendor's currency. */
export const withForeignPriceBefore = <L extends DiscountedPurchase>(line: L, price: Amount, { conversionRate }: PurchaseTerms): L =>
  conversionRate && toNumber(price) >= 0 ? { ...line, priceBefore: round(toNumber(price) / conversionRate, 4) } : line;
