import { text } from '#core/words/text';
import type { ExpenseEntry } from '#backend/ledgers';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { purchaseDue, vendorDue } from './due';

/** The amounts that the user pays for each purchase, as typed. The keys are expense ids. */
export type Shares = ReadonlyMap<number, Amount>;

const positive = (amount: Amount) => Math.max(0, round(toNumber(amount)));

export const settlementOf = (shares: Shares) => round([...shares.values()].reduce<number>((sum, amount) => sum + positive(amount), 0));

/**
 * What remains due for a purchase after this payment. Never negative, although the user may have typed more than is due if an earlier
 * payment was stored without a response.
 */
export const pendingOf = (purchase: ExpenseEntry, shares: Shares) =>
  positive(purchaseDue(purchase) - positive(shares.get(purchase.expense_id!)));

export const newestFirst = (purchases: readonly ExpenseEntry[]) =>
  purchases.toSorted((purchase, other) => (other.created_at ?? '').localeCompare(purchase.created_at ?? ''));

export function settlementError(settlement: Amount, purchases: readonly ExpenseEntry[]): string | undefined {
  if (toNumber(settlement) < 0) return text('Vendor settlement amount cannot be negative');
  return round(toNumber(settlement)) > vendorDue(purchases) ? text('Paid amount cannot be greater than due amount') : undefined;
}
export function shareError(share: Amount, purchase: ExpenseEntry): string | undefined {
  if (toNumber(share) < 0) return text('Paid amount cannot be negative');
  return round(toNumber(share)) > purchaseDue(purchase) ? text('Paid amount cannot be greater than due amount') : undefined;
}

/** Distributes a payment over the purchases, starting with the oldest. If the payment is invalid, all shares are 0. */
export function spread(settlement: Amount, purchases: readonly ExpenseEntry[]): Shares {
  let rest = settlementError(settlement, purchases) ? 0 : round(toNumber(settlement));
  const shares = new Map<number, number>();
  for (const purchase of newestFirst(purchases).reverse()) {
    const share = Math.min(rest, Math.max(0, purchaseDue(purchase)));
    shares.set(purchase.expense_id!, share);
    rest = round(rest - share);
  }
  return shares;
}

/** Sets shares to 0 that can't be paid any more, because a colleague has paid the purchase meanwhile. */
export const payable = (shares: Shares, purchases: readonly ExpenseEntry[]): Shares =>
  new Map(
    purchases.map((purchase) => {
      const share = shares.get(purchase.expense_id!) ?? 0;
      return [purchase.expense_id!, shareError(share, purchase) ? 0 : share];
    }),
  );

/** The latest versions of the purchases. Those that are no longer in the list of unpaid ones count as paid. */
export const withLatest = (purchases: readonly ExpenseEntry[], unpaid?: readonly ExpenseEntry[]): readonly ExpenseEntry[] =>
  unpaid
    ? purchases.map(
        (purchase) => unpaid.find(({ expense_id }) => expense_id === purchase.expense_id) ?? { ...purchase, paid_amount: purchase.amount },
      )
    : purchases;

/** How the vendor was paid. */
export type Payment = Pick<ExpenseEntry, 'payment_mode' | 'payment_reference_number' | 'payment_date'>;

/** The purchases with a payment, as they have to be stored. */
export const settledPurchases = (purchases: readonly ExpenseEntry[], shares: Shares, payment: Payment): ExpenseEntry[] =>
  purchases.flatMap((purchase) => {
    const share = positive(shares.get(purchase.expense_id!));
    return share ? { ...purchase, ...payment, paid_amount: round(toNumber(purchase.paid_amount) + share) } : [];
  });
