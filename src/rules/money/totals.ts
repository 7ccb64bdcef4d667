import { text } from '#core/words/text';
import type { Amounts } from './line';
import { roundToSum, type Amount, round, toNumber } from './rounding';

/** Rounded to the cent. Cost and tax add up to the total. */
export type Sums = Pick<Amounts, 'cost' | 'tax' | 'total'>;

const sumOf = (lines: readonly Amounts[], figure: keyof Amounts) => lines.reduce((sum, line) => sum + line[figure], 0);

/** Adds up lines. Rounds only the sums, and calculates the tax as total minus cost, so that they always add up. */
export function sumAmounts(lines: readonly Amounts[]): Amounts {
  const [price, discount, cost, total] = (['price', 'discount', 'cost', 'total'] as const).map((figure) => round(sumOf(lines, figure)));
  return { price: price!, discount: discount!, cost: cost!, tax: round(total! - cost!), total: total! };
}

export interface SumsByKind {
  services: Sums;
  parts: Sums;
}
/** Splits the order's sums into services and parts, so that both add up to the order's. */
export function sumsByKind(order: Sums, services: readonly Amounts[], parts: readonly Amounts[]): SumsByKind {
  const shares = (figure: 'cost' | 'tax') => roundToSum(order[figure], [sumOf(services, figure), sumOf(parts, figure)]);
  const [costs, taxes] = [shares('cost'), shares('tax')];
  const sums = (kind: 0 | 1): Sums => ({ cost: costs[kind]!, tax: taxes[kind]!, total: round(costs[kind]! + taxes[kind]!) });
  return { services: sums(0), parts: sums(1) };
}

export interface Totals extends SumsByKind {
  order: Amounts;
}
export function totalsOf(services: readonly Amounts[], parts: readonly Amounts[]): Totals {
  const order = sumAmounts([...services, ...parts]);
  return { ...sumsByKind(order, services, parts), order };
}

/** The label of a discount, depending on the tax that is calculated after it. */
export const discountName = (tax: Amount) => (toNumber(tax) ? text('Discount (before tax)') : text('Discount'));

/** The rows for the price before the discount and for the discount. The sum after it and the tax are shown below them. */
export const discountRows = ({ price, cost, discount, tax }: Amounts) =>
  discount
    ? [
        { name: text('Before discount'), amount: price },
        { name: discountName(tax), amount: round(cost - price) },
      ]
    : [];
