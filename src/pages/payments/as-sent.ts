import type { Payment } from '#backend/payments';

/** As text: payments that are sent again at another time of the day are the same. */
export const asSent = (payments: readonly Payment[]) =>
  JSON.stringify(payments.map((payment) => ({ ...payment, transaction_date: payment.transaction_date.slice(0, 10) })));

export const paymentsIn = (sent: string | undefined) => (sent ? (JSON.parse(sent) as Payment[]) : []);
