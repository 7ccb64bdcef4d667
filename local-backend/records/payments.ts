import type * as app from '#backend/payments';
import { defineRecord, number, numbers, text, texts, times, type RecordOf, type StoresAll } from '../engine/records';

export const Payment = defineRecord(
  'payment',
  'payment_id',
  {
    ...texts('payment_channel transaction_status uuid reference_number currency_code'),
    ...numbers('order_id user_id amount invoice_id currency_value exchange_rate'),
    ...times('transaction_date'),
  },
  { payment_receipt_link: text, order_return_id: number },
  ['order_id', 'amount', 'payment_channel'],
) satisfies StoresAll<app.Payment>;
export type Payment = RecordOf<typeof Payment>;
