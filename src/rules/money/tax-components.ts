import { text } from '#core/words/text';
import { lineAmounts, type PricedLine } from './line';
import { round } from './rounding';
import { taxRateOf } from './tax';

export interface NamedTaxes {
  /** In the order in which they first appear. Two rates with the same name are two taxes, because they are booked separately. */
  taxes: { name: string; amount: number; /** In percent. */ rate: number }[];
  /** The total tax minus the sum of `taxes`. They may differ by some cents, because each amount is rounded separately. */
  rounding: number;
}

/**
 * Splits the tax of these lines into its components, such as CGST and SGST. Each is calculated from its own percent and rounded to
 * the cent.
 */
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
/** A tax category without components counts as a single one. */
function componentsOf({ tax_category }: PricedLine) {
  const components = tax_category?.tax_component_list ?? [];
  const value = taxRateOf(tax_category);
  return components.length || !value ? components : [{ tax_component_name: text('Tax'), value }];
}

/** "(16.20@18)": what one component adds to a line, after its discount, and its rate. */
export const componentRateInfo = (line: PricedLine, value: number) =>
  `(${round((lineAmounts(line).cost * value) / 100).toFixed(2)}@${value})`;
