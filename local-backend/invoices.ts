import { randomUUID } from 'node:crypto';
import { text } from '#core/words/text';
import { paidAmount } from '#rules/money/due';
import { priceRights } from '#rules/money/price-limits';
import { round } from '#rules/money/rounding';
import { splitBill } from '#rules/money/split';
import { awaitsParts, hasIssuedParts, isOwnDraft } from '#rules/orders/allowed';
import { printInvoice } from './documents';
import { hasRole, OWNER } from './engine/accounts';
import { page, type Requests } from './engine/answers';
import { add, change, checkSeen, type Call } from './engine/call';
import { ACCESS_DENIED, Refusal, UntranslatedRefusal } from './engine/errors';
import { inLocalTime, since, until } from './engine/filters';
import { findable, addToIndex, refineRows, search } from './engine/search';
import { anything, type Audited, flag, numbers, read } from './engine/records';
import { zip } from './engine/zip';
import { findFile, newFile } from './files';
import { languageOf } from './language';
import { ownAddress, send } from './mail';
import { inBackground } from './background-files';
import { checkFigures, totals } from './money';
import { changeOrder, tellCustomer } from './order-changes';
import { sortedOrders } from './order-lists';
import { withGarage } from './order-stock';
import { BILLED_AT, billedAt, Invoice, invoicesOf, voidInvoices, nextInvoiceNumber } from './records/invoices';
import { ofOrder, orderView, paidByInsurer, amountsOfSide } from './records/order-view';
import { BILLED, linesOf, Order } from './records/orders';
import { createSticker } from './reminders';
import { Payment } from './records/payments';
import { documentTemplates } from './templates';

/** Stores the invoice for the customer or the insurer. It replaces an existing one and keeps its number. */
function keepInvoice(call: Call, order: Order, values: Partial<Invoice>): Invoice {
  const { order_id, garage_id, services_break_up: labour_list, parts_break_up: parts_list } = order;
  const existing =
    invoicesOf(call, order).find(({ invoice_type }) => invoice_type === values.invoice_type) ??
    add(call, Invoice, { order_id, invoice_number: nextInvoiceNumber(call) });
  const { invoice_id, invoice_number, created_at, created_by, created_by_name } = existing;
  const identity = { invoice_id, invoice_number, created_at, created_by, created_by_name };
  // a corrected invoice keeps its date, unless the request contains a new one
  const invoice_date = values.invoice_date ?? billedAt(existing);
  const bill = { ...identity, garage_id, order_id, labour_list, parts_list, ...values, invoice_date };
  const paid_before = paidAmount(call.store.all(Payment, { order_id }));
  return change(call, Invoice, bill, { paid_before, invoice_link: printInvoice(call, order, bill) });
}

/** The adjustment rounds the total, by 10 at most. Only users without price limits may give a discount on the whole invoice. */
function checkBill({ user }: Call, order: Order, { adjustment = 0, discount = 0, total }: Partial<Invoice>): void {
  if (Math.abs(adjustment) > 10) throw new UntranslatedRefusal('An adjustment must be between -10 and 10');
  if (discount < 0) throw new UntranslatedRefusal('A discount must not be negative');
  if (discount && !priceRights(user).isUnlimited)
    throw new Refusal('You can give discounts on services and parts, but not on the whole invoice');
  checkFigures(linesOf(order), total === undefined ? undefined : total - adjustment + discount);
}

/** Bills the whole order to its customer. It stays due until a user completes it, even if it was paid in advance. */
function billOrder(call: Call, order: Order, input: Partial<Invoice> = {}): Order {
  checkBill(call, order, input);
  const unsplitOrder = { ...order, split_bill_enabled: false };
  const { tax, total } = totals(linesOf(order));
  const sums = { gst_amount: tax, total, ...input, discount: input.discount ?? 0, adjustment: input.adjustment ?? 0 };
  const { invoice_id } = keepInvoice(call, unsplitOrder, { ...sums, invoice_type: 'CUSTOMER' });
  voidInvoices(
    call,
    invoicesOf(call, order).filter((bill) => bill.invoice_id !== invoice_id),
  );
  const links = { invoice_id, insurance_invoice_id: undefined, split_bill_enabled: false };
  return changeOrder(call, order, { order_status: 'PAYMENT_DUE', ...links });
}

/** Bills an order without opening the invoice editor. A billed order's `total_invoice_amount` is the total before discounts. */
export function billAtOnce(call: Call, order: Order, input?: Partial<Invoice>): Order {
  const { total, discount } = totals(linesOf(order));
  return billOrder(call, { ...order, total_invoice_amount: round(total + discount) }, input);
}

/** Bills the customer and the insurer for their shares. The customer pays salvage and deductibles. */
export function splitOrder(call: Call, billedOrder: Order, input: Partial<Invoice>): Order {
  const { salvage_charge: salvage, claim_charge: deductibles } = input;
  const { services_break_up = [], parts_break_up = [] } = billedOrder;
  const { chargesFit, ...sides } = splitBill(services_break_up, parts_break_up, { salvage, deductibles });
  if (!chargesFit) throw new Refusal('Salvage and deductibles cannot be greater than the total insurance amount');
  const [invoice_id, insurance_invoice_id] = (['CUSTOMER', 'INSURANCE'] as const).map((invoice_type) => {
    const { order, payable: total } = sides[invoice_type];
    const sums = { total, gst_amount: order.tax, discount: 0, adjustment: 0 };
    return keepInvoice(call, { ...billedOrder, split_bill_enabled: true }, { ...input, ...sums, invoice_type }).invoice_id;
  });
  // the insurer's payments for a previous invoice count for the new one
  for (const payment of paidByInsurer(call, billedOrder)) change(call, Payment, payment, { invoice_id: insurance_invoice_id });
  const links = { invoice_id, insurance_invoice_id, split_bill_enabled: true };
  return changeOrder(call, billedOrder, { order_status: 'PAYMENT_DUE', ...links });
}

export const STORED_AND_CHANGED = text('Your first attempt was saved, and the order has changed since. Please open it and check it.');

/**
 * Returns why the user may not change a billed order, or undefined if they may. Changes require the right to edit invoices. Without it, the
 * author of the invoice may correct it until a payment is received, because the response to the first attempt may have been lost.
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
  // a client that didn't receive the response repeats the request
  const isRepeated = input.uuid && invoicesOf(call, order).some(({ uuid }) => uuid === input.uuid);
  if (isRepeated) return invoicesOf(call, order);
  checkSeen(order, call.body as Audited);
  if (order.order_status === 'CANCELLED') throw new Refusal('This order was cancelled');
  const error = billError(call, order);
  if (error) throw new Refusal(error);
  if (awaitsParts(withGarage(call, order))) throw new Refusal('All Parts must be issued to prepare invoice.');
  tellCustomer(call, bill(call, order, input));
  return invoicesOf(call, order);
}

/** Cancels the order as well, which returns its parts to stock. */
function voidInvoice(call: Call, order: Order): void {
  if (hasIssuedParts(withGarage(call, order))) throw new Refusal('This Invoice has some issued parts, please verify with parts manager.');
  changeOrder(call, order, { order_status: 'CANCELLED', cancel_reason: call.query['cancel_reason'] });
}

const findCustomerInvoice = (bills: Invoice[]) => bills.find(({ invoice_type }) => invoice_type === 'CUSTOMER');
const splitBillMembers = { is_invoice_notification: flag, invoice_data: anything };
const orderIdInBody = ({ body }: Call) => read(numbers('order_id'), body).order_id;
const orderIdInQuery = ({ query }: Call) => query['order_id'];

/** Creates the documents again, with new addresses. The user doesn't count as the invoice's author. */
function printAgain(call: Call, order: Order): void {
  for (const bill of invoicesOf(call, order)) call.store.save(Invoice, { ...bill, invoice_link: printInvoice(call, order, bill) });
}

addToIndex(Invoice, 'is_void', 'order_id');
const findInPeriod = refineRows(
  search(Invoice, { date_from: since(BILLED_AT, inLocalTime), date_to: until(BILLED_AT, inLocalTime) }),
  (bills) => bills.filter(({ is_void }) => !is_void),
);

/** Orders, filtered by the date of their invoice instead of their own. */
const findBilledOrders = findable(Order, (call) => {
  const { date_from, date_to, ...query } = call.query;
  const orders = sortedOrders.find({ ...call, query }).filter(({ invoice_id }) => invoice_id);
  if (!date_from && !date_to) return orders;
  const ids = new Set(findInPeriod.find(call).map(({ order_id }) => order_id));
  return orders.filter(({ order_id }) => ids.has(order_id));
});

const findInsured = refineRows(findBilledOrders, (orders) => orders.filter(({ insurance_invoice_id }) => insurance_invoice_id));
/** Orders that their insurer still has to pay for. */
const dueFromInsurers = (call: Call) => findInsured(call).filter((item) => amountsOfSide(call, item, 'INSURANCE').due > 0);

const createArchive = inBackground<{ invoice_ids: number[]; to: string; subject?: string }>('invoice archive', {
  generate(call, { invoice_ids }) {
    const documents = call.store.read(Invoice, invoice_ids).flatMap(({ invoice_link = '' }) => findFile(call, invoice_link) ?? []);
    // everybody who knows the address can open the archive, so it must be impossible to guess
    return [newFile(call, `invoices-${randomUUID()}.zip`, 'application/zip', zip(documents))];
  },
  storeResult(call, { to, subject }, links = []) {
    for (const data of links) send(call, { channel: 'EMAIL', type: 'INVOICES', to, subject, data });
  },
});

/** Sends an archive of the invoices in a period by email. */
function sendArchive(call: Call): void {
  const customer_id = Number(call.query['customerId']) || undefined;
  const invoice_ids = findInPeriod
    .find(call)
    .filter(({ order_id }) => !customer_id || call.store.indexEntry(Order, order_id!)?.customer_id === customer_id)
    .map(({ invoice_id }) => invoice_id);
  if (!invoice_ids.length) throw new Refusal('There are no invoices in this period');
  const to = ownAddress(call);
  const { t, localDay } = languageOf(call);
  const { date_from, date_to } = call.query;
  const days = [...new Set([date_from, date_to])].flatMap((time) => (time ? localDay(time) : []));
  createArchive(call, { invoice_ids, to, subject: `${t('Invoice archive')} ${days.join(' – ')}` });
}

export const invoices: Requests = {
  'POST oms/invoice': ofOrder(
    (call, order) => findCustomerInvoice(postInvoice(call, order, Invoice.read(call.body), billOrder)),
    orderIdInBody,
  ),
  'POST oms/invoice/split_bill': (call) => {
    const { is_invoice_notification: is_notification_required, invoice_data: body } = read(splitBillMembers, call.body);
    const requested = { ...call, query: { is_notification_required: String(is_notification_required) }, body };
    return ofOrder((orderCall, order) => postInvoice(orderCall, order, Invoice.read(body), splitOrder), orderIdInBody)(requested);
  },
  'GET oms/invoice': ofOrder((call, order) => findCustomerInvoice(invoicesOf(call, order)), orderIdInQuery),
  'GET oms/invoice/v2': ofOrder(invoicesOf, orderIdInQuery),
  'GET oms/invoice/void': ofOrder(voidInvoice, orderIdInQuery),
  'GET oms/invoice/generate': ofOrder(printAgain, orderIdInQuery),
  'GET oms/invoice/search': page('orders', findBilledOrders, orderView),
  'GET oms/invoice/due/clear': page('orders', dueFromInsurers, orderView),
  'GET analytics/zip/invoice/sales/:g': sendArchive,
  'GET oms/reminder_sticker': createSticker,
  ...documentTemplates,
};
