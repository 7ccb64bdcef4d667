import { lineAmounts, type PricedLine } from '#rules/money/line';
import { round } from '#rules/money/rounding';
import { sumAmounts } from '#rules/money/totals';

export const sum = (amounts: (number | undefined)[]) => amounts.reduce<number>((total, amount) => total + (amount ?? 0), 0);

/** The lines of an order or invoice, services and parts together. */
export const totals = (lines: readonly PricedLine[]) => sumAmounts(lines.map(lineAmounts));

/**
 * What an order's total still has to lose: some pages send the total before the line discounts,
 * others after them.
 */
export function discountOf(total: number, lines: readonly PricedLine[]): number {
  const { total: toPay, discount } = totals(lines);
  return Math.abs(round(total - toPay - discount)) <= 0.01 ? discount : 0;
}
