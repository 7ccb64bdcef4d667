import { list, page, type Requests, unavailable } from './engine/answers';

export const appointments = (): Requests => ({
  'POST oms/appointment': unavailable,
  'GET oms/appointment': page('appointments'),
  'GET oms/appointment/count': () => 0,
  'PUT oms/appointment/:id': unavailable,
  'PUT oms/appointment/:id/check_in': unavailable,
  'GET oms/time_slot/booking': list(),
  'GET oms/time_slot': list(),
  'POST oms/time_slot/v1': unavailable,
  'PUT oms/time_slot/v1': unavailable,
});
