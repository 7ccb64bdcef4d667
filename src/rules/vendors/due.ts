import type { ExpenseEntry } from '#backend/ledgers';
import { sumDues } from '#rules/money/due';
import { round, toNumber } from '#rules/money/rounding';

type Paid = Partial<Pick<ExpenseEntry, 'amount' | 'paid_amount'>>;

/** What is due for a purchase. */
export const purchaseDue = ({ amount, paid_amount }: Paid) => round(toNumber(amount) - toNumber(paid_amount));

/** The amounts due and overpaid for several purchases. An overpaid purchase doesn't pay for another one. */
export const vendorDues = (purchases: readonly Paid[]) => sumDues(purchases.map((purchase) => ({ due: purchaseDue(purchase) })));
export const vendorDue = (purchases: readonly Paid[]) => vendorDues(purchases).due;
