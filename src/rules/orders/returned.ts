import { withQuantity } from '#rules/money/line';
import { round, toNumber } from '#rules/money/rounding';
import type { SplitLine } from '#rules/money/split';
import { taxRateOf } from '#rules/money/tax';

type SoldLine = SplitLine & { part_id?: number; service_id?: number };
type StoredLine = SoldLine & Partial<Record<'quantity' | 'price' | 'discount' | 'own_discount', number>>;

const isSameItem = (one: SoldLine, other: SoldLine) => one.part_id === other.part_id && one.service_id === other.service_id;

const termsOf = ({ unit_price, discount, insurance_percentage, tax_category }: SoldLine) =>
  [unit_price, discount, insurance_percentage, taxRateOf(tax_category)].map(toNumber).join();
/** An item may stand on several lines of an order, at different prices. */
export const isSameSale = (one: SoldLine, other: SoldLine) => isSameItem(one, other) && termsOf(one) === termsOf(other);

const isSameLine = (one: SoldLine, other: SoldLine) => isSameSale(one, other) && toNumber(one.quantity) === toNumber(other.quantity);

/**
 * How much came back of each line that was sold: of two alike, the one with as many pieces comes first. What came back at another price than any line has, because the order was changed since,
 * counts for the item all the same.
 */
export function returnedOf(sold: readonly SoldLine[], returned: readonly SoldLine[]): number[] {
  const counts = sold.map(() => 0);
  const count = (line: SoldLine, quantity: number, fits: typeof isSameItem) =>
    sold.reduce((rest, one, index) => {
      const taken = fits(one, line) ? Math.min(rest, toNumber(one.quantity) - counts[index]!) : 0;
      // quantities may have three decimals, and sums of them a trifle more
      counts[index] = round(counts[index]! + taken, 4);
      return round(rest - taken, 4);
    }, quantity);
  let open = returned.map((line) => ({ line, rest: toNumber(line.quantity) }));
  for (const fits of [isSameLine, isSameSale, isSameItem]) open = open.map(({ line, rest }) => ({ line, rest: count(line, rest, fits) }));
  return counts;
}

/** The lines of which something came back. They stay on the bill as they are, beside their return: else it would count twice. */
export function linesWithReturns<L extends SoldLine>(sold: readonly L[], returned: readonly SoldLine[]): L[] {
  const counts = returnedOf(sold, returned);
  return sold.filter((_, index) => counts[index]);
}

/**
 * A discount on what came back is for as many as were billed. More of them are a line of their own, with its share alone of what is given on
 * the whole order.
 */
export function partedLines<L extends StoredLine>(lines: readonly L[], billed: readonly SoldLine[]): L[] {
  const counts = returnedOf(lines, billed);
  return lines.flatMap((line, index): L[] => {
    const count = counts[index]!;
    const more = round(toNumber(line.quantity) - count, 4);
    if (!count || more <= 0 || !line.discount) return [line];
    const own_discount = line.own_discount === undefined ? undefined : 0;
    return [withQuantity(line, count), { ...withQuantity(line, more), discount: 0, own_discount }];
  });
}

/** The first of these lines that wasn't sold so, or of which there are more than are still out. */
export function firstExcess<L extends SoldLine>(
  lines: readonly L[],
  sold: readonly SoldLine[],
  before: readonly SoldLine[] = [],
): L | undefined {
  const counts = returnedOf(sold, before);
  const sum = (some: readonly SoldLine[]) => some.reduce((total, { quantity }) => total + toNumber(quantity), 0);
  return lines.find((line) => {
    const left = sold.map((one, index) => ({ ...one, quantity: toNumber(one.quantity) - counts[index]! }));
    const [comes, isOut] = [lines, left].map((some) => sum(some.filter((one) => isSameSale(one, line))));
    return toNumber(line.quantity) <= 0 || round(comes! - isOut!, 4) > 0;
  });
}

/** Whether lines come back that weren't sold so, or more of them than are still out. */
export const exceedsSold = (...given: Parameters<typeof firstExcess>): boolean => !!firstExcess(...given);
