import { toLocalTimeInStandardFormat } from '#core/words/dates';
import type { Days } from '#shared/period/period';
import type { ExpenseSummary } from '#backend/ledgers';
import type { Order } from '#backend/orders';
import type { StoredPayment } from '#backend/payments';
import type { ExpenseStatus } from '#backend/words';
import { keptOf } from '#rules/money/due';
import { round, toNumber } from '#rules/money/rounding';

/** What the page shows. */
export interface Shown {
  days: Days;
  /** Vendors and status narrow the lists of expenses, not what is left at the end. */
  vendorIds: readonly number[];
  expenseStatus?: ExpenseStatus;
  /** Income by payments, or by invoices. */
  type: 'PAYMENT' | 'INVOICE';
}
export const isSame = (shown: Shown, other: Shown) => JSON.stringify(shown) === JSON.stringify(other);

/** The sums of a period. */
export interface Sums {
  expenses: ExpenseSummary;
  parts: ExpenseSummary;
  received: number;
  /** What the orders brought that were billed in the period; missing unless income is shown by invoices. */
  billed?: number;
}

/** What the lists of expenses come to. */
export type Listed = Pick<Sums, 'expenses' | 'parts'>;

/** What is left is what was received less what was paid, however income is shown. */
export function balance({ expenses, parts, received, billed = received }: Sums) {
  const paid = round(expenses.total_paid + parts.total_paid);
  const due = round(expenses.total_due + parts.total_due);
  const overpaid = round(toNumber(expenses.total_overpaid) + toNumber(parts.total_overpaid));
  return { income: billed, paid, due, overpaid, net: round(received - paid) };
}

/** The payments behind an order's income: by the garage's days, all of them where income is shown by invoices. */
export function incomePayments({ payments = [] }: Order, { type, days }: Shown, zone: string | undefined): StoredPayment[] {
  if (type === 'INVOICE') return payments;
  return payments.filter(({ transaction_date }) => {
    const day = toLocalTimeInStandardFormat(transaction_date, zone)?.slice(0, 10);
    return !!day && day >= days.from && day <= days.to;
  });
}

/** The money that an order brought, less what went back; missing where nobody has paid. What was paid with points is none. */
export function incomeOf(order: Order, shown: Shown, zone: string | undefined): number | undefined {
  const payments = incomePayments(order, shown, zone);
  return payments.length ? keptOf(payments).money : undefined;
}
