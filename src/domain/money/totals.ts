import type { Amounts } from './line';
import { round } from './rounding';

/** Nothing is rounded before the sum, and each figure of the sum once. */
export function sumAmounts(lines: readonly Amounts[]): Amounts {
  const sum = (figure: keyof Amounts) => round(lines.reduce((total, line) => total + line[figure], 0));
  return { price: sum('price'), discount: sum('discount'), cost: sum('cost'), tax: sum('tax'), total: sum('total') };
}

export interface Totals {
  services: Amounts;
  parts: Amounts;
  /** Summed from the lines, not from the two above: their roundings would add up. */
  order: Amounts;
}

export const totalsOf = (services: readonly Amounts[], parts: readonly Amounts[]): Totals => ({
  services: sumAmounts(services),
  parts: sumAmounts(parts),
  order: sumAmounts([...services, ...parts]),
});
