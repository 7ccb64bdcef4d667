import { list, page, type Requests } from './engine/answers';
import { add, change, find, garageOf, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, type Filters } from './engine/filters';
import { search } from './engine/search';
import { read, texts } from './engine/records';
import { utcNow } from './engine/times';
import { keepDocument } from './files';
import { languageOf } from './language';
import { send } from './mail';
import { letter } from './messages';
import { boughtItems, costOf, letterhead, notes, sums } from './printed';
import { numbered, part } from './records/catalogue';
import { purchaseOrder, stockPurchase, type PurchaseOrder } from './records/purchases';
import { vendor } from './records/vendors';

export const orderView = (one: PurchaseOrder, { store }: Call) => ({
  ...one,
  garage_vendor: one.vendor_id ? store.get(vendor, one.vendor_id) : undefined,
});

function print(call: Call, { purchase_reference_number, vendor_id, date, items = [], comment }: PurchaseOrder): string {
  const bought = items.map(({ part_number, part_name, quantity, purchase_price: price }) => ({
    name: numbered(part_number, part_name),
    quantity,
    price,
  }));
  const holdsTax = items.some(({ purchase_tax_category_id }) => purchase_tax_category_id);
  const paysTax = holdsTax || garageOf(call).is_tax_applicable;
  const { t } = languageOf(call);
  const aboutTax = holdsTax ? t('The prices include tax.') : t('The prices are without tax.');
  return keepDocument(call, `purchase-order-${purchase_reference_number}`, `${t('Purchase order')} ${purchase_reference_number}`, [
    letterhead(call, { date, vendor_id }),
    boughtItems(call, bought),
    sums(call, ['Total', costOf(bought)]),
    notes(call, [
      ['', paysTax ? aboutTax : ''],
      ['', comment],
    ]),
  ]);
}

function nextNumber({ store, garage_ids: [garage_id] }: Call): string {
  const [latest] = store.all(purchaseOrder, { garage_id });
  return `PO-${latest ? Number(latest.purchase_reference_number!.slice(3)) + 1 : 1001}`;
}

/** Files an order with its number and its document. */
export function file(call: Call, given: Partial<PurchaseOrder>): PurchaseOrder {
  const { vendor_id } = given;
  if (vendor_id) find(call, vendor, vendor_id);
  const one = add(call, purchaseOrder, { status: 'CREATED', ...given, date: utcNow(), purchase_reference_number: nextNumber(call) });
  return vendor_id ? change(call, purchaseOrder, one, { vendor_invoice_link: print(call, one) }) : one;
}

/** Sends the vendor a mail with the order, if the request says so. Text messages leave no garage, so a vendor without an address gets none. */
function tellVendor(call: Call, { purchase_order_id: purchase_id, vendor_id }: PurchaseOrder, type: string): void {
  const email = call.query['is_notification_required'] === 'true' && vendor_id && find(call, vendor, vendor_id).email;
  if (!email) return;
  const { text: data, papers } = letter(call, type, { purchase_id });
  send(call, { channel: 'EMAIL', type, to: email, data, papers });
}

function create(call: Call) {
  const given = purchaseOrder.read(call.body);
  find(call, vendor, given.vendor_id);
  const one = file(call, given);
  tellVendor(call, one, 'PURCHASE_PLANNED');
  return orderView(one, call);
}

/** An order that nobody decided on yet. */
function undecided(call: Call): PurchaseOrder {
  const one = find(call, purchaseOrder, call.params['id']);
  if (one.status === 'CREATED') return one;
  const state = one.status === 'REJECTED' ? 'rejected' : one.status === 'APPROVED' ? 'approved' : 'stocked in';
  throw new Refusal(`This purchase order is ${state} already`);
}

function edit(call: Call) {
  const { order_id: _order, external_order_id: _number, ...given } = purchaseOrder.read(call.body);
  const changed = change(call, purchaseOrder, undecided(call), given);
  return orderView(change(call, purchaseOrder, changed, { vendor_invoice_link: print(call, changed) }), call);
}

function decide(call: Call) {
  const { status = '', approval_comment } = read(texts('status approval_comment'), call.body);
  if (!['APPROVED', 'REJECTED'].includes(status)) throw new Refusal('A purchase order is approved or rejected');
  const { user_id: approved_by, display_name: approved_by_name } = call.user;
  const one = change(call, purchaseOrder, undecided(call), { status, approval_comment, approved_by, approved_by_name });
  tellVendor(call, one, status === 'APPROVED' ? 'PURCHASE_ORDER' : 'PURCHASE_REJECTED');
  return orderView(one, call);
}

function remove(call: Call): void {
  const { purchase_order_id, external_id } = undecided(call);
  if (external_id) throw new Refusal('Another system knows this purchase order: it stays');
  call.store.remove(purchase_order_id);
}

const filters: Filters<PurchaseOrder> = { status: among('status'), statuses: among('status'), vendor_id: among('vendor_id') };

export const purchaseOrders: Requests = {
  'POST oms/purchase_order': create,
  'PUT oms/purchase_order/:id': edit,
  'PUT oms/purchase_order/status/:id': decide,
  'DELETE oms/purchase_order/:id': remove,
  'GET oms/purchase_order/:id': (call) => orderView(find(call, purchaseOrder, call.params['id']), call),
  'GET oms/purchase_order/v2': list(search(purchaseOrder, filters), orderView),
  'GET oms/purchase_order/v3': page('purchase_order_responses', search(purchaseOrder, filters), orderView),
  'GET oms/stock_purchase/part/:part_id': (call) => {
    const { part_id } = find(call, part, call.params['part_id']);
    return call.store.all(stockPurchase, { part_id }).map(({ purchase_date, purchase_price, purchase_quantity, vendor_id = 0 }) => ({
      purchase_date,
      purchase_price,
      purchase_quantity,
      modified_by_type: 'SYSTEM',
      vendor_name: call.store.get(vendor, vendor_id)?.vendor_name,
    }));
  },
};
