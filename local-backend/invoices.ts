import { list, nothing, page, type Requests, unavailable } from './engine/answers';

export const invoices = (): Requests => ({
  'POST oms/invoice': unavailable,
  'POST oms/invoice/split_bill': unavailable,
  'GET oms/invoice': nothing,
  'GET oms/invoice/v2': list(),
  'GET oms/invoice/void': unavailable,
  'GET oms/invoice/generate': unavailable,
  'GET oms/invoice/search': page('orders'),
  'GET oms/invoice/due/clear': page('orders'),
  'GET analytics/zip/invoice/sales/:g': unavailable,
  'GET oms/reminder_sticker': unavailable,
  'GET oms/vm/template': list(),
  'GET oms/template/custom': () => null,
  'POST oms/template/custom': unavailable,
});
