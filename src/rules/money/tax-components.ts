import { lineAmounts, type PricedLine } from './line';
import { addingUp, round } from './rounding';

export interface NamedTaxes {
  /** In the order in which the names first appear. */
  taxes: { name: string; amount: number }[];
  /** The cent that can't be shared out between taxes that are equal. */
  rounding: number;
}

/** What each named component adds to the tax of these lines. */
export function taxComponents(lines: readonly PricedLine[], tax: number): NamedTaxes {
  const sums = new Map<string, number>();
  for (const line of lines)
    for (const { tax_component_name: name, value } of line.tax_category?.tax_component_list ?? [])
      sums.set(name, (sums.get(name) ?? 0) + (lineAmounts(line).cost * value) / 100);
  const shares = [...sums.values()];
  const largest = Math.max(...shares);
  const amounts = shares.filter((share) => share === largest).length > 1 ? inRatio(tax, shares) : addingUp(tax, inRatio(tax, shares));
  const taxes = [...sums.keys()].map((name, index) => ({ name, amount: amounts[index]! }));
  return { taxes, rounding: taxes.length ? round(tax - amounts.reduce((sum, amount) => sum + amount, 0)) : 0 };
}
function inRatio(tax: number, shares: readonly number[]): number[] {
  const whole = shares.reduce((sum, share) => sum + share, 0);
  return shares.map((share) => round(whole && (tax * share) / whole));
}

/** "(16.20@18)": what one component adds to a line, after its discount, and its rate. */
export const componentRateInfo = (line: PricedLine, value: number) =>
  `(${round((lineAmounts(line).cost * value) / 100).toFixed(2)}@${value})`;
