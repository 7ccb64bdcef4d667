import { round, toNumber, type Amount } from './rounding';

interface Paid {
  /** Negative for a refund. */
  amount?: Amount;
  payment_channel?: string;
  transaction_date?: string;
}

/** The payment mode to use for a refund: that of the latest payment that wasn't refunded yet. Customers' points are refunded separately. */
export function refundMode(payments: readonly Paid[]): string | undefined {
  const latestFirst = payments.toSorted((payment, other) => (other.transaction_date ?? '').localeCompare(payment.transaction_date ?? ''));
  const refunds = new Map<string, number>();
  for (const { amount, payment_channel: mode } of latestFirst) {
    if (!mode || mode === 'LOYALTY_POINT') continue;
    const remaining = round(toNumber(amount) - (refunds.get(mode) ?? 0));
    if (remaining > 0) return mode;
    refunds.set(mode, -remaining);
  }
  return undefined;
}
