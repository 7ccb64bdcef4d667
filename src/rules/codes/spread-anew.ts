import { onTopOf } from '#rules/money/discount';
import { lineAmounts, type PricedLine } from '#rules/money/line';
import { round, toNumber } from '#rules/money/rounding';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import { codePercent, type CodeDiscount } from './spread';

type Line = PricedLine & { discount?: number; own_discount?: number };

/** The line without its share of what was given on the whole order. */
export const asGiven = <L extends Line>(line: L): L =>
  line.own_discount === undefined ? line : { ...line, discount: line.own_discount, own_discount: undefined };

/**
 * Gives each line its share of what was given on the whole order, after some of them were changed or removed: an amount stays that amount,
 * as long as it isn't more than they cost. Whoever changes lines without asking anew what is given on the order calls this before reckoning
 * its sums. `billed` lines keep the share that they have: the others take the rest.
 */
export function spreadAnew(lines: readonly Line[], input: CodeDiscount, billed: readonly Line[] = []): <L extends Line>(line: L) => L {
  const takes = (line: Line) => line.own_discount !== undefined && !billed.includes(line);
  const price = lines.filter(takes).reduce((sum, line) => sum + lineAmounts(asGiven(line)).cost, 0);
  const percent = codePercent(input, price, shareOf(billed));
  return (line) => (takes(line) ? { ...line, discount: onTopOf(line.own_discount, percent) } : line);
}

const shareOf = (lines: readonly Line[]): number =>
  lines.reduce((sum, line) => sum + lineAmounts(line).discount - lineAmounts(asGiven(line)).discount, 0);

/** What was given on the whole order takes so much off its lines, before tax. */
export const takenByWhole = (lines: readonly Line[]): number => round(shareOf(lines));

/** What rows that stay as they were billed have of it. */
export const billedShare = (rows: readonly (ServiceLineItem | PartLineItem)[]): number =>
  shareOf(rows.flatMap(({ billed, quantity }) => (billed ? { ...billed, quantity: toNumber(quantity) } : [])));
