import { text } from '#core/words/text';
import type { OutgoingPayment } from '#backend/ledgers';
import type { CurrencyExchange } from '#backend/payments';
import type { Calculation } from '#rules/money/payment-calculation';

/** The user's input. Everything else is calculated from the expense. */
export interface PaymentForm {
  /** The code of a foreign currency. Undefined for the garage's own. */
  currency_code?: string;
  /** Uses the garage's credit with the vendor. */
  usesPoints?: boolean;
  /** The amount in the chosen currency, as the user typed it. */
  amount?: string;
  method_id?: number;
  reference_number?: string;
  day?: string;
}

/** The first error that prevents the payment from being stored. */
export function paymentError({ amount, value, points, remainder }: Calculation, { day }: PaymentForm): string | undefined {
  if (amount === '') return text('Please enter amount');
  if (!value && !points) return text('Zero amount payment not allowed');
  if (value < 0) return text('Amount should not be less than 0');
  if (remainder < 0) return text('Amount should not be greater than due amount');
  return day ? undefined : text('Please provide transaction date');
}

interface PaymentDetails {
  expense_id: number;
  user_id: number;
  /** The name of the payment method. */
  channel: string;
  /** Undefined for the garage's own currency. */
  foreign?: CurrencyExchange;
}

/** The payments to store: the paid money and the used credit. */
export function paymentLines(form: PaymentForm, { value, entered, points }: Calculation, details: PaymentDetails): OutgoingPayment[] {
  const { expense_id, user_id, channel, foreign } = details;
  const common = { expense_id, user_id, transaction_status: 'SUCCESS' as const, transaction_date: form.day! };
  const money: OutgoingPayment = {
    ...common,
    payment_channel: channel,
    amount: value,
    currency_value: entered,
    reference_number: form.reference_number?.trim() || undefined,
    ...(foreign && { currency_code: foreign.currency_code, exchange_rate: foreign.exchange_value }),
  };
  return [...(value ? [money] : []), ...(points ? [{ ...common, payment_channel: 'CREDIT_POINT', amount: points }] : [])];
}
