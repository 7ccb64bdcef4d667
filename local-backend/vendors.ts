import { changes, creates, list, page, unavailable, type Requests } from './engine/answers';
import { among, holds, search } from './engine/filters';
import { kind, number, texts } from './engine/records';

/** Other records call its id `vendor_id`. */
export const vendor = kind(
  'vendor',
  'garage_vendor_id',
  {
    ...texts('vendor_name email phone address street additional_street building_number additional_number neighbourhood city state'),
    ...texts('pin country_code pan tax_number group_tax_number'),
  },
  { credit_amount: number },
);

export const vendors = (): Requests => ({
  'GET oms/garage_vendor': list(search(vendor)),
  'GET oms/garage_vendor/v2': page(
    'garage_vendors',
    search(vendor, { vendor_name: holds('vendor_name'), vendor_ids: among('garage_vendor_id') }),
  ),
  'POST oms/garage_vendor': creates(vendor),
  'PUT oms/garage_vendor/:id': changes(vendor),
  'GET oms/vendor_price': page('content'),
  'POST oms/vendor_price': unavailable,
  'DELETE oms/vendor_price/:id': unavailable,
  'GET oms/vendor_credit_note': page('content'),
  'POST oms/vendor_credit_note': unavailable,
  'GET oms/vendor_credit_note/return_quantity': () => ({ item_count: [] }),
  'GET oms/expense/vendor/due': page('vendor_due_responses'),
});
