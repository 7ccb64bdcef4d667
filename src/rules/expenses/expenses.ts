import type { ExpenseEntry, OutgoingPayment } from '#backend/ledgers';
import { round, toNumber } from '#rules/money/rounding';
import { purchaseDue } from '#rules/vendors/due';

/** The head of purchased parts, which nobody chooses by hand. */
export const PART_PURCHASE = 'PART PURCHASE';

/** Freight and other costs of a stock-in belong to its purchase, too. */
export const isPartPurchase = ({ expense_head, purchase_order_id }: Partial<ExpenseEntry>) =>
  expense_head === PART_PURCHASE || !!purchase_order_id;

/** An expense's reference: that of a stock-in is the number of the vendor's invoice, in a member of its own. */
export const referenceOf = (expense: Partial<ExpenseEntry> | undefined) => expense?.reference_id ?? expense?.reference_number ?? '';

export type PaymentState = 'unpaid' | 'partly' | 'paid';

export function paymentState(expense: ExpenseEntry): PaymentState {
  if (expense.status === 'PAID' || (!expense.status && purchaseDue(expense) <= 0)) return 'paid';
  return toNumber(expense.paid_amount) ? 'partly' : 'unpaid';
}

type Paid = Pick<OutgoingPayment, 'amount'> & Partial<OutgoingPayment>;

/** Money that came back counts below 0. */
export const totalPaid = (payments: readonly Paid[]) => round(payments.reduce((sum, { amount }) => sum + amount, 0));

/** Whether others have paid or taken back something since. `own`: who sent a payment without getting an answer, which may be among the latest. */
export function isPaidMeanwhile(latest: readonly Paid[], existing: readonly Paid[], own?: number): boolean {
  const [now, then] = [latest, existing].map((payments) => totalPaid(payments.filter(({ user_id }) => !own || user_id !== own)));
  return now !== then;
}
