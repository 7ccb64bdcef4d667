import { createHash, randomBytes } from 'node:crypto';
import { INVOICE_EDITORS, ORDER_EDITORS } from '#core/session/roles';
import { keyRows } from '#core/typed/merge-rows';
import { awaitsParts } from '#rules/orders/allowed';
import { itemOf, editableContentIn } from '#rules/orders/order-fields';
import { checkContract } from './contracts';
import { checkOrderCode, checkReopening } from './discount-codes';
import { printGatePass } from './documents';
import { askForFeedback } from './engagement';
import { hasRole, OWNER } from './engine/accounts';
import { add, change, find, garageOf, type Call } from './engine/call';
import { ACCESS_DENIED, Refusal, UntranslatedRefusal } from './engine/errors';
import { read, text } from './engine/records';
import { billAtOnce, billError, STORED_AND_CHANGED } from './invoices';
import { checkFigures, totals } from './money';
import { changeOrder, sendEstimate, tellCustomer } from './order-changes';
import { withGarage, withStockStatus } from './order-stock';
import { Appointment } from './records/appointments';
import { Customer, hasCredit } from './records/customers';
import { Inspection } from './records/inspections';
import { Invoice } from './records/invoices';
import { checkPaid, orderView } from './records/order-view';
import { BILLED, linesOf, OPEN, Order, type PartLine, type ServiceLine } from './records/orders';
import { Payment } from './records/payments';
import { checkOwner, UserCar } from './records/vehicles';

/** Whether an order is billed immediately, since no stock keeper has to hand out its parts. */
const isSoldAtOnce = (call: Call, { order_type }: Partial<Order>) => order_type === 'COUNTER_SALE' && !garageOf(call).part_issuance_enabled;

/** Refuses a second order for an appointment or inspection, which two users may send at the same time. A cancelled order doesn't count. */
function checkOrigin(call: Call, { appointment_id, inspection_id }: Partial<Order>): void {
  const hasOrder = ({ order_id = 0 }: { order_id?: number } = {}) =>
    (call.store.get(Order, order_id)?.order_status ?? 'CANCELLED') !== 'CANCELLED';
  if (inspection_id && hasOrder(call.store.get(Inspection, inspection_id))) throw new Refusal('This inspection already has a repair order');
  if (appointment_id && hasOrder(call.store.get(Appointment, appointment_id)))
    throw new Refusal('This appointment already has a repair order');
}

/** Refuses amounts that can't be right, and adds the total if a request has lines but no total. */
function withTotal(input: Partial<Order>, before?: Order): Partial<Order> {
  const { total_invoice_amount: total, services_break_up, parts_break_up } = input;
  const lines = linesOf({ ...before, ...input });
  checkFigures(lines, total);
  return total === undefined && (services_break_up ?? parts_break_up) ? { ...input, total_invoice_amount: totals(lines).total } : input;
}

/**
 * A hash of the user's input and of the lines that are done. Two requests, or a request and a stored order, with the same hash have the
 * same content.
 */
function hashOf(order: Partial<Order>): string {
  const done = linesOf(order).flatMap((line, index) => (line.done ? [index] : []));
  return createHash('sha1')
    .update(editableContentIn(order) + done.join())
    .digest('base64');
}

/** Creates an order. Counter sales and contracts are billed immediately. */
export function openOrder(call: Call, requested: Partial<Order>): Order {
  const input = withTotal(requested);
  const { garage_id } = garageOf(call);
  const { user_id } = find(call, Customer, input.customer_id);
  if (input.user_car_id) find(call, UserCar, input.user_car_id);
  checkOrigin(call, input);
  checkOrderCode(call, input);
  checkContract(call, input);
  const draft = add(call, Order, {
    ...input,
    external_order_id: (call.store.latest(Order, garage_id)?.external_order_id ?? 0) + 1,
    // links for customers contain this id, so it must be impossible to guess
    obfuscated_order_id: randomBytes(12).toString('hex'),
    credit_order: Number(hasCredit(call, user_id)),
    request_mark: hashOf(requested),
    parts_break_up: [],
  });
  const parts_break_up = withStockStatus(call, draft, input.parts_break_up);
  const opened = changeOrder(call, draft, { order_status: 'CREATED', parts_break_up });
  return input.amc_invoice || isSoldAtOnce(call, input) ? billAtOnce(call, opened) : opened;
}

/** Sales are billed immediately, so this refuses users who may not open the pages for sales. */
function checkSeller({ user }: Call, { order_type, amc_invoice }: Partial<Order>): void {
  const sellers = order_type === 'COUNTER_SALE' ? INVOICE_EDITORS : amc_invoice ? ORDER_EDITORS : undefined;
  if (sellers && !hasRole(user, ...sellers)) throw new Refusal(ACCESS_DENIED);
}

export function createOrder(call: Call) {
  const input = Order.read(call.body);
  checkSeller(call, input);
  // a client that got no response sends the order again, perhaps after the user has changed it
  const [existing] = input.uuid ? call.store.all(Order, { garage_id: garageOf(call).garage_id, uuid: input.uuid }) : [];
  if (existing && !isPaidByOther(call, existing, input)) return createAgain({ ...call, query: {} }, existing);
  // the customer at the counter pays, even for a vehicle that has been sold meanwhile
  if (input.user_car_id && input.order_type !== 'COUNTER_SALE') checkOwner(call, input.user_car_id, input.customer_id);
  const created = openOrder(call, input);
  tellCustomer(call, created);
  return orderView(created, call);
}

/** Whether another customer has paid for this sale. If it is sent again for a new customer, it is a separate sale. */
const isPaidByOther = ({ store }: Call, { order_id, order_type, customer_id }: Order, input: Partial<Order>) =>
  order_type === 'COUNTER_SALE' && customer_id !== input.customer_id && store.all(Payment, { order_id }).length > 0;

/**
 * Handles an order that is sent again. Stores its new content, unless the order has changed in the meantime. Then the request is refused, or
 * the stored order is returned if it has the same content.
 */
function createAgain(call: Call, existing: Order) {
  const { order_id, order_status, customer_id, created_by, updated_by, invoice_id = 0 } = existing;
  const input = Order.read(call.body);
  const { user_car_id, customer_id: buyer = customer_id } = input;
  const request_mark = hashOf(input);
  // only a bill that was sent by an editor has a `uuid`
  const isBilled =
    isSoldAtOnce(call, existing) &&
    order_status === 'PAYMENT_DUE' &&
    !call.store.get(Invoice, invoice_id)?.uuid &&
    !call.store.all(Payment, { order_id }).length;
  // the order moved to the new owner together with this vehicle
  const isSold = customer_id !== buyer && call.store.get(UserCar, user_car_id ?? 0)?.user_id === customer_id;
  const isForOthers = !isSold && (customer_id !== buyer || existing.user_car_id !== user_car_id);
  // a colleague has changed the order since, which the sender doesn't know
  const isChanged = isSold || updated_by !== created_by || hashOf(existing) !== existing.request_mark;
  if (isChanged || (order_status !== 'CREATED' && !isBilled)) {
    const isStored = !isForOthers && (request_mark === existing.request_mark || editableContentIn(input) === editableContentIn(existing));
    if (!isStored) throw new Refusal(STORED_AND_CHANGED);
    return orderView(existing, call);
  }
  // another customer may have no vehicle, and other credit terms
  const credit_order = Number(hasCredit(call, buyer!));
  const saved = saveOrder(call, { ...existing, user_car_id, credit_order, request_mark });
  return isBilled ? orderView(billAtOnce(call, find(call, Order, order_id)), call) : saved;
}

const statusMembers = { status: text, cancel_reason: text };

const EDITORS = ['CREATE_ORDER', 'EDIT_ORDER', 'CREATE_INVOICE', 'EDIT_INVOICE'];

/** Refuses a change of status that the page doesn't offer to this user. Only the owner can reopen a billed or cancelled order. */
function checkStep(call: Call, before: Order, to = ''): void {
  const { user } = call;
  const { order_status: from = '', invoice_id } = before;
  if (from === 'CANCELLED' && !hasRole(user, OWNER)) throw new Refusal('This order was cancelled');
  const isWork = OPEN.includes(from) && OPEN.includes(to);
  const roles = from === to ? EDITORS : to === 'CANCELLED' ? ['CANCEL_ORDER'] : isWork ? ['EDIT_ORDER'] : [];
  if (!hasRole(user, OWNER, ...roles)) throw new Refusal(ACCESS_DENIED);
  if (from === to) return;
  if (![...OPEN, ...BILLED, 'CANCELLED'].includes(to)) throw new UntranslatedRefusal(`An order has no status "${to}"`);
  if (BILLED.includes(to) && !invoice_id) throw new Refusal('This order has no invoice');
  if (BILLED.includes(to) && to !== 'PAYMENT_DUE') checkPaid(call, before);
}

/** The part lines of an order that is being saved. Refuses to change a billed order if that adds a part that still has to be handed out. */
function savedParts(call: Call, before: Order, lines = before.parts_break_up): PartLine[] {
  const parts_break_up = withStockStatus(call, before, lines);
  if (BILLED.includes(before.order_status ?? '') && awaitsParts(withGarage(call, { ...before, parts_break_up })))
    throw new Refusal(
      'Only parts that are handed out can be billed. Please reopen the order with "Change status", add the part, hand it out, and then bill the order.',
    );
  return parts_break_up;
}

/** Saves an edited order, or only its new status. */
export function saveOrder(call: Call, before: Order) {
  const input = withTotal(Order.read(call.body), before);
  const { status: order_status = before.order_status, cancel_reason } = read(statusMembers, call.body);
  const hasLines = !!(input.services_break_up ?? input.parts_break_up);
  checkStep(call, before, hasLines ? before.order_status : order_status);
  if (!hasLines && order_status === 'CANCELLED' && !OPEN.includes(before.order_status ?? '')) {
    throw new Refusal('Only an open order can be cancelled. Please void its invoice instead.');
  }
  const error = billError(call, before);
  // the client sends this again because it got no response, and a colleague has recorded a payment meanwhile
  if (error === STORED_AND_CHANGED && hasLines && editableContentIn(input) === editableContentIn(before)) return orderView(before, call);
  if (error) throw new Refusal(error);
  checkOrderCode(call, input, before);
  if (!hasLines && before.order_status === 'CANCELLED' && order_status !== 'CANCELLED') checkReopening(call, before);
  checkContract(call, { ...before, ...input, order_status: hasLines ? before.order_status : order_status }, before);
  const after = changeOrder(call, before, {
    // a request with all lines but without this discount means that there is none
    ...(hasLines && { whole_discount: undefined }),
    ...input,
    ...(hasLines
      ? { parts_break_up: savedParts(call, before, input.parts_break_up) }
      : // an edited order contains the status that the editor loaded, which may be outdated
        { order_status, cancel_reason: cancel_reason ?? before.cancel_reason }),
  });
  if (call.query['is_feedback_required'] === 'true') askForFeedback(call, after);
  if (hasLines && OPEN.includes(after.order_status ?? '')) sendEstimate(call, after);
  else tellCustomer(call, after);
  return orderView(after, call);
}

/** Copies `done` from `marked`. If an item has several lines, they are matched in their order. */
function withDone<L extends PartLine | ServiceLine>(lines: readonly L[] = [], marked: readonly L[] = []): L[] {
  const markedRows = keyRows(marked, itemOf, () => '');
  return [...keyRows(lines, itemOf, () => '')].map(([key, { row }]) => ({ ...row, done: markedRows.get(key)?.row.done ?? row.done }));
}

/** Stores only which lines are done. */
export function markDone(call: Call, order: Order) {
  const { services_break_up, parts_break_up } = Order.read(call.body);
  return orderView(
    change(call, Order, order, {
      services_break_up: withDone(order.services_break_up, services_break_up),
      parts_break_up: withDone(order.parts_break_up, parts_break_up),
    }),
    call,
  );
}

export function giveGatePass(call: Call, order: Order) {
  const gate_pass_link = printGatePass(call, order);
  change(call, Order, order, { gate_pass_link });
  return { gate_pass_link };
}
