import type * as app from '#backend/payments';
import { readsAsCash } from '#rules/money/cash';
import { refundableOfSide } from '#rules/money/due';
import { round } from '#rules/money/rounding';
import { takeOwedCashback } from './cashback';
import { printReceipt } from './documents';
import { bodyList, changes, creates, list, type Requests, type Handler } from './engine/answers';
import { add, change, checkName, find, garageOf, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { oldestFirst, search } from './engine/search';
import { flag, defineRecord, number, numbers, read, text, type StoresAll } from './engine/records';
import { utcNow } from './engine/times';
import { incomes } from './incomes';
import { lapsedSpentPoints } from './lapsing-points';
import { book } from './ledgers';
import { changeOrder, tellCustomer } from './order-changes';
import { checkPaid, isPaid, ofOrder, payerOf, paymentsOf, amountsOfSide } from './records/order-view';
import { Order } from './records/orders';
import { Payment } from './records/payments';
import { payPoints } from './wallets';

export const PaymentMethod = defineRecord('payment method', 'method_id', { method_name: text, active: flag }, { generic: flag }, [
  'method_name',
]) satisfies StoresAll<app.PaymentMethod>;
const ExchangeRate = defineRecord('exchange rate', 'exchange_id', { currency_code: text, currency_symbol: text, exchange_value: number });

/** Allows one exchange rate for each currency, because conversions look it up by currency. */
const storesRate =
  (store: Handler): Handler =>
  (call) => {
    const { currency_code, exchange_value = 0 } = ExchangeRate.read(call.body);
    if (!currency_code || exchange_value <= 0) throw new Refusal('Please enter a currency and a rate above 0');
    if (currency_code === garageOf(call).currency_code) throw new Refusal("Your own currency doesn't need an exchange rate");
    const existing = call.store.all(ExchangeRate, { garage_id: call.garage_ids[0], currency_code });
    if (existing.some(({ exchange_id }) => exchange_id !== Number(call.params['id'])))
      throw new Refusal('This currency already has an exchange rate');
    return store(call);
  };

const methods = oldestFirst(search(PaymentMethod));
/** Refuses duplicate names, because payments refer to their method by name. */
const storesMethod =
  (store: Handler): Handler =>
  (call) => {
    const stored = call.params['id'] ? find(call, PaymentMethod, call.params['id']) : undefined;
    const input = PaymentMethod.read(call.body);
    checkName(call, PaymentMethod, 'method_name', input, stored);
    if (input.method_name !== stored?.method_name && readsAsCash(input.method_name)) throw new Refusal('This name already exists');
    return store(call);
  };

/**
 * Updates the status after a payment. An advance changes nothing, the last payment of an invoice completes the order, and a refund may make
 * it due again.
 */
function settle(call: Call, order: Order): void {
  const order_status = isPaid(call, order) ? 'PAYMENT_DONE' : 'PAYMENT_DUE';
  const nextStatus = { PAYMENT_DUE: 'PAYMENT_DONE', PAYMENT_DONE: 'PAYMENT_DUE', COMPLETED: 'PAYMENT_DUE' }[order.order_status ?? ''];
  if (nextStatus === order_status) changeOrder(call, order, { order_status });
}

// a client that got no response sends the payment again
const findStoredPayment = ({ store }: Call, { order_id, uuid }: Partial<Payment>) =>
  uuid ? store.all(Payment, { order_id }).find((payment) => payment.uuid === uuid) : undefined;

/** Refuses a payment above what is due, for example if two users record the same payment at the same time. */
function checkDue(call: Call, input: Partial<Payment>): void {
  const order = find(call, Order, input.order_id);
  const { amount = 0 } = input;
  if (!order.invoice_id || amount <= 0 || findStoredPayment(call, input)) return;
  const { due } = amountsOfSide(call, order, payerOf(call, input));
  if (round(amount - due) > 0) throw new Refusal('The amount due has changed. Please check it.');
}

/** Refuses to refund more than is left of the payments. Refunds for returned items count, too. */
function checkRefund(call: Call, order: Order, input: Partial<Payment>): void {
  const { amount = 0 } = input;
  const remaining = refundableOfSide(order, paymentsOf(call, order), payerOf(call, input));
  if (amount < 0 && round(remaining.total + amount) < 0) throw new Refusal("You can't refund more than is left of the payments");
}

export function pay(call: Call, input: Partial<Payment>): Payment {
  const { payment_channel, amount = 0, transaction_date = utcNow() } = input;
  const order = find(call, Order, input.order_id);
  const orderCall = { ...call, garage_ids: [order.garage_id!] };
  const existing = findStoredPayment(call, input);
  if (existing) return existing;
  checkRefund(call, order, input);
  if (order.order_status === 'CANCELLED' && amount > 0) throw new Refusal('This order was cancelled');
  if (payment_channel === 'LOYALTY_POINT') {
    payPoints(orderCall, order, amount);
    if (amount < 0) takeOwedCashback(orderCall, order);
  }
  book(orderCall, payment_channel, amount, { ro_external_id: order.external_order_id, transaction_date });
  const added = add(orderCall, Payment, { ...input, transaction_date });
  settle(orderCall, order);
  return change(orderCall, Payment, added, { payment_receipt_link: printReceipt(orderCall, order, added, payerOf(orderCall, added)) });
}

/**
 * Records payments, which may consist of points and money. Customers get one message for all of them, and none for an insurer's payment.
 */
function recordPayments(call: Call, bodies: unknown[]): Payment[] {
  const sums = new Map<number, number>();
  const recorded = bodies.map((body) => {
    const input = Payment.read(body);
    checkDue(call, input);
    const isStored = findStoredPayment(call, input);
    const lapsed = lapsedSpentPoints(call, input.order_id ?? 0);
    const payment = pay(call, input);
    const { order_id = 0, amount = 0 } = payment;
    // lapsed points are not refunded
    const sum = amount + lapsed - lapsedSpentPoints(call, order_id);
    if (!isStored && payerOf(call, payment) === 'CUSTOMER') sums.set(order_id, round((sums.get(order_id) ?? 0) + sum));
    return payment;
  });
  for (const [order_id, amount] of sums) {
    const order = find(call, Order, order_id);
    const orderCall = { ...call, garage_ids: [order.garage_id!] };
    const customerPayments = recorded.filter((paid) => paid.order_id === order_id && payerOf(call, paid) === 'CUSTOMER');
    const receipts = customerPayments.map(({ payment_receipt_link = '' }) => payment_receipt_link);
    if (amount > 0) tellCustomer(orderCall, order, 'PAYMENT_DONE', { receipts });
    if (amount < 0) tellCustomer(orderCall, order, 'PAID_BACK', { receipts, amount: -amount });
  }
  return recorded;
}
const payAll: Handler = (call) => recordPayments(call, bodyList(call));

function completeOrder(call: Call, order: Order): void {
  if (!order.invoice_id) throw new Refusal('This order has no invoice');
  checkPaid(call, order);
  changeOrder(call, order, { order_status: 'PAYMENT_DONE' });
}

export const payments: Requests = {
  'POST oms/payment': (call) => recordPayments(call, [call.body])[0],
  'POST oms/payment/v2': payAll,
  'PUT oms/payment/all': payAll,
  'GET oms/payment': ofOrder(paymentsOf, ({ query }) => query['order_id']),
  'PUT oms/payment/complete_order': ofOrder(completeOrder, ({ body }) => read(numbers('id'), body).id),
  'GET oms/payment/method/:g': list((call) =>
    call.query['is_all'] === 'true' ? methods(call) : methods(call).filter(({ active }) => active),
  ),
  'POST oms/payment/methods': storesMethod(creates(PaymentMethod)),
  'PUT oms/payment/methods/:id': storesMethod(changes(PaymentMethod)),
  ...incomes,
  'GET oms/currency/exchange': list(search(ExchangeRate)),
  'POST oms/currency/exchange/:g': storesRate(creates(ExchangeRate)),
  'PUT oms/currency/exchange/:id': storesRate(changes(ExchangeRate)),
};
