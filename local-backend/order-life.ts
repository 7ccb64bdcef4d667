import { randomBytes } from 'node:crypto';
import { appointment } from './appointments';
import { leaveBay } from './bays';
import { customer, hasCredit } from './customers';
import { countUse, payCashback } from './discount-codes';
import { printEstimate, printGatePass } from './documents';
import { askForFeedback, notify } from './engagement';
import { add, change, find, garageOf, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { read, text } from './engine/records';
import { utcNow } from './engine/times';
import { inspection } from './inspections';
import { billOrder, invoicesOf, makeVoid } from './invoices';
import { messageText } from './messages';
import { order, orderStep, type Order } from './order-record';
import { orderView } from './orders';
import { bookParts, hasIssuedParts, withStockStatus } from './part-issue';
import { endReminders } from './reminders';
import { userCar } from './vehicles';

const IN_WORK = ['CREATED', 'IN_PROGRESS'];
const OPEN = [...IN_WORK, 'VEHICLE_READY'];
/** From here on the vehicle can be fetched. */
const READY = ['VEHICLE_READY', 'PAYMENT_DUE', 'PAYMENT_DONE', 'COMPLETED'];

/** The appointment and the inspection that led to an order, and its discount code, follow it. */
function followUp(call: Call, one: Order): void {
  const { order_id, order_status, appointment_id, inspection_id } = one;
  const isCancelled = order_status === 'CANCELLED';
  const booked = appointment_id ? find(call, appointment, appointment_id) : undefined;
  if (booked && !isCancelled && !booked.order_id) change(call, appointment, booked, { appointment_status: 'CONVERTED', order_id });
  const inspected = inspection_id ? find(call, inspection, inspection_id) : undefined;
  const status = isCancelled ? 'REJECTED' : 'CONVERTED';
  if (inspected && inspected.status !== status) change(call, inspection, inspected, { status, order_id });
  countUse(call, one);
}

/** Stores what changed in an order and what hangs on it: its parts in stock, its times, its history and its estimate. */
export function changeOrder(call: Call, before: Order, changes: Partial<Order>): Order {
  const { order_id } = before;
  const after = { ...before, ...changes };
  const { order_status = '' } = after;
  if (order_status !== before.order_status) {
    if (!IN_WORK.includes(order_status)) leaveBay(call, before);
    if (order_status === 'CANCELLED') {
      if (hasIssuedParts(call, before)) throw new Refusal('This Order has some issued parts please verify with parts manager.');
      // one that was opened again still has its invoice
      makeVoid(call, invoicesOf(call, before));
      Object.assign(after, { invoice_id: undefined, insurance_invoice_id: undefined });
    }
    const wasReady = call.store.all(orderStep, { order_id }).some((step) => READY.includes(step.order_status ?? ''));
    if (!wasReady && READY.includes(order_status)) after.order_fulfilment_date = utcNow();
    if (order_status === 'PAYMENT_DONE') {
      after.completed_at = utcNow();
      payCashback(call, after);
      endReminders(call, after);
    }
  }
  if (changes.services_break_up ?? changes.parts_break_up) after.estimate_invoice_link = printEstimate(call, after);
  bookParts(call, before, after);
  followUp(call, after);
  add(call, orderStep, { order_id, order_status });
  return change(call, order, after, {});
}

export function tellCustomer(call: Call, { order_id, customer_id, order_status = '' }: Order, name = order_status): void {
  notify(call, customer_id, name, () => messageText(call, name, { order_id }));
}

/** A new order. What is sold over the counter, and a contract, is billed at once. */
export function openOrder(call: Call, given: Partial<Order>): Order {
  const { garage_id, part_issuance_enabled } = garageOf(call);
  const { user_id } = find(call, customer, given.customer_id);
  if (given.user_car_id) find(call, userCar, given.user_car_id);
  const draft = add(call, order, {
    ...given,
    external_order_id: (call.store.latest(order, garage_id)?.external_order_id ?? 0) + 1,
    // the customer's links name the order by it, so it can't be guessed
    obfuscated_order_id: randomBytes(12).toString('hex'),
    credit_order: Number(hasCredit(call, user_id)),
    parts_break_up: [],
  });
  const parts_break_up = withStockStatus(call, draft, given.parts_break_up);
  const opened = changeOrder(call, draft, { order_status: 'CREATED', parts_break_up });
  const soldAtOnce = given.amc_invoice || (given.order_type === 'COUNTER_SALE' && !part_issuance_enabled);
  return soldAtOnce ? billOrder(call, opened) : opened;
}

export function createOrder(call: Call) {
  const given = order.read(call.body);
  // whoever never got the answer asks again, perhaps after changing the order once more
  const [known] = given.uuid ? call.store.all(order, { garage_id: garageOf(call).garage_id, uuid: given.uuid }) : [];
  if (known) return known.order_status === 'CREATED' ? saveOrder({ ...call, query: {} }, known) : orderView(known, call);
  const created = openOrder(call, given);
  tellCustomer(call, created);
  return orderView(created, call);
}

const ends = { status: text, cancel_reason: text };

/** A whole order, or a new status alone. */
export function saveOrder(call: Call, before: Order) {
  const given = order.read(call.body);
  const { status: order_status = before.order_status, cancel_reason } = read(ends, call.body);
  const isWhole = !!(given.services_break_up ?? given.parts_break_up);
  if (!isWhole && order_status === 'CANCELLED' && !OPEN.includes(before.order_status ?? '')) {
    throw new Refusal('Only an open order can be cancelled: please void its invoice');
  }
  const after = changeOrder(call, before, {
    ...given,
    ...(isWhole
      ? { parts_break_up: withStockStatus(call, before, given.parts_break_up ?? before.parts_break_up) }
      : // the status of a whole order is the one that its editor once read
        { order_status, cancel_reason: cancel_reason ?? before.cancel_reason }),
  });
  if (call.query['is_feedback_required'] === 'true') askForFeedback(call, after);
  tellCustomer(call, after);
  return orderView(after, call);
}

/** Takes over nothing but what is done. */
export function markDone(call: Call, one: Order) {
  const { services_break_up = [], parts_break_up = [] } = order.read(call.body);
  const services = new Map(services_break_up.map(({ service_id, done }) => [service_id, done]));
  const parts = new Map(parts_break_up.map(({ part_id, done }) => [part_id, done]));
  return orderView(
    change(call, order, one, {
      services_break_up: one.services_break_up?.map((line) => ({ ...line, done: services.get(line.service_id) ?? line.done })),
      parts_break_up: one.parts_break_up?.map((line) => ({ ...line, done: parts.get(line.part_id) ?? line.done })),
    }),
    call,
  );
}

export function giveGatePass(call: Call, one: Order) {
  const gate_pass_link = printGatePass(call, one);
  change(call, order, one, { gate_pass_link });
  return { gate_pass_link };
}
