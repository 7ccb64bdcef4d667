import { text } from '#core/words/text';
import { lineAmounts, type PricedLine } from './line';
import { round } from './rounding';
import { taxRateOf } from './tax';

export interface NamedTaxes {
  /** In the order in which they first appear. Two rates of the same name are two taxes, since they are booked apart. */
  taxes: { name: string; amount: number; /** In percent. */ rate: number }[];
  /** The cents by which the whole tax differs from them: it is rounded once, and so is each of them. */
  rounding: number;
}

/** What each named component adds to the tax of these lines: its own percent to the cent, as the tax office reckons it. */
export function taxComponents(lines: readonly PricedLine[], tax: number): NamedTaxes {
  const sums = new Map<string, { name: string; rate: number; sum: number }>();
  for (const line of lines)
    for (const { tax_component_name: name, value: rate } of componentsOf(line)) {
      const key = `${rate} ${name}`;
      const before = sums.get(key)?.sum ?? 0;
      sums.set(key, { name, rate, sum: before + (lineAmounts(line).cost * rate) / 100 });
    }
  const taxes = Array.from(sums.values(), ({ name, rate, sum }) => ({ name, amount: round(sum), rate }));
  return { taxes, rounding: round(tax - taxes.reduce((sum, { amount }) => sum + amount, 0)) };
}
/** A category that isn't divided is one tax. */
function componentsOf({ tax_category }: PricedLine) {
  const components = tax_category?.tax_component_list ?? [];
  const value = taxRateOf(tax_category);
  return components.length || !value ? components : [{ tax_component_name: text('Tax'), value }];
}

/** "(16.20@18)": what one component adds to a line, after its discount, and its rate. */
export const componentRateInfo = (line: PricedLine, value: number) =>
  `(${round((lineAmounts(line).cost * value) / 100).toFixed(2)}@${value})`;
