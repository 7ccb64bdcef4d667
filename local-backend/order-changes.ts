import { paidAmount } from '#rules/money/due';
import { hasIssuedParts } from '#rules/orders/allowed';
import { findUnsold, splitReturnedLines } from '#rules/orders/returned';
import { leaveBay } from './bays';
import { payCashback, takeCashback } from './cashback';
import { chargeExceeded } from './contracts';
import { countUse, redistributeDiscounts } from './discount-codes';
import { signedEstimateHash, printEstimate } from './documents';
import { notify } from './engagement';
import { add, change, find, type Call } from './engine/call';
import { NamingRefusal, Refusal } from './engine/errors';
import { utcNow } from './engine/times';
import { composeMessage } from './messages';
import { totals } from './money';
import { bookParts, withGarage } from './order-stock';
import { Appointment } from './records/appointments';
import { Inspection } from './records/inspections';
import { invoicesOf, voidInvoices } from './records/invoices';
import { paidByInsurer } from './records/order-view';
import { BILLED, billedLines, IN_WORK, linesOf, Order, OrderStep, type PartLine, type ServiceLine } from './records/orders';
import { endReminders } from './reminders';

/** The statuses in which the customer can pick up the vehicle. */
const READY = ['VEHICLE_READY', ...BILLED];

/** Updates the appointment and the inspection that led to an order, and the use of its discount code. */
function followUp(call: Call, order: Order): void {
  const { order_id, order_status, appointment_id, inspection_id } = order;
  const isCancelled = order_status === 'CANCELLED';
  const appointment = appointment_id ? find(call, Appointment, appointment_id) : undefined;
  if (appointment && !isCancelled && !appointment.order_id)
    change(call, Appointment, appointment, { appointment_status: 'CONVERTED', order_id });
  const inspection = inspection_id ? find(call, Inspection, inspection_id) : undefined;
  const status = isCancelled ? 'REJECTED' : 'CONVERTED';
  if (inspection && (inspection.status !== status || inspection.order_id !== order_id))
    change(call, Inspection, inspection, { status, order_id });
  countUse(call, order);
}

/**
 * Refuses changes to returned items. They stay on the bill next to their return, because removing them would refund them twice. Their
 * discount applies to the billed quantity.
 */
function checkReturned(call: Call, before: Order, after: Order): void {
  const billed = billedLines(call, before);
  const needsSplitting = (order: Order) => splitReturnedLines(linesOf(order), billed).length > linesOf(order).length;
  if (needsSplitting(after) && !needsSplitting(before))
    throw new Refusal('Some of these items were returned in the meantime. Please open the order again.');
  const changedLine = findUnsold(billed, linesOf(after));
  const name = changedLine && ('part_id' in changedLine ? changedLine.part_name : (changedLine as ServiceLine).service_name);
  if (changedLine) throw new NamingRefusal('{{item}} was already returned, so only its quantity can be increased', { item: name ?? '' });
  if (billed.length && !after.split_bill_enabled !== !before.split_bill_enabled)
    throw new Refusal("Items of this order were already returned, so you can't change who pays for it.");
}

/** Stores changes of an order and updates what depends on it, such as the stock, the history and the estimate. */
export function changeOrder(call: Call, before: Order, changes: Partial<Order>): Order {
  const { order_id } = before;
  const after = { ...before, ...changes };
  const { order_status = '' } = after;
  checkReturned(call, before, after);
  // the insurer that has paid stays, even if the vehicle has another insurer by now
  if (paidAmount(paidByInsurer(call, before))) after.insurance_company_id = before.insurance_company_id ?? after.insurance_company_id;
  if (order_status !== before.order_status) {
    if (!IN_WORK.includes(order_status)) leaveBay(call, before);
    // stored as empty instead of removed, because clients keep what a response doesn't contain
    if (order_status !== 'IN_PROGRESS' && before.order_sub_status) after.order_sub_status = '';
    if (!BILLED.includes(order_status)) takeCashback(call, before);
    if (order_status === 'CANCELLED') {
      if (hasIssuedParts(withGarage(call, before))) throw new Refusal('This Order has some issued parts please verify with parts manager.');
      // an order that was billed and reopened still has its invoice
      voidInvoices(call, invoicesOf(call, before));
      Object.assign(after, { invoice_id: undefined, insurance_invoice_id: undefined });
    }
    const wasReady = call.store.all(OrderStep, { order_id }).some((step) => READY.includes(step.order_status ?? ''));
    if (!wasReady && READY.includes(order_status)) after.order_fulfilment_date = utcNow();
    if (order_status === 'PAYMENT_DONE') {
      after.completed_at = utcNow();
      payCashback(call, after);
      endReminders(call, after);
    }
  }
  after.signed_mark = signedEstimateHash(before, after);
  if (changes.services_break_up ?? changes.parts_break_up) after.estimate_invoice_link = printEstimate(call, after);
  bookParts(call, before, after);
  followUp(call, after);
  add(call, OrderStep, { order_id, order_status });
  return change(call, Order, after, {});
}

/** Replaces only the part lines of an order and calculates its amounts again. */
export function changeParts(call: Call, before: Order, parts_break_up: PartLine[]): Order {
  const splitLines = splitReturnedLines(parts_break_up, billedLines(call, before));
  const lines = redistributeDiscounts(call, { ...before, parts_break_up: chargeExceeded(call, before, splitLines) });
  const [labour, parts] = [lines.services_break_up, lines.parts_break_up].map((group = []) => totals(group));
  const sums = { labour_estimate: labour!.cost, parts_estimate: parts!.cost, total_invoice_amount: totals(linesOf(lines)).total };
  return changeOrder(call, before, { ...lines, ...sums });
}

/** Sends the customer a message about an order, by default the one for its status. */
export function tellCustomer(
  call: Call,
  { order_id, customer_id, order_status = '' }: Order,
  message = order_status,
  paid?: { amount?: number; receipts: string[] },
): void {
  notify(call, customer_id, message, () => composeMessage(call, message, { order_id, ...paid }));
}

/** Sends the customer the estimate of an order that was edited. Its status wouldn't tell them about changed items. */
export function sendEstimate(call: Call, { order_id, customer_id }: Order): void {
  notify(call, customer_id, 'CREATED', () => composeMessage(call, 'ESTIMATE', { order_id }));
}
