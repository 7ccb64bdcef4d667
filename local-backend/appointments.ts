import { changesAll, createsAll, list, page, unavailable, type Requests } from './engine/answers';
import { oldestFirst, search } from './engine/filters';
import { flag, kind, number, texts } from './engine/records';

const timeSlot = kind('time slot', 'time_slot_id', { ...texts('day_of_week start_time end_time'), slot_count: number, is_active: flag });

export const appointments = (): Requests => ({
  'POST oms/appointment': unavailable,
  'GET oms/appointment': page('appointments'),
  'GET oms/appointment/count': () => 0,
  'PUT oms/appointment/:id': unavailable,
  'PUT oms/appointment/:id/check_in': unavailable,
  'GET oms/time_slot/booking': list(),
  'GET oms/time_slot': list(oldestFirst(search(timeSlot))),
  'POST oms/time_slot/v1': createsAll(timeSlot),
  'PUT oms/time_slot/v1': changesAll(timeSlot),
});
