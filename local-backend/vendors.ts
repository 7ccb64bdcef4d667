import { list, page, type Requests, unavailable } from './engine/answers';

export const vendors = (): Requests => ({
  'GET oms/garage_vendor': list(),
  'GET oms/garage_vendor/v2': page('garage_vendors'),
  'POST oms/garage_vendor': unavailable,
  'PUT oms/garage_vendor/:id': unavailable,
  'GET oms/vendor_price': page('content'),
  'POST oms/vendor_price': unavailable,
  'DELETE oms/vendor_price/:id': unavailable,
  'GET oms/vendor_credit_note': page('content'),
  'POST oms/vendor_credit_note': unavailable,
  'GET oms/vendor_credit_note/return_quantity': () => ({ item_count: [] }),
  'GET oms/expense/vendor/due': page('vendor_due_responses'),
});
