import { withQuantity } from '#rules/money/line';
import { round, toNumber } from '#rules/money/rounding';
import type { SplitLine } from '#rules/money/split';
import { taxRateOf } from '#rules/money/tax';

type SoldLine = SplitLine & { part_id?: number; service_id?: number };
type StoredLine = SoldLine & Partial<Record<'quantity' | 'price' | 'discount' | 'own_discount', number>>;

const isSameItem = (soldLine: SoldLine, other: SoldLine) => soldLine.part_id === other.part_id && soldLine.service_id === other.service_id;

const termsOf = ({ unit_price, discount, insurance_percentage, tax_category }: SoldLine) =>
  [unit_price, discount, insurance_percentage, taxRateOf(tax_category)].map(toNumber).join();
/** An order may have several lines with the same item at different prices. */
export const isSameSale = (soldLine: SoldLine, other: SoldLine) => isSameItem(soldLine, other) && termsOf(soldLine) === termsOf(other);

const isSameLine = (soldLine: SoldLine, other: SoldLine) =>
  isSameSale(soldLine, other) && toNumber(soldLine.quantity) === toNumber(other.quantity);

/**
 * The returned quantity of each sold line. A return is matched to the line with the same price and quantity first, then to one with the
 * same price, then to any line with the same item, since the price may have been changed after the sale.
 */
export function returnedQuantities(sold: readonly SoldLine[], returned: readonly SoldLine[]): number[] {
  const counts = sold.map(() => 0);
  const count = (line: SoldLine, quantity: number, matches: typeof isSameItem) =>
    sold.reduce((rest, soldLine, index) => {
      const matched = matches(soldLine, line) ? Math.min(rest, toNumber(soldLine.quantity) - counts[index]!) : 0;
      // quantities have up to three decimals, and their sums may have floating-point errors
      counts[index] = round(counts[index]! + matched, 4);
      return round(rest - matched, 4);
    }, quantity);
  let unmatched = returned.map((line) => ({ line, rest: toNumber(line.quantity) }));
  for (const matches of [isSameLine, isSameSale, isSameItem])
    unmatched = unmatched.map(({ line, rest }) => ({ line, rest: count(line, rest, matches) }));
  return counts;
}

/** The lines with returned items. They stay on the bill unchanged, next to the return. Otherwise the return would count twice. */
export function linesWithReturns<L extends SoldLine>(sold: readonly L[], returned: readonly SoldLine[]): L[] {
  const counts = returnedQuantities(sold, returned);
  return sold.filter((_, index) => counts[index]);
}

/**
 * Splits lines with returned items if their quantity was increased: the billed quantity keeps its discount. The rest becomes a new line,
 * with only its share of the order's discount.
 */
export function splitReturnedLines<L extends StoredLine>(lines: readonly L[], billed: readonly SoldLine[]): L[] {
  const counts = returnedQuantities(lines, billed);
  return lines.flatMap((line, index): L[] => {
    const count = counts[index]!;
    const more = round(toNumber(line.quantity) - count, 4);
    if (!count || more <= 0 || !line.discount) return [line];
    const own_discount = line.own_discount === undefined ? undefined : 0;
    return [withQuantity(line, count), { ...withQuantity(line, more), discount: 0, own_discount }];
  });
}

/** The first line that can't be returned: it wasn't sold at this price, or its quantity exceeds what is left to return. */
export function findUnsold<L extends SoldLine>(
  lines: readonly L[],
  sold: readonly SoldLine[],
  before: readonly SoldLine[] = [],
): L | undefined {
  const counts = returnedQuantities(sold, before);
  const quantityOf = (lines: readonly SoldLine[]) => lines.reduce((total, { quantity }) => total + toNumber(quantity), 0);
  return lines.find((line) => {
    const returnable = sold.map((soldLine, index) => ({ ...soldLine, quantity: toNumber(soldLine.quantity) - counts[index]! }));
    const [requested, allowed] = [lines, returnable].map((all) => quantityOf(all.filter((item) => isSameSale(item, line))));
    return toNumber(line.quantity) <= 0 || round(requested! - allowed!, 4) > 0;
  });
}

/** Whether one of the lines can't be returned. */
export const exceedsSold = (...input: Parameters<typeof findUnsold>): boolean => !!findUnsold(...input);
