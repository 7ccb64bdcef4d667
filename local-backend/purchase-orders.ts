import { list, page, type Requests } from './engine/answers';
import { add, change, find, garageOf, type Call } from './engine/call';
import { Refusal, UntranslatedRefusal } from './engine/errors';
import { among, type Filters } from './engine/filters';
import { search } from './engine/search';
import { read, texts } from './engine/records';
import { utcNow } from './engine/times';
import { keepDocument } from './files';
import { languageOf } from './language';
import { send } from './mail';
import { composeMessage } from './messages';
import { purchaseTable, costOf, letterhead, notes, sums } from './printed';
import { withNumber, Part } from './records/catalogue';
import { PurchaseOrder, StockPurchase } from './records/purchases';
import { Vendor } from './records/vendors';

const orderView = (purchaseOrder: PurchaseOrder, { store }: Call) => ({
  ...purchaseOrder,
  garage_vendor: purchaseOrder.vendor_id ? store.get(Vendor, purchaseOrder.vendor_id) : undefined,
});

function print(call: Call, { purchase_reference_number, vendor_id, date, items = [], comment }: PurchaseOrder): string {
  const printedItems = items.map(({ part_number, part_name, quantity, purchase_price: price }) => ({
    name: withNumber(part_number, part_name),
    quantity,
    price,
  }));
  const includesTax = items.some(({ purchase_tax_category_id }) => purchase_tax_category_id);
  const paysTax = includesTax || garageOf(call).is_tax_applicable;
  const { t } = languageOf(call);
  const taxNote = includesTax ? t('The prices include tax.') : t('The prices are without tax.');
  return keepDocument(call, `purchase-order-${purchase_reference_number}`, `${t('Purchase order')} ${purchase_reference_number}`, [
    letterhead(call, { date, vendor_id }),
    purchaseTable(call, printedItems),
    sums(call, ['Total', costOf(printedItems)]),
    notes(call, [
      ['', paysTax ? taxNote : ''],
      ['', comment],
    ]),
  ]);
}

function nextNumber({ store, garage_ids: [garage_id] }: Call): string {
  const [latest] = store.all(PurchaseOrder, { garage_id });
  return `PO-${latest ? Number(latest.purchase_reference_number!.slice(3)) + 1 : 1001}`;
}

/** Stores a purchase order with its number and its document. */
export function storePurchaseOrder(call: Call, input: Partial<PurchaseOrder>): PurchaseOrder {
  const { vendor_id } = input;
  if (vendor_id) find(call, Vendor, vendor_id);
  const purchaseOrder = add(call, PurchaseOrder, {
    status: 'CREATED',
    ...input,
    date: utcNow(),
    purchase_reference_number: nextNumber(call),
  });
  return vendor_id ? change(call, PurchaseOrder, purchaseOrder, { vendor_invoice_link: print(call, purchaseOrder) }) : purchaseOrder;
}

/**
 * Sends the purchase order to the vendor by mail, if the request says so. A vendor without an email address gets nothing, because text
 * messages aren't really sent.
 */
function notifyVendor(call: Call, { purchase_order_id: purchase_id, vendor_id }: PurchaseOrder, type: string): void {
  const email = call.query['is_notification_required'] === 'true' && vendor_id && find(call, Vendor, vendor_id).email;
  if (!email) return;
  const { text: data, papers } = composeMessage(call, type, { purchase_id });
  send(call, { channel: 'EMAIL', type, to: email, data, papers });
}

function create(call: Call) {
  const input = PurchaseOrder.read(call.body);
  find(call, Vendor, input.vendor_id);
  const purchaseOrder = storePurchaseOrder(call, input);
  notifyVendor(call, purchaseOrder, 'PURCHASE_PLANNED');
  return orderView(purchaseOrder, call);
}

/** Returns the purchase order if it is neither approved nor rejected yet. */
function findUndecided(call: Call): PurchaseOrder {
  const purchaseOrder = find(call, PurchaseOrder, call.params['id']);
  if (purchaseOrder.status === 'CREATED') return purchaseOrder;
  if (purchaseOrder.status === 'REJECTED') throw new Refusal('This purchase order has already been rejected');
  if (purchaseOrder.status === 'APPROVED') throw new Refusal('This purchase order has already been approved');
  throw new Refusal('This purchase order has already been stocked in');
}

function edit(call: Call) {
  const { order_id: _order, external_order_id: _number, ...changes } = PurchaseOrder.read(call.body);
  const changed = change(call, PurchaseOrder, findUndecided(call), changes);
  return orderView(change(call, PurchaseOrder, changed, { vendor_invoice_link: print(call, changed) }), call);
}

function decide(call: Call) {
  const { status = '', approval_comment } = read(texts('status approval_comment'), call.body);
  if (!['APPROVED', 'REJECTED'].includes(status)) throw new UntranslatedRefusal('A purchase order is approved or rejected');
  const { user_id: approved_by, display_name: approved_by_name } = call.user;
  const purchaseOrder = change(call, PurchaseOrder, findUndecided(call), { status, approval_comment, approved_by, approved_by_name });
  notifyVendor(call, purchaseOrder, status === 'APPROVED' ? 'PURCHASE_ORDER' : 'PURCHASE_REJECTED');
  return orderView(purchaseOrder, call);
}

function remove(call: Call): void {
  const { purchase_order_id, external_id } = findUndecided(call);
  if (external_id) throw new Refusal("This purchase order was sent to another system, so it can't be deleted");
  call.store.remove(purchase_order_id);
}

const filters: Filters<PurchaseOrder> = { status: among('status'), statuses: among('status'), vendor_id: among('vendor_id') };

export const purchaseOrders: Requests = {
  'POST oms/purchase_order': create,
  'PUT oms/purchase_order/:id': edit,
  'PUT oms/purchase_order/status/:id': decide,
  'DELETE oms/purchase_order/:id': remove,
  'GET oms/purchase_order/:id': (call) => orderView(find(call, PurchaseOrder, call.params['id']), call),
  'GET oms/purchase_order/v2': list(search(PurchaseOrder, filters), orderView),
  'GET oms/purchase_order/v3': page('purchase_order_responses', search(PurchaseOrder, filters), orderView),
  'GET oms/stock_purchase/part/:part_id': (call) => {
    const { part_id } = find(call, Part, call.params['part_id']);
    return call.store.all(StockPurchase, { part_id }).map(({ purchase_date, purchase_price, purchase_quantity, vendor_id = 0 }) => ({
      purchase_date,
      purchase_price,
      purchase_quantity,
      modified_by_type: 'SYSTEM',
      vendor_name: call.store.get(Vendor, vendor_id)?.vendor_name,
    }));
  },
};
