import type { ExpenseEntry, OutgoingPayment } from '#backend/ledgers';
import { round, toNumber } from '#rules/money/rounding';
import { purchaseDue } from '#rules/vendors/due';

/** The category of purchased parts. Users can't choose it. */
export const PART_PURCHASE = 'PART PURCHASE';

/** Includes freight and other costs of a stock-in, which belong to its purchase. */
export const isPartPurchase = ({ expense_head, purchase_order_id }: Partial<ExpenseEntry>) =>
  expense_head === PART_PURCHASE || !!purchase_order_id;

/** The reference of an expense. Purchases have the number of the vendor's invoice in a member of its own. */
export const referenceOf = (expense: Partial<ExpenseEntry> | undefined) => expense?.reference_id ?? expense?.reference_number ?? '';

export type PaymentState = 'unpaid' | 'partly' | 'paid';

export function paymentState(expense: ExpenseEntry): PaymentState {
  if (expense.status === 'PAID' || (!expense.status && purchaseDue(expense) <= 0)) return 'paid';
  return toNumber(expense.paid_amount) ? 'partly' : 'unpaid';
}

type Paid = Pick<OutgoingPayment, 'amount'> & Partial<OutgoingPayment>;

/** Refunds are negative. */
export const totalPaid = (payments: readonly Paid[]) => round(payments.reduce((sum, { amount }) => sum + amount, 0));

/**
 * Whether colleagues have added or undone payments since the page loaded them. `own` is the id of the current user if a payment was sent
 * without a response. It may be among the latest payments, so this user's payments are ignored.
 */
export function isPaidMeanwhile(latest: readonly Paid[], loaded: readonly Paid[], own?: number): boolean {
  const [now, then] = [latest, loaded].map((payments) => totalPaid(payments.filter(({ user_id }) => !own || user_id !== own)));
  return now !== then;
}
