import { text } from '#core/words/text';
import type { Amounts } from './line';
import { addingUp, type Amount, round, toNumber } from './rounding';

/** In whole cents, of which cost and tax are the total. */
export type Sums = Pick<Amounts, 'cost' | 'tax' | 'total'>;

const sumOf = (lines: readonly Amounts[], figure: keyof Amounts) => lines.reduce((sum, line) => sum + line[figure], 0);

/** Nothing is rounded before the sum. Cost and total are rounded once; the tax is what lies between them. */
export function sumAmounts(lines: readonly Amounts[]): Amounts {
  const [price, discount, cost, total] = (['price', 'discount', 'cost', 'total'] as const).map((figure) => round(sumOf(lines, figure)));
  return { price: price!, discount: discount!, cost: cost!, tax: round(total! - cost!), total: total! };
}

export interface SumsByKind {
  services: Sums;
  parts: Sums;
}
/** What services and parts come to, of an order that comes to this. */
export function sumsByKind(order: Sums, services: readonly Amounts[], parts: readonly Amounts[]): SumsByKind {
  const shares = (figure: 'cost' | 'tax') => addingUp(order[figure], [sumOf(services, figure), sumOf(parts, figure)]);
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

/** What a discount is called with so much tax after it. */
export const discountName = (tax: Amount) => (toNumber(tax) ? text('Discount (before tax)') : text('Discount'));

/** What discounts take off, above the sum that they leave. Tax comes after them. */
export const discountRows = ({ price, cost, discount, tax }: Amounts) =>
  discount
    ? [
        { name: text('Before discount'), amount: price },
        { name: discountName(tax), amount: round(cost - price) },
      ]
    : [];
