import type { Payment } from '#backend/payments';

/** The payments as text, to compare two attempts. Without the time of day, which is different each time. */
export const serializePayments = (payments: readonly Payment[]) =>
  JSON.stringify(payments.map((payment) => ({ ...payment, transaction_date: payment.transaction_date.slice(0, 10) })));

export const parsePayments = (sent: string | undefined) => (sent ? (JSON.parse(sent) as Payment[]) : []);
