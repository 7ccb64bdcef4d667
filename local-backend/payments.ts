import { changes, creates, list, page, type Requests, unavailable } from './engine/answers';
import { find } from './engine/call';
import { oldestFirst, search } from './engine/filters';
import { flag, kind, number, numbers, text, texts, times } from './engine/records';
import { order } from './orders';

export const paymentMethod = kind('payment method', 'method_id', { method_name: text, active: flag }, { generic: flag });
export const payment = kind(
  'payment',
  'payment_id',
  {
    ...texts('payment_channel transaction_status uuid reference_number currency_code'),
    ...numbers('order_id user_id amount invoice_id currency_value exchange_rate'),
    ...times('transaction_date'),
  },
  { payment_receipt_link: text, order_return_id: number },
);
const exchangeRate = kind('exchange rate', 'exchange_id', { currency_code: text, currency_symbol: text, exchange_value: number });

const methods = oldestFirst(search(paymentMethod));

export const payments = (): Requests => ({
  'POST oms/payment': unavailable,
  'POST oms/payment/v2': unavailable,
  'PUT oms/payment/all': unavailable,
  'GET oms/payment': list((call) => call.store.all(payment, { order_id: find(call, order, call.query['order_id']).order_id })),
  'PUT oms/payment/complete_order': unavailable,
  'GET oms/payment/method/:g': list((call) =>
    call.query['is_all'] === 'true' ? methods(call) : methods(call).filter(({ active }) => active),
  ),
  'POST oms/payment/methods': creates(paymentMethod),
  'PUT oms/payment/methods/:id': changes(paymentMethod),
  'GET oms/payment/customer/:id/summary': () => ({ total_due: 0, total_paid: 0 }),
  'GET oms/order/csv': unavailable,
  'GET oms/order/insurance/csv': unavailable,
  'POST oms/payment/garage/:g': () => ({ total_income: 0 }),
  'GET oms/payment/garage/:g/income/v2': () => ({ total_income: 0 }),
  'GET oms/invoice/report/income/:g/v3': page('orders'),
  'GET oms/invoice/report/income': list(),
  'GET oms/currency/exchange': list(search(exchangeRate)),
  'POST oms/currency/exchange/:g': creates(exchangeRate),
  'PUT oms/currency/exchange/:id': changes(exchangeRate),
});
