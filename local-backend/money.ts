import { lineAmounts, type PricedLine } from '#rules/money/line';
import { round, toNumber } from '#rules/money/rounding';
import { sumAmounts } from '#rules/money/totals';
import { Refusal, UntranslatedRefusal } from './engine/errors';

export const sum = (amounts: (number | undefined)[]) => amounts.reduce<number>((total, amount) => total + (amount ?? 0), 0);

/** The totals of all lines of an order or invoice, services and parts together. */
export const totals = (lines: readonly PricedLine[]) => sumAmounts(lines.map(lineAmounts));

/** Refuses amounts that can't be right: negative ones, percentages above 100, and a total that doesn't match the lines. */
export function checkFigures(lines: readonly (PricedLine & { insurance_percentage?: number })[], total?: number): void {
  const isWrong = ({ unit_price, quantity, discount, insurance_percentage }: (typeof lines)[number]) =>
    [unit_price, quantity, discount, insurance_percentage].some((input) => toNumber(input) < 0) ||
    [discount, insurance_percentage].some((percent) => toNumber(percent) > 100);
  if (lines.some(isWrong)) throw new Refusal("Prices and quantities can't be negative, and percentages must be between 0 and 100");
  const { total: toPay, discount } = totals(lines);
  if (total !== undefined && [toPay, toPay + discount].every((sum) => Math.abs(round(total - sum)) > 0.01))
    throw new UntranslatedRefusal("The total doesn't match the services and parts");
}

/** The discount that still has to be deducted from an order's total: some pages send the total before the line discounts, others after them. */
export function discountOf(total: number, lines: readonly PricedLine[]): number {
  const { total: toPay, discount } = totals(lines);
  return Math.abs(round(total - toPay - discount)) <= 0.01 ? discount : 0;
}
