import type { PageParams } from '#core/pages/page-table';
import { text } from '#core/words/text';
import type { Order } from '#backend/orders';
import type { CurrencyExchange, Payment, StoredPayment } from '#backend/payments';
import type { InvoiceType } from '#backend/value-types';
import { dueOfSide, isSplit, refundableOfSide, splitRefund, paymentsOfSide, sumDues } from '#rules/money/due';
import type { Calculation } from '#rules/money/payment-calculation';
import { round } from '#rules/money/rounding';

/** What the user has entered. The rest is calculated from the bill. */
export interface PaymentForm {
  side: InvoiceType;
  /** Only set for a currency other than the garage's. */
  currency_code?: string;
  usesPoints?: boolean;
  /** As typed, in the selected currency. */
  amount?: string;
  method_id?: number;
  reference_number?: string;
  day?: string;
  notify?: boolean;
  gatePass?: boolean;
}

/** An order with its payments and invoices. */
export type PaidOrder = Order & { payments: StoredPayment[] };
export function paidOrder({ order, ...loaded }: Partial<PageParams['AddPaymentPage']>): PaidOrder | undefined {
  return (
    order && {
      ...order,
      payments: loaded.payment_data ?? order.payments ?? [],
      invoice: loaded.invoice_data ?? order.invoice,
      insurance_invoice: loaded.insurance_invoice_data ?? order.insurance_invoice,
    }
  );
}

const insurersPayments = ({ payments, insurance_invoice_id }: PaidOrder) => paymentsOfSide(payments, 'INSURANCE', insurance_invoice_id);

/** The id of the insurer's invoice. A void order no longer refers to it, but the payments for it do. */
const insurersBill = (order: PaidOrder) => order.insurance_invoice_id ?? insurersPayments(order)[0]?.invoice_id;

/** Whether the payment can be the customer's or the insurer's. */
export const hasTwoPayers = (order: PaidOrder | undefined, isReturn: boolean): order is PaidOrder =>
  !!order && (isSplit(order) || (isReturn && !!insurersPayments(order).length));

/**
 * The side that is selected at first. That is the customer, unless an advance is returned and the page was opened for the insurer, or only
 * the insurer has paid, or only the insurer has paid too much.
 */
export function firstSide(order: PaidOrder | undefined, isReturn: boolean, payer?: InvoiceType): InvoiceType {
  if (!isReturn || !hasTwoPayers(order, isReturn)) return 'CUSTOMER';
  const hasPaid = (side: InvoiceType) => !!refundableOfSide(order, order.payments, side).total;
  if (!hasPaid('CUSTOMER') || (payer === 'INSURANCE' && hasPaid(payer))) return 'INSURANCE';
  const isOverpaid = (side: InvoiceType) => sumDues([dueOfSide(order, order.payments, side)]).overpaid > 0;
  return !isOverpaid('CUSTOMER') && isOverpaid('INSURANCE') ? 'INSURANCE' : 'CUSTOMER';
}

interface PaymentError {
  header?: string;
  message: string;
}
const EXTRA: PaymentError = {
  header: text('Extra amount!'),
  message: text("You can't add more amount than total order amount, please verify or edit invoice."),
};

/** The first error that prevents the payment from being stored. */
export function paymentError(
  { amount, entered, points, value, remainder }: Calculation,
  { paid, isReturn, hasMethod, split }: { paid: number; isReturn: boolean; hasMethod: boolean; split: boolean },
): PaymentError | undefined {
  const isMoney = amount !== '' && entered === round(entered);
  if (!isMoney || !(value || points)) return { message: text('Please enter amount') };
  if (!hasMethod) return { message: text('Please select payment method') };
  if (isReturn && value > paid) {
    const message = split
      ? text('Amount to return is greater than paid amount')
      : text('Return amount cannot be greater than received amount');
    return { message };
  }
  if (value < 0) return { message: isReturn ? text('Returned amount cannot be negative') : text('Amount should not be less than 0') };
  if (isReturn || remainder >= 0) return undefined;
  return split ? { message: text('Amount to pay is greater than due amount') } : EXTRA;
}

/** Whether everything is paid. Less than 1 doesn't count as a debt. */
export const isSettled = ({ remainder }: Calculation) => remainder < 1;

/** The idempotency keys of the payments from one visit to the page. */
export type PaymentKeys = readonly [money: string, points: string];

interface Attempt {
  isReturn: boolean;
  channel: string;
  currency: CurrencyExchange;
  /** In the garage's time zone. */
  time: string;
  uuids: PaymentKeys;
}

/** The payments to store: one for loyalty points and one for money. */
export function paymentLines(order: PaidOrder, form: PaymentForm, sum: Calculation, attempt: Attempt): Payment[] {
  const { isReturn, channel, currency, time, uuids } = attempt;
  const back = isReturn ? splitRefund(sum.value, refundableOfSide(order, order.payments, form.side)) : undefined;
  const { money: value, points } = back ?? { money: sum.value, points: sum.points };
  const entered = value === sum.value ? sum.entered : round(value * currency.exchange_value);
  const common = {
    order_id: order.order_id,
    user_id: order.customer_id,
    invoice_id: form.side === 'INSURANCE' && hasTwoPayers(order, isReturn) ? insurersBill(order) : order.invoice_id,
    transaction_date: time,
    transaction_status: 'SUCCESS' as const,
    reference_number: form.reference_number || undefined,
  };
  const sign = isReturn ? -1 : 1;
  const money: Payment = {
    ...common,
    uuid: uuids[0],
    payment_channel: channel,
    amount: sign * value,
    currency_code: currency.currency_code,
    currency_value: sign * entered,
    exchange_rate: currency.exchange_value,
  };
  const wallet: Payment = { ...common, uuid: uuids[1], payment_channel: 'LOYALTY_POINT', amount: sign * points };
  return [...(points ? [wallet] : []), ...(value ? [money] : [])];
}

/** Whether the payments are already stored, because the response to an earlier attempt was lost. */
export const isStored = (lines: readonly Payment[], stored: readonly StoredPayment[]) =>
  lines.every(({ uuid, amount }) => stored.some((payment) => payment.uuid === uuid && payment.amount === amount));
