import { list, nothing, page, type Requests, unavailable } from './engine/answers';

export const bays = (): Requests => ({
  'GET token/bay': list(),
  'POST token/bay': unavailable,
  'PUT token/bay/:id': unavailable,
  'POST token/bay/assign/:bay_id/:order_id/:job_card_number': unavailable,
  'POST token/bay/switch': unavailable,
  'GET token/bay/order': list(),
  'GET token/bay_usage_history': page('content'),
  'GET token/token': page('content'),
  'GET oms/master/shift': list(),
  'POST oms/master/shift': unavailable,
  'PUT oms/master/shift/:id': unavailable,
  'GET oms/master/shift/today': list(),
  'GET oms/shift/module': nothing,
  'POST oms/shift/module': unavailable,
  'PUT oms/shift/module/:id': unavailable,
  'GET oms/shift/module/history': page('content'),
  'POST oms/shift/denomination': unavailable,
  'GET oms/shift/denomination': nothing,
  'PUT oms/shift/denomination/:id': unavailable,
});
