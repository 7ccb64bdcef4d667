import { formatAmount, formatExact, round } from '#rules/money/rounding';
import { partFilters } from './catalogue';
import { changes, creates, deletes, list, page, type Requests } from './engine/answers';
import { add, change, find, type Call } from './engine/call';
import { NamingRefusal, Refusal, UntranslatedRefusal } from './engine/errors';
import { among, contains, type Filter } from './engine/filters';
import { search } from './engine/search';
import { listOf, read, type RecordOf } from './engine/records';
import { utcNow } from './engine/times';
import { keepDocument } from './files';
import { languageOf } from './language';
import { columns, letterhead, notes, sums } from './printed';
import { openAccounts } from './ledgers';
import { withNumber, Part, partView } from './records/catalogue';
import { CreditNote, PurchaseOrder } from './records/purchases';
import { Vendor, VendorPrice } from './records/vendors';
import { move, stockOf } from './stock-entries';
import { rowsOf } from './stock-in';

type VendorPrice = RecordOf<typeof VendorPrice>;

const ofPart =
  (key: string): Filter<VendorPrice> =>
  (input, call) => {
    const matches = partFilters[key]!(input, call);
    return ({ part_id = 0 }) => matches(call.store.get(Part, part_id)!);
  };
const prices = search(VendorPrice, {
  vendor_id: among('vendor_id'),
  part_name: ofPart('part_name'),
  category_name: ofPart('category_name'),
});
const priceView = (price: VendorPrice, call: Call) => ({
  ...price,
  part_response: partView(find(call, Part, price.part_id), call),
  stock_master_response: stockOf(call, price.part_id),
});

/** Stores the agreed price of a part, replacing the previous one. */
export function storeVendorPrice(call: Call, garage_id: number, price: Partial<VendorPrice>): VendorPrice {
  const [previous] = call.store.all(VendorPrice, { garage_id, part_id: price.part_id, vendor_id: price.vendor_id });
  return previous ? change(call, VendorPrice, previous, price) : add(call, VendorPrice, { garage_id, ...price });
}

function agree(call: Call) {
  const { vendor_price_dto = [] } = read({ vendor_price_dto: listOf((price) => VendorPrice.read(price)) }, call.body);
  return call.garage_ids.flatMap((garage_id) => vendor_price_dto.map((price) => storeVendorPrice(call, garage_id, price)));
}

/** By part, the quantity in a purchase and how much of it was returned. */
function returnCounts(call: Call, purchase_order_id: number) {
  const counts = new Map<number, { part_id: number; total: number; returned: number }>();
  const countOf = (part_id = 0) => {
    const count = counts.get(part_id) ?? { part_id, total: 0, returned: 0 };
    counts.set(part_id, count);
    return count;
  };
  for (const { part_id, purchase_quantity = 0 } of rowsOf(call, purchase_order_id)) countOf(part_id).total += purchase_quantity;
  for (const { items = [] } of call.store.all(CreditNote, { purchase_order_id }))
    for (const { part_id, purchase_quantity = 0 } of items) countOf(part_id).returned += purchase_quantity;
  return counts;
}

/** Returns parts to the vendor and adds their price to the vendor's credit. */
function sendBack(call: Call): CreditNote {
  const input = CreditNote.read(call.body);
  const { purchase_order_id, vendor_name = '' } = {
    ...find(call, PurchaseOrder, input.purchase_order_id),
    ...find(call, Vendor, input.vendor_id),
  };
  const { items = [], total_amount = 0, tax_amount } = input;
  const counts = returnCounts(call, purchase_order_id);
  for (const { part_id = 0, part_name, purchase_quantity = 0 } of items) {
    const count = counts.get(part_id) ?? { total: 0, returned: 0 };
    if (purchase_quantity <= 0) throw new Refusal('One or more of the selected part has returned quantity not defined');
    count.returned = round(count.returned + purchase_quantity, 3);
    if (count.returned > count.total)
      throw new NamingRefusal("You can't return more of {{part}} than you bought", { part: part_name ?? '' });
  }
  if (!items.length) throw new UntranslatedRefusal('Invalid Returned items');
  for (const { part_id = 0, purchase_quantity = 0, purchase_price } of items)
    move(call, part_id, -purchase_quantity, { modified_by_type: 'CREDIT_NOTE', vendor_name, purchase_price });
  const vendor = find(call, Vendor, input.vendor_id);
  change(call, Vendor, vendor, { credit_amount: round((vendor.credit_amount ?? 0) + total_amount) });
  const [latest] = call.store.all(CreditNote, { garage_id: call.garage_ids[0] });
  const external_id = `VM-${latest ? Number(latest.external_id!.slice(3)) + 1 : 101}`;
  const rows = items.map(({ part_number, part_name, purchase_quantity, total_amount_return }) => [
    withNumber(part_number, part_name),
    formatExact(purchase_quantity),
    formatAmount(total_amount_return ?? 0),
  ]);
  const { t } = languageOf(call);
  const blocks = [
    letterhead(call, { date: utcNow(), vendor_id: input.vendor_id }),
    notes(call, [['Invoice number', rowsOf(call, purchase_order_id)[0]?.payment_reference_number]]),
    { columns: columns([t('Part')], [t('Qty'), t('Amount')]), rows },
    sums(call, ['Total', total_amount], [['Tax included', tax_amount]]),
  ];
  const pdf = keepDocument(call, `vendor-memo-${external_id}`, `${t('Credit note')} ${external_id}`, blocks);
  return add(call, CreditNote, { ...input, external_id, pdf });
}

export const vendors: Requests = {
  'GET oms/garage_vendor': list(search(Vendor)),
  'GET oms/garage_vendor/v2': page(
    'garage_vendors',
    search(Vendor, { vendor_name: contains('vendor_name'), vendor_ids: among('garage_vendor_id') }),
  ),
  'POST oms/garage_vendor': creates(Vendor),
  'PUT oms/garage_vendor/:id': changes(Vendor),
  'GET oms/vendor_price': page('content', prices, priceView, 100),
  'POST oms/vendor_price': agree,
  'DELETE oms/vendor_price/:id': deletes(VendorPrice),
  'GET oms/vendor_credit_note': page(
    'content',
    search(CreditNote, { vendor_id: among('vendor_id'), purchase_order_id: among('purchase_order_id') }),
  ),
  'POST oms/vendor_credit_note': sendBack,
  'GET oms/vendor_credit_note/return_quantity': (call) => {
    const { purchase_order_id } = find(call, PurchaseOrder, call.query['purchase_order_id']);
    return { item_count: [...returnCounts(call, purchase_order_id).values()] };
  },
  'GET oms/expense/vendor/due': page('vendor_due_responses', openAccounts),
};
