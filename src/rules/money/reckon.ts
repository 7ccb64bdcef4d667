import type { DueAmounts } from './due';
import { round, toNumber } from './rounding';

export interface Terms {
  isReturn: boolean;
  /** How much of the chosen currency makes one of the garage's. */
  rate: number;
  /** What can be taken off besides money: a customer's points, a vendor's credit. */
  balance: number;
}
interface Entered {
  usesPoints?: boolean;
  /** As typed, in the chosen currency. */
  amount?: string;
}

/** What is paid, and what is left then. In the garage's currency unless said. */
export function reckon({ due, paid }: Pick<DueAmounts, 'due' | 'paid'>, form: Entered, { isReturn, rate, balance }: Terms) {
  const usable = Math.max(0, Math.min(due, balance));
  const points = form.usesPoints ? usable : 0;
  // an advance goes back whole, of a bill only what is too much
  const whole = isReturn ? (due < 0 ? Math.min(-due, paid) : paid) : Math.max(0, round(due - points));
  const offered = round(whole * rate);
  /** What was handed over, in the chosen currency. */
  const amount = form.amount ?? offered.toFixed(2);
  const entered = toNumber(amount);
  // cents of a strong currency are worth more than a cent: who hands over what was asked for has paid the whole
  const value = entered && entered === offered ? whole : round(entered / rate);
  return { usable, points, amount, entered, value, remainder: round(due - points - value) };
}
export type Reckoning = ReturnType<typeof reckon>;
