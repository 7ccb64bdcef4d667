import type { DueAmounts } from './due';
import { round, toNumber } from './rounding';

export interface Terms {
  isReturn: boolean;
  /** One unit of the garage's currency in the chosen currency. */
  rate: number;
  /** What can be used instead of money: a customer's points or a vendor's credit. */
  balance: number;
}
interface Entered {
  usesPoints?: boolean;
  /** As typed, in the chosen currency. */
  amount?: string;
}

/** Calculates a payment or refund and what remains due after it. Amounts are in the garage's currency unless stated otherwise. */
export function calculatePayment({ due, paid }: Pick<DueAmounts, 'due' | 'paid'>, form: Entered, { isReturn, rate, balance }: Terms) {
  const usable = Math.max(0, Math.min(due, balance));
  const points = form.usesPoints ? usable : 0;
  // an advance is refunded completely, an overpaid bill only by the excess
  const whole = isReturn ? (due < 0 ? Math.min(-due, paid) : paid) : Math.max(0, round(due - points));
  const offered = round(whole * rate);
  /** The amount paid, in the chosen currency. */
  const amount = form.amount ?? offered.toFixed(2);
  const entered = toNumber(amount);
  // one cent of a strong currency can be several cents here: paying the suggested amount settles the whole sum
  const value = entered && entered === offered ? whole : round(entered / rate);
  return { usable, points, amount, entered, value, remainder: round(due - points - value) };
}
export type Calculation = ReturnType<typeof calculatePayment>;
