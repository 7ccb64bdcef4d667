import { roundToSum } from '#rules/money/rounding';
import { sum } from '../money';

/** A cost without tax, and the tax on it. */
export interface Taxed {
  /** In percent. */
  rate?: number;
  cost: number;
  tax: number;
}

export const negate = ({ rate, cost, tax }: Taxed): Taxed => ({ rate, cost: -cost, tax: -tax });

/**
 * The cost and tax of a bill at each tax rate, the largest cost first. They add up to the sums of the bill, which were rounded as a whole.
 * If its lines come to something else, the rates are unknown, and the bill is returned as a whole without a rate.
 */
export function byTaxRate(lines: readonly Taxed[], whole: Taxed): Taxed[] {
  // an insurer may pay for everything but a deductible, which isn't taxed
  if (!whole.cost && !whole.tax) return [{ ...whole, rate: 0 }];
  const rates = [...new Set(lines.filter(({ cost }) => cost).map(({ rate }) => rate))];
  const exact = (figure: 'cost' | 'tax') =>
    rates.map((rate) => sum(lines.filter((line) => line.rate === rate).map((line) => line[figure])));
  const [costs, taxes] = [exact('cost'), exact('tax')];
  const isOff = Math.abs(sum(costs) - whole.cost) >= 1 || Math.abs(sum(taxes) - whole.tax) >= 1;
  if (!rates.length || isOff) return [whole];
  const [shownCosts, shownTaxes] = [roundToSum(whole.cost, costs), roundToSum(whole.tax, taxes)];
  return rates.map((rate, index) => ({ rate, cost: shownCosts[index]!, tax: shownTaxes[index]! })).sort((a, b) => b.cost - a.cost);
}
