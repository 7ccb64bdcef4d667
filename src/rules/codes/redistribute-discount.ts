import { combinePercents } from '#rules/money/discount';
import { lineAmounts, type PricedLine } from '#rules/money/line';
import { round, toNumber } from '#rules/money/rounding';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import { codePercent, type CodeDiscount } from './spread';

type Line = PricedLine & { discount?: number; own_discount?: number };

/** The line with only its own discount, without its share of the discount on the whole order. */
export const withOwnDiscount = <L extends Line>(line: L): L =>
  line.own_discount === undefined ? line : { ...line, discount: line.own_discount, own_discount: undefined };

/**
 * Distributes the discount on the whole order over its lines again, after some were changed or removed. A fixed amount stays the same
 * unless the lines cost less. Must be called before totals are calculated, unless the code is applied again anyway. `billed` lines keep
 * their share, and the others get the rest.
 */
export function redistributeDiscount(
  lines: readonly Line[],
  input: CodeDiscount,
  billed: readonly Line[] = [],
): <L extends Line>(line: L) => L {
  const takes = (line: Line) => line.own_discount !== undefined && !billed.includes(line);
  const price = lines.filter(takes).reduce((sum, line) => sum + lineAmounts(withOwnDiscount(line)).cost, 0);
  const percent = codePercent(input, price, shareOf(billed));
  return (line) => (takes(line) ? { ...line, discount: combinePercents(line.own_discount, percent) } : line);
}

const shareOf = (lines: readonly Line[]): number =>
  lines.reduce((sum, line) => sum + lineAmounts(line).discount - lineAmounts(withOwnDiscount(line)).discount, 0);

/** How much the discount on the whole order takes off these lines, before tax. */
export const orderDiscountOf = (lines: readonly Line[]): number => round(shareOf(lines));

/** The same for the rows that were already billed and stay as they are. */
export const billedShare = (rows: readonly (ServiceLineItem | PartLineItem)[]): number =>
  shareOf(rows.flatMap(({ billed, quantity }) => (billed ? { ...billed, quantity: toNumber(quantity) } : [])));
