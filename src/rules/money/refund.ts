import { isSplit, type SplitDue } from './due';
import { type Amounts, lineAmounts } from './line';
import { round, toNumber } from './rounding';
import { splitAmounts, type SplitLine } from './split';
import { sumAmounts } from './totals';

export interface Refund {
  /** The amounts of each line, rounded to the cent so that they add up to the total. */
  lines: Pick<Amounts, 'cost' | 'tax' | 'total'>[];
  /** The refund. Never more than was paid. */
  customer: number;
  insurer: number;
  total: number;
}

/** The total refund of both sides for all lines returned so far. What the insurer hasn't paid, the customer has. */
function paidBack(returned: readonly SplitLine[], order: SplitDue) {
  const share = isSplit(order) ? splitAmounts(returned).INSURANCE.total : 0;
  const insurer = Math.min(share, toNumber(order.paid_amount_insurance));
  const paid = toNumber(order.paid_amount_customer ?? order.paid_amount);
  return { insurer, customer: Math.min(round(sumAmounts(returned.map(lineAmounts)).total - insurer), paid) };
}

/**
 * The refund for returned lines, each with its returned quantity. `before` are the lines returned earlier. Only the sum of all returns is
 * rounded, so that returning an order piece by piece refunds exactly what it cost.
 */
export function refundOf(lines: readonly SplitLine[], before: readonly SplitLine[], order: SplitDue): Refund {
  const previous = paidBack(before, order);
  const latest = paidBack([...before, ...lines], order);
  const [customer, insurer] = [round(latest.customer - previous.customer), round(latest.insurer - previous.insurer)];
  const amounts = [...before, ...lines].map(lineAmounts);
  const upTo = (count: number, figure: 'tax' | 'total') =>
    round(amounts.slice(0, before.length + count).reduce((sum, amount) => sum + amount[figure], 0));
  const refunds = lines.map((_, index) => {
    const step = (figure: 'tax' | 'total') => round(upTo(index + 1, figure) - upTo(index, figure));
    return { cost: round(step('total') - step('tax')), tax: step('tax'), total: step('total') };
  });
  return { lines: refunds, customer, insurer, total: round(customer + insurer) };
}
