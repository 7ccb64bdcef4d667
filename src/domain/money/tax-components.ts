import { lineAmounts, type PricedLine } from './line';
import { apportion, round } from './rounding';

/** What each named component adds to the tax of these lines, in the order in which the names first appear. */
export function taxComponents(lines: readonly PricedLine[], tax: number): Map<string, number> {
  const sums = new Map<string, number>();
  for (const line of lines)
    for (const { tax_component_name: name, value } of line.tax_category?.tax_component_list ?? [])
      sums.set(name, (sums.get(name) ?? 0) + (lineAmounts(line).cost * value) / 100);
  const shares = apportion(tax, [...sums.values()]);
  return new Map([...sums.keys()].map((name, index) => [name, shares[index]!]));
}

/** "(16.20@18)": what one component adds to a line, after its discount, and its rate. */
export const componentRateInfo = (line: PricedLine, value: number) =>
  `(${round((lineAmounts(line).cost * value) / 100).toFixed(2)}@${value})`;
