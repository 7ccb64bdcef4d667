import { partFilters } from './catalogue';
import { changes, creates, deletes, list, page, unavailable, type Requests } from './engine/answers';
import { add, change, find, type Call } from './engine/call';
import { among, holds, search, type Filter } from './engine/filters';
import { listOf, read, type RecordOf } from './engine/records';
import { vendorDues } from './ledgers';
import { part, partView } from './records/catalogue';
import { vendor, vendorPrice } from './records/vendors';
import { stockOf } from './shelf';

type VendorPrice = RecordOf<typeof vendorPrice>;

const ofPart =
  (key: string): Filter<VendorPrice> =>
  (given, call) => {
    const fits = partFilters[key]!(given, call);
    return ({ part_id = 0 }) => fits(call.store.get(part, part_id)!);
  };
const prices = search(vendorPrice, {
  vendor_id: among('vendor_id'),
  part_name: ofPart('part_name'),
  category_name: ofPart('category_name'),
});
const priceView = (price: VendorPrice, call: Call) => ({
  ...price,
  part_response: partView(find(call, part, price.part_id), call),
  stock_master_response: stockOf(call, price.part_id),
});

/** A second price for a part replaces the first. */
export function agreeWithVendor(call: Call, garage_id: number, price: Partial<VendorPrice>): VendorPrice {
  const [former] = call.store.all(vendorPrice, { garage_id, part_id: price.part_id, vendor_id: price.vendor_id });
  return former ? change(call, vendorPrice, former, price) : add(call, vendorPrice, { garage_id, ...price });
}

function agree(call: Call) {
  const { vendor_price_dto = [] } = read({ vendor_price_dto: listOf((price) => vendorPrice.read(price)) }, call.body);
  return call.garage_ids.flatMap((garage_id) => vendor_price_dto.map((price) => agreeWithVendor(call, garage_id, price)));
}

export const vendors: Requests = {
  'GET oms/garage_vendor': list(search(vendor)),
  'GET oms/garage_vendor/v2': page(
    'garage_vendors',
    search(vendor, { vendor_name: holds('vendor_name'), vendor_ids: among('garage_vendor_id') }),
  ),
  'POST oms/garage_vendor': creates(vendor),
  'PUT oms/garage_vendor/:id': changes(vendor),
  'GET oms/vendor_price': page('content', prices, priceView, 100),
  'POST oms/vendor_price': agree,
  'DELETE oms/vendor_price/:id': deletes(vendorPrice),
  'GET oms/vendor_credit_note': page('content'),
  'POST oms/vendor_credit_note': unavailable,
  'GET oms/vendor_credit_note/return_quantity': () => ({ item_count: [] }),
  'GET oms/expense/vendor/due': page('vendor_due_responses', vendorDues),
};
