import { toLocalTimeInStandardFormat } from '#core/words/dates';
import type { Days } from '#shared/period/period';
import type { ExpenseSummary } from '#backend/ledgers';
import type { Order } from '#backend/orders';
import type { StoredPayment } from '#backend/payments';
import type { ExpenseStatus } from '#backend/value-types';
import { refundableOf } from '#rules/money/due';
import { round, toNumber } from '#rules/money/rounding';

/** The filter of the page. */
export interface FinanceFilter {
  days: Days;
  /** Vendors and status only filter the lists of expenses, not the balance. */
  vendorIds: readonly number[];
  expenseStatus?: ExpenseStatus;
  /** Whether income is calculated from payments or from invoices. */
  type: 'PAYMENT' | 'INVOICE';
}
export const isSame = (filter: FinanceFilter, other: FinanceFilter) => JSON.stringify(filter) === JSON.stringify(other);

/** The sums of a period. */
export interface Sums {
  expenses: ExpenseSummary;
  parts: ExpenseSummary;
  received: number;
  /** The income from orders that were invoiced in the period. Undefined unless income is calculated from invoices. */
  billed?: number;
}

/** The totals of the listed expenses. */
export type ExpenseTotals = Pick<Sums, 'expenses' | 'parts'>;

/** The balance is always what was received minus what was paid, even if the shown income is calculated from invoices. */
export function balance({ expenses, parts, received, billed = received }: Sums) {
  const paid = round(expenses.total_paid + parts.total_paid);
  const due = round(expenses.total_due + parts.total_due);
  const overpaid = round(toNumber(expenses.total_overpaid) + toNumber(parts.total_overpaid));
  return { income: billed, paid, due, overpaid, net: round(received - paid) };
}

/**
 * The payments that count as income of an order: those in the period, or all payments if income is calculated from invoices. Days are in
 * the garage's time zone.
 */
export function incomePayments({ payments = [] }: Order, { type, days }: FinanceFilter, zone: string | undefined): StoredPayment[] {
  if (type === 'INVOICE') return payments;
  return payments.filter(({ transaction_date }) => {
    const day = toLocalTimeInStandardFormat(transaction_date, zone)?.slice(0, 10);
    return !!day && day >= days.from && day <= days.to;
  });
}

/** The income from an order after refunds, without payments with loyalty points. Undefined if nothing was paid. */
export function incomeOf(order: Order, filter: FinanceFilter, zone: string | undefined): number | undefined {
  const payments = incomePayments(order, filter, zone);
  return payments.length ? refundableOf(payments).money : undefined;
}
