import type { ExpenseEntry } from '#backend/ledgers';
import { sumDues } from '#rules/money/due';
import { round, toNumber } from '#rules/money/rounding';

type Paid = Partial<Pick<ExpenseEntry, 'amount' | 'paid_amount'>>;

/** What is still to be paid of a purchase. Nothing may have been paid so far. */
export const purchaseDue = ({ amount, paid_amount }: Paid) => round(toNumber(amount) - toNumber(paid_amount));

/** What a vendor is owed for these purchases, and what he got too much. What was paid too much for one of them pays for no other. */
export const vendorDues = (purchases: readonly Paid[]) => sumDues(purchases.map((purchase) => ({ due: purchaseDue(purchase) })));
export const vendorDue = (purchases: readonly Paid[]) => vendorDues(purchases).due;
