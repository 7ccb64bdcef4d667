import { randomUUID } from 'node:crypto';
import { paidAmount } from '#rules/money/due';
import { priceRights } from '#rules/money/price-limits';
import { round } from '#rules/money/rounding';
import { splitBill } from '#rules/money/split';
import { awaitsParts, hasIssuedParts, isOwnDraft } from '#rules/orders/allowed';
import { printInvoice } from './documents';
import { hasRole, OWNER } from './engine/accounts';
import { page, type Requests } from './engine/answers';
import { add, change, checkSeen, type Call } from './engine/call';
import { ACCESS_DENIED, Refusal } from './engine/errors';
import { inLocalTime, since, until } from './engine/filters';
import { findable, lookThrough, refined, search } from './engine/search';
import { anything, type Audited, flag, numbers, read } from './engine/records';
import { zip } from './engine/zip';
import { keptFile, newFile } from './files';
import { languageOf } from './language';
import { ownAddress, send } from './mail';
import { madeLater } from './making';
import { checkFigures, totals } from './money';
import { changeOrder, tellCustomer } from './order-changes';
import { sortedOrders } from './order-lists';
import { withGarage } from './order-stock';
import { BILLED_AT, billedAt, Invoice, invoicesOf, makeVoid, nextInvoiceNumber } from './records/invoices';
import { ofOrder, orderView, paidByInsurer, sideOf } from './records/order-view';
import { BILLED, linesOf, Order } from './records/orders';
import { sticker } from './reminders';
import { Payment } from './records/payments';
import { documentTemplates } from './templates';

/** Keeps one invoice for each side of the bill: a later one takes the place of the former. */
function keepInvoice(call: Call, order: Order, values: Partial<Invoice>): Invoice {
  const { order_id, garage_id, services_break_up: labour_list, parts_break_up: parts_list } = order;
  const existing =
    invoicesOf(call, order).find(({ invoice_type }) => invoice_type === values.invoice_type) ??
    add(call, Invoice, { order_id, invoice_number: nextInvoiceNumber(call) });
  const { invoice_id, invoice_number, created_at, created_by, created_by_name } = existing;
  const itself = { invoice_id, invoice_number, created_at, created_by, created_by_name };
  // whoever corrects a bill without naming its day means the same one
  const invoice_date = values.invoice_date ?? billedAt(existing);
  const bill = { ...itself, garage_id, order_id, labour_list, parts_list, ...values, invoice_date };
  const paid_before = paidAmount(call.store.all(Payment, { order_id }));
  return change(call, Invoice, bill, { paid_before, invoice_link: printInvoice(call, order, bill) });
}

/** An adjustment rounds the bill, by 10 at most. A discount of the whole may stand beside the total, given by who has no limit. */
function checkBill({ user }: Call, order: Order, { adjustment = 0, discount = 0, total }: Partial<Invoice>): void {
  if (Math.abs(adjustment) > 10) throw new Refusal('An adjustment lies between -10 and 10');
  if (discount < 0) throw new Refusal('A discount must not be negative');
  if (discount && !priceRights(user).isFree) throw new Refusal('Discounts belong to the services and parts of the order');
  checkFigures(linesOf(order), total === undefined ? undefined : total - adjustment + discount);
}

/** Bills the whole order to its customer. It stays due until somebody completes it, even when it was paid in advance. */
function billOrder(call: Call, order: Order, input: Partial<Invoice> = {}): Order {
  checkBill(call, order, input);
  const whole = { ...order, split_bill_enabled: false };
  const { tax, total } = totals(linesOf(order));
  const sums = { gst_amount: tax, total, ...input, discount: input.discount ?? 0, adjustment: input.adjustment ?? 0 };
  const { invoice_id } = keepInvoice(call, whole, { ...sums, invoice_type: 'CUSTOMER' });
  makeVoid(
    call,
    invoicesOf(call, order).filter((bill) => bill.invoice_id !== invoice_id),
  );
  const links = { invoice_id, insurance_invoice_id: undefined, split_bill_enabled: false };
  return changeOrder(call, order, { order_status: 'PAYMENT_DUE', ...links });
}

/** Bills an order as it stands, without an editor before: a billed order states its total without the discounts, and these beside it. */
export function billAtOnce(call: Call, order: Order, input?: Partial<Invoice>): Order {
  const { total, discount } = totals(linesOf(order));
  return billOrder(call, { ...order, total_invoice_amount: round(total + discount) }, input);
}

/** Bills each side for its share; salvage and deductibles are the customer's. */
export function splitOrder(call: Call, one: Order, input: Partial<Invoice>): Order {
  const { salvage_charge: salvage, claim_charge: deductibles } = input;
  const { services_break_up = [], parts_break_up = [] } = one;
  const { chargesFit, ...sides } = splitBill(services_break_up, parts_break_up, { salvage, deductibles });
  if (!chargesFit) throw new Refusal('Salvage and Deductibles cannot be greater than Total Insurance amount');
  const [invoice_id, insurance_invoice_id] = (['CUSTOMER', 'INSURANCE'] as const).map((invoice_type) => {
    const { order, payable: total } = sides[invoice_type];
    const sums = { total, gst_amount: order.tax, discount: 0, adjustment: 0 };
    return keepInvoice(call, { ...one, split_bill_enabled: true }, { ...input, ...sums, invoice_type }).invoice_id;
  });
  // what an insurer paid for a former bill stays theirs
  for (const paid of paidByInsurer(call, one)) change(call, Payment, paid, { invoice_id: insurance_invoice_id });
  const links = { invoice_id, insurance_invoice_id, split_bill_enabled: true };
  return changeOrder(call, one, { order_status: 'PAYMENT_DUE', ...links });
}

export const STORED_AND_CHANGED = 'Your first try was stored, and the order has changed since. Please open it and look at it.';

/**
 * Why the sender can't change what is billed: that takes the right to edit invoices. Whoever wrote the bill may correct it until money comes
 * in for it, since they may never have got the answer.
 */
export function billError({ store, user }: Call, { order_id, order_status = '', invoice_id = 0 }: Order): string | undefined {
  if (!BILLED.includes(order_status) || hasRole(user, OWNER, 'EDIT_INVOICE')) return undefined;
  const bill = store.get(Invoice, invoice_id);
  if (bill?.updated_by !== user.user_id) return ACCESS_DENIED;
  const paid = paidAmount(store.all(Payment, { order_id }));
  return order_status === 'PAYMENT_DUE' && isOwnDraft(bill, paid, user.user_id) ? undefined : STORED_AND_CHANGED;
}

function postInvoice(
  call: Call,
  order: Order,
  input: Partial<Invoice>,
  bill: (...input: Parameters<typeof splitOrder>) => Order,
): Invoice[] {
  // whoever never got the answer sends it again
  const isKnown = input.uuid && invoicesOf(call, order).some(({ uuid }) => uuid === input.uuid);
  if (isKnown) return invoicesOf(call, order);
  checkSeen(order, call.body as Audited);
  if (order.order_status === 'CANCELLED') throw new Refusal('This order was cancelled');
  const error = billError(call, order);
  if (error) throw new Refusal(error);
  if (awaitsParts(withGarage(call, order))) throw new Refusal('All Parts must be issued to prepare invoice.');
  tellCustomer(call, bill(call, order, input));
  return invoicesOf(call, order);
}

/** The order becomes a cancelled one, with its parts back in stock. */
function voidInvoice(call: Call, order: Order): void {
  if (hasIssuedParts(withGarage(call, order))) throw new Refusal('This Invoice has some issued parts, please verify with parts manager.');
  changeOrder(call, order, { order_status: 'CANCELLED', cancel_reason: call.query['cancel_reason'] });
}

const customersBill = (bills: Invoice[]) => bills.find(({ invoice_type }) => invoice_type === 'CUSTOMER');
const bothBills = { is_invoice_notification: flag, invoice_data: anything };
const inBody = ({ body }: Call) => read(numbers('order_id'), body).order_id;
const inQuery = ({ query }: Call) => query['order_id'];

/** The newest documents, under new addresses. Whoever prints a bill hasn't written it. */
function printAgain(call: Call, order: Order): void {
  for (const bill of invoicesOf(call, order)) call.store.save(Invoice, { ...bill, invoice_link: printInvoice(call, order, bill) });
}

lookThrough(Invoice, 'is_void', 'order_id');
const inPeriod = refined(search(Invoice, { date_from: since(BILLED_AT, inLocalTime), date_to: until(BILLED_AT, inLocalTime) }), (bills) =>
  bills.filter(({ is_void }) => !is_void),
);

/** Orders by the day of their invoice, not by their own. */
const billed = findable(Order, (call) => {
  const { date_from, date_to, ...query } = call.query;
  const orders = sortedOrders.find({ ...call, query }).filter(({ invoice_id }) => invoice_id);
  if (!date_from && !date_to) return orders;
  const ids = new Set(inPeriod.find(call).map(({ order_id }) => order_id));
  return orders.filter(({ order_id }) => ids.has(order_id));
});

const insured = refined(billed, (orders) => orders.filter(({ insurance_invoice_id }) => insurance_invoice_id));
/** Orders that their insurer still has to pay for. */
const dueFromInsurers = (call: Call) => insured(call).filter((item) => sideOf(call, item, 'INSURANCE').due > 0);

const makeArchive = madeLater<{ invoice_ids: number[]; to: string; subject?: string }>('invoice archive', {
  make(call, { invoice_ids }) {
    const documents = call.store.read(Invoice, invoice_ids).flatMap(({ invoice_link = '' }) => keptFile(call, invoice_link) ?? []);
    // whoever knows the address may read it, so nobody can guess it
    return [newFile(call, `invoices-${randomUUID()}.zip`, 'application/zip', zip(documents))];
  },
  take(call, { to, subject }, links = []) {
    for (const data of links) send(call, { channel: 'EMAIL', type: 'INVOICES', to, subject, data });
  },
});

/** Mails the invoices of a period. */
function sendArchive(call: Call): void {
  const customer_id = Number(call.query['customerId']) || undefined;
  const invoice_ids = inPeriod
    .find(call)
    .filter(({ order_id }) => !customer_id || call.store.indexEntry(Order, order_id!)?.customer_id === customer_id)
    .map(({ invoice_id }) => invoice_id);
  if (!invoice_ids.length) throw new Refusal('There are no invoices in this period');
  const to = ownAddress(call);
  const { t, localDay } = languageOf(call);
  const { date_from, date_to } = call.query;
  const days = [...new Set([date_from, date_to])].flatMap((time) => (time ? localDay(time) : []));
  makeArchive(call, { invoice_ids, to, subject: `${t('Invoice archive')} ${days.join(' – ')}` });
}

export const invoices: Requests = {
  'POST oms/invoice': ofOrder((call, one) => customersBill(postInvoice(call, one, Invoice.read(call.body), billOrder)), inBody),
  'POST oms/invoice/split_bill': (call) => {
    const { is_invoice_notification: is_notification_required, invoice_data: body } = read(bothBills, call.body);
    const requested = { ...call, query: { is_notification_required: String(is_notification_required) }, body };
    return ofOrder((details, one) => postInvoice(details, one, Invoice.read(body), splitOrder), inBody)(requested);
  },
  'GET oms/invoice': ofOrder((call, one) => customersBill(invoicesOf(call, one)), inQuery),
  'GET oms/invoice/v2': ofOrder(invoicesOf, inQuery),
  'GET oms/invoice/void': ofOrder(voidInvoice, inQuery),
  'GET oms/invoice/generate': ofOrder(printAgain, inQuery),
  'GET oms/invoice/search': page('orders', billed, orderView),
  'GET oms/invoice/due/clear': page('orders', dueFromInsurers, orderView),
  'GET analytics/zip/invoice/sales/:g': sendArchive,
  'GET oms/reminder_sticker': sticker,
  ...documentTemplates,
};
