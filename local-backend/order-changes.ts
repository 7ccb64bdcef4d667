import { paidAmount } from '#rules/money/due';
import { hasIssuedParts } from '#rules/orders/allowed';
import { firstExcess, partedLines } from '#rules/orders/returned';
import { leaveBay } from './bays';
import { payCashback, takeCashback } from './cashback';
import { chargeExceeded } from './contracts';
import { countUse, sharedAnew } from './discount-codes';
import { markSigned, printEstimate } from './documents';
import { notify } from './engagement';
import { add, change, find, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { utcNow } from './engine/times';
import { letter } from './messages';
import { totals } from './money';
import { bookParts, withGarage } from './order-stock';
import { Appointment } from './records/appointments';
import { Inspection } from './records/inspections';
import { invoicesOf, makeVoid } from './records/invoices';
import { paidByInsurer } from './records/order-view';
import { BILLED, billedLines, IN_WORK, linesOf, Order, OrderStep, type PartLine, type ServiceLine } from './records/orders';
import { endReminders } from './reminders';

/** The statuses in which the vehicle can be fetched. */
const READY = ['VEHICLE_READY', ...BILLED];

/** The appointment and the inspection that led to an order, and its discount code, follow it. */
function followUp(call: Call, order: Order): void {
  const { order_id, order_status, appointment_id, inspection_id } = order;
  const isCancelled = order_status === 'CANCELLED';
  const booked = appointment_id ? find(call, Appointment, appointment_id) : undefined;
  if (booked && !isCancelled && !booked.order_id) change(call, Appointment, booked, { appointment_status: 'CONVERTED', order_id });
  const inspected = inspection_id ? find(call, Inspection, inspection_id) : undefined;
  const status = isCancelled ? 'REJECTED' : 'CONVERTED';
  if (inspected && (inspected.status !== status || inspected.order_id !== order_id))
    change(call, Inspection, inspected, { status, order_id });
  countUse(call, order);
}

/**
 * What came back stays on the bill, beside its return: taken off, its money would be given back twice. Its discount is for as many as were
 * billed.
 */
function checkReturned(call: Call, before: Order, after: Order): void {
  const billed = billedLines(call, before);
  const takesMore = (order: Order) => partedLines(linesOf(order), billed).length > linesOf(order).length;
  if (takesMore(after) && !takesMore(before))
    throw new Refusal('Some of this was returned meanwhile: its discount is for what was billed. Please open the order again.');
  const changed = firstExcess(billed, linesOf(after));
  const name = changed && ('part_id' in changed ? changed.part_name : (changed as ServiceLine).service_name);
  if (changed) throw new Refusal(`${name} was returned already: it stays as it was billed, only its quantity can be raised`);
  if (billed.length && !after.split_bill_enabled !== !before.split_bill_enabled)
    throw new Refusal('Items of this order were returned already: who pays for it stays as it was billed.');
}

/** Stores what changed in an order and what hangs on it: its parts in stock, its times, its history and its estimate. */
export function changeOrder(call: Call, before: Order, changes: Partial<Order>): Order {
  const { order_id } = before;
  const after = { ...before, ...changes };
  const { order_status = '' } = after;
  checkReturned(call, before, after);
  // the vehicle may have another insurer by now, whose money it isn't
  if (paidAmount(paidByInsurer(call, before))) after.insurance_company_id = before.insurance_company_id ?? after.insurance_company_id;
  if (order_status !== before.order_status) {
    if (!IN_WORK.includes(order_status)) leaveBay(call, before);
    if (!BILLED.includes(order_status)) takeCashback(call, before);
    if (order_status === 'CANCELLED') {
      if (hasIssuedParts(withGarage(call, before))) throw new Refusal('This Order has some issued parts please verify with parts manager.');
      // an order that was opened again still has its invoice
      makeVoid(call, invoicesOf(call, before));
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
  after.signed_mark = markSigned(before, after);
  if (changes.services_break_up ?? changes.parts_break_up) after.estimate_invoice_link = printEstimate(call, after);
  bookParts(call, before, after);
  followUp(call, after);
  add(call, OrderStep, { order_id, order_status });
  return change(call, Order, after, {});
}

/** Stores other part lines of an order, for those who change nothing else. What they cost follows. */
export function changeParts(call: Call, before: Order, parts_break_up: PartLine[]): Order {
  const parted = partedLines(parts_break_up, billedLines(call, before));
  const lines = sharedAnew(call, { ...before, parts_break_up: chargeExceeded(call, before, parted) });
  const [labour, parts] = [lines.services_break_up, lines.parts_break_up].map((some = []) => totals(some));
  const sums = { labour_estimate: labour!.cost, parts_estimate: parts!.cost, total_invoice_amount: totals(linesOf(lines)).total };
  return changeOrder(call, before, { ...lines, ...sums });
}

export function tellCustomer(
  call: Call,
  { order_id, customer_id, order_status = '' }: Order,
  name = order_status,
  paid?: { amount?: number; receipts: string[] },
): void {
  notify(call, customer_id, name, () => letter(call, name, { order_id, ...paid }));
}
