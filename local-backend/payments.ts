import { changes, creates, list, page, type Requests, unavailable } from './engine/answers';
import type { Call } from './engine/call';
import { search } from './engine/filters';
import { flag, kind, number, text } from './engine/records';

export const paymentMethod = kind('payment method', 'method_id', { method_name: text, active: flag }, { generic: flag });
const exchangeRate = kind('exchange rate', 'exchange_id', { currency_code: text, currency_symbol: text, exchange_value: number });

const methods = (call: Call) => search(paymentMethod)(call).reverse();

export const payments = (): Requests => ({
  'POST oms/payment': unavailable,
  'POST oms/payment/v2': unavailable,
  'PUT oms/payment/all': unavailable,
  'GET oms/payment': list(),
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
