import { changes, creates, list, nothing, page, type Requests, unavailable } from './engine/answers';
import type { Call } from './engine/call';
import { search } from './engine/filters';
import { flag, kind, number, text } from './engine/records';

export const cancelReason = kind('cancellation reason', 'id', { reason: text });
export const subStatus = kind('order sub-status', 'order_sub_status_id', {
  name: text,
  color: text,
  sequence_number: number,
  status: flag,
});

const bySequence = (call: Call) => search(subStatus)(call).sort((a, b) => (a.sequence_number ?? 0) - (b.sequence_number ?? 0));

export const orders = (): Requests => ({
  'POST oms/order/order': unavailable,
  'PUT oms/order/:id': unavailable,
  'PUT oms/order/:id/progress': unavailable,
  'PUT oms/order/:id/part_approval': unavailable,
  'PUT oms/order/sub_status': unavailable,
  'PUT oms/order/:id/tags': unavailable,
  'POST oms/order/:id/gate_pass': unavailable,
  'GET oms/order/:id/gate_pass': nothing,
  'GET oms/order/:id/technician_copy': () => '',
  'GET oms/order/search/v3': page('orders'),
  'GET oms/order/summary': page('content'),
  'GET oms/order/search': list(),
  'GET oms/order/search/history': page('orders'),
  'GET oms/order/search/group': page('orders'),
  'GET oms/order/delay': page('orders'),
  'GET oms/order/count': list(),
  'GET oms/order/due/v2': () => ({ total_due: 0, credit_total_due: 0 }),
  'GET oms/order/data': nothing,
  'GET oms/order_history/:id': list(),
  'GET oms/object/order/history': list(),
  'GET oms/order_internal_notes': list(),
  'POST oms/order_internal_notes': unavailable,
  'PUT oms/order_internal_notes/:id': unavailable,
  'GET oms/order_sub_status/all': list(bySequence),
  'GET oms/order_sub_status/active': list((call) => bySequence(call).filter(({ status }) => status)),
  'POST oms/order_sub_status': creates(subStatus),
  'PUT oms/order_sub_status/:id': changes(subStatus),
  'GET oms/cancel_reason': list(search(cancelReason)),
  'POST oms/cancel_reason': creates(cancelReason),
  'PUT oms/cancel_reason/:id': changes(cancelReason),
  'POST oms/order_return': unavailable,
  'GET oms/order_return': page('content'),
  'POST activity/user_activity/GLOBAL': unavailable,
  'GET activity/user_activity/GLOBAL': list(),
  'POST activity/user_activity/list': list(),
});
