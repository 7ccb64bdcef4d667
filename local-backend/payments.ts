import { readsAsCash } from '#rules/money/cash';
import { keptOfSide } from '#rules/money/due';
import { round } from '#rules/money/rounding';
import { takeOwed } from './cashback';
import { printReceipt } from './documents';
import { bodyList, changes, creates, list, type Requests, type Rule } from './engine/answers';
import { add, change, checkName, find, garageOf, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { oldestFirst, search } from './engine/search';
import { flag, kind, number, numbers, read, text } from './engine/records';
import { utcNow } from './engine/times';
import { incomes } from './incomes';
import { lapsedPaidWith } from './lapsing-points';
import { book } from './ledgers';
import { changeOrder, tellCustomer } from './order-changes';
import { isPaid, NOT_PAID, ofOrder, payerOf, paymentsOf, sideOf } from './records/order-view';
import { order, type Order } from './records/orders';
import { payment, type Payment } from './records/payments';
import { payPoints } from './wallets';

export const paymentMethod = kind('payment method', 'method_id', { method_name: text, active: flag }, { generic: flag }, ['method_name']);
const exchangeRate = kind('exchange rate', 'exchange_id', { currency_code: text, currency_symbol: text, exchange_value: number });

/** Keeps one rate for each currency, which all conversions look up. */
const storesRate =
  (store: Rule): Rule =>
  (call) => {
    const { currency_code, exchange_value = 0 } = exchangeRate.read(call.body);
    if (!currency_code || exchange_value <= 0) throw new Refusal('Please enter a currency and a rate above 0');
    if (currency_code === garageOf(call).currency_code) throw new Refusal("The garage's own currency needs no exchange rate");
    const known = call.store.all(exchangeRate, { garage_id: call.garage_ids[0], currency_code });
    if (known.some(({ exchange_id }) => exchange_id !== Number(call.params['id'])))
      throw new Refusal('This currency has an exchange rate already');
    return store(call);
  };

const methods = oldestFirst(search(paymentMethod));
/** A payment knows its mode by the name. */
const storesMethod =
  (store: Rule): Rule =>
  (call) => {
    const stored = call.params['id'] ? find(call, paymentMethod, call.params['id']) : undefined;
    const given = paymentMethod.read(call.body);
    checkName(call, paymentMethod, 'method_name', given, stored);
    if (given.method_name !== stored?.method_name && readsAsCash(given.method_name)) throw new Refusal('This name exists already');
    return store(call);
  };

/** An advance changes no status; the last payment of an invoice ends the order, money given back may open it again. */
function settle(call: Call, one: Order): void {
  const order_status = isPaid(call, one) ? 'PAYMENT_DONE' : 'PAYMENT_DUE';
  const moves = { PAYMENT_DUE: 'PAYMENT_DONE', PAYMENT_DONE: 'PAYMENT_DUE', COMPLETED: 'PAYMENT_DUE' }[one.order_status ?? ''];
  if (moves === order_status) changeOrder(call, one, { order_status });
}

// whoever never got the answer sends it again
const knownPayment = ({ store }: Call, { order_id, uuid }: Partial<Payment>) =>
  uuid ? store.all(payment, { order_id }).find((one) => one.uuid === uuid) : undefined;

/** Two people may take the money for one invoice at the same time: the second hears of it. */
function checkDue(call: Call, given: Partial<Payment>): void {
  const one = find(call, order, given.order_id);
  const { amount = 0 } = given;
  if (!one.invoice_id || amount <= 0 || knownPayment(call, given)) return;
  const { due } = sideOf(call, one, payerOf(call, given));
  if (round(amount - due) > 0) throw new Refusal('What is due has changed meanwhile. Please check the amount.');
}

/** Refuses to give back more than is left: what was refunded for returned items counts as given back. */
function checkKept(call: Call, one: Order, given: Partial<Payment>): void {
  const { amount = 0 } = given;
  const kept = keptOfSide(one, paymentsOf(call, one), payerOf(call, given));
  if (amount < 0 && round(kept.total + amount) < 0) throw new Refusal('No more can be given back than is left of the payments');
}

export function pay(call: Call, given: Partial<Payment>): Payment {
  const { payment_channel, amount = 0, transaction_date = utcNow() } = given;
  const one = find(call, order, given.order_id);
  const here = { ...call, garage_ids: [one.garage_id!] };
  const known = knownPayment(call, given);
  if (known) return known;
  checkKept(call, one, given);
  if (one.order_status === 'CANCELLED' && amount > 0) throw new Refusal('This order was cancelled');
  if (payment_channel === 'LOYALTY_POINT') {
    payPoints(here, one, amount);
    if (amount < 0) takeOwed(here, one);
  }
  book(here, payment_channel, amount, { ro_external_id: one.external_order_id, transaction_date });
  const added = add(here, payment, { ...given, transaction_date });
  settle(here, one);
  return change(here, payment, added, { payment_receipt_link: printReceipt(here, one, added, payerOf(here, added)) });
}

/** Payments as somebody took them down: points and money come together. Their customer hears of them once, of an insurer's not at all. */
function take(call: Call, bodies: unknown[]): Payment[] {
  const sums = new Map<number, number>();
  const taken = bodies.map((body) => {
    const given = payment.read(body);
    checkDue(call, given);
    const isKnown = knownPayment(call, given);
    const lapsed = lapsedPaidWith(call, given.order_id ?? 0);
    const paid = pay(call, given);
    const { order_id = 0, amount = 0 } = paid;
    // nobody gets back what has lapsed
    const sum = amount + lapsed - lapsedPaidWith(call, order_id);
    if (!isKnown && payerOf(call, paid) === 'CUSTOMER') sums.set(order_id, round((sums.get(order_id) ?? 0) + sum));
    return paid;
  });
  for (const [order_id, amount] of sums) {
    const one = find(call, order, order_id);
    const about = { ...call, garage_ids: [one.garage_id!] };
    const theirs = taken.filter((paid) => paid.order_id === order_id && payerOf(call, paid) === 'CUSTOMER');
    const receipts = theirs.map(({ payment_receipt_link = '' }) => payment_receipt_link);
    if (amount > 0) tellCustomer(about, one, 'PAYMENT_DONE', { receipts });
    if (amount < 0) tellCustomer(about, one, 'PAID_BACK', { receipts, amount: -amount });
  }
  return taken;
}
const payAll: Rule = (call) => take(call, bodyList(call));

function complete(call: Call, one: Order): void {
  if (!one.invoice_id) throw new Refusal('Only an invoiced order can be completed');
  if (!isPaid(call, one)) throw new Refusal(NOT_PAID);
  changeOrder(call, one, { order_status: 'PAYMENT_DONE' });
}

export const payments: Requests = {
  'POST oms/payment': (call) => take(call, [call.body])[0],
  'POST oms/payment/v2': payAll,
  'PUT oms/payment/all': payAll,
  'GET oms/payment': ofOrder(paymentsOf, ({ query }) => query['order_id']),
  'PUT oms/payment/complete_order': ofOrder(complete, ({ body }) => read(numbers('id'), body).id),
  'GET oms/payment/method/:g': list((call) =>
    call.query['is_all'] === 'true' ? methods(call) : methods(call).filter(({ active }) => active),
  ),
  'POST oms/payment/methods': storesMethod(creates(paymentMethod)),
  'PUT oms/payment/methods/:id': storesMethod(changes(paymentMethod)),
  ...incomes,
  'GET oms/currency/exchange': list(search(exchangeRate)),
  'POST oms/currency/exchange/:g': storesRate(creates(exchangeRate)),
  'PUT oms/currency/exchange/:id': storesRate(changes(exchangeRate)),
};
