import { onTopOf } from '#rules/money/discount';
import { lineAmounts, type PricedLine } from '#rules/money/line';
import { round } from '#rules/money/rounding';
import { codePercent, type CodeDiscount } from './spread';

type Line = PricedLine & { discount?: number; own_discount?: number };

/** The line without its share of what was given on the whole order. */
export const asGiven = <L extends Line>(line: L): L =>
  line.own_discount === undefined ? line : { ...line, discount: line.own_discount, own_discount: undefined };

/**
 * Gives each line its share of what was given on the whole order, after some of them were changed or removed: an amount stays that amount,
 * as long as it isn't more than they cost. Whoever changes lines without asking anew what is given on the order calls this before reckoning
 * its sums.
 */
export function spreadAnew(lines: readonly Line[], given: CodeDiscount): <L extends Line>(line: L) => L {
  const taking = lines.filter(({ own_discount }) => own_discount !== undefined);
  const percent = codePercent(
    given,
    taking.reduce((sum, line) => sum + lineAmounts(asGiven(line)).cost, 0),
  );
  return (line) => (line.own_discount === undefined ? line : { ...line, discount: onTopOf(line.own_discount, percent) });
}

/** What was given on the whole order takes so much off its lines, before tax. */
export const takenByWhole = (lines: readonly Line[]): number =>
  round(lines.reduce((sum, line) => sum + lineAmounts(line).discount - lineAmounts(asGiven(line)).discount, 0));
