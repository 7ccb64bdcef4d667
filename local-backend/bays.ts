import { changes, creates, list, nothing, page, unavailable, type Requests } from './engine/answers';
import { zoneOf } from './engine/call';
import { among, oldestFirst, search } from './engine/filters';
import { asText, flags, kind, text, texts } from './engine/records';
import { utcNow, weekday } from './engine/times';

const bay = kind('bay', 'bay_id', { name: text, ...flags('status busy') }, { current_job_card_number: text });
const shift = kind('shift', 'shift_master_id', {
  ...texts('shift_name start_time end_time'),
  days: (given) => (Array.isArray(given) ? given.map(asText) : asText(given).split(',')),
});

export const bays = (): Requests => ({
  'GET token/bay': list(oldestFirst(search(bay, { busy: among('busy'), status: among('status') }))),
  'POST token/bay': creates(bay),
  'PUT token/bay/:id': changes(bay),
  'POST token/bay/assign/:bay_id/:order_id/:job_card_number': unavailable,
  'POST token/bay/switch': unavailable,
  'GET token/bay/order': list(),
  'GET token/bay_usage_history': page('content'),
  'GET token/token': page('content'),
  'GET oms/master/shift': list(search(shift)),
  'POST oms/master/shift': creates(shift),
  'PUT oms/master/shift/:id': changes(shift),
  'GET oms/master/shift/today': list((call) =>
    search(shift)(call).filter(({ days = [] }) => days.includes(weekday(utcNow(), zoneOf(call)))),
  ),
  'GET oms/shift/module': nothing,
  'POST oms/shift/module': unavailable,
  'PUT oms/shift/module/:id': unavailable,
  'GET oms/shift/module/history': page('content'),
  'POST oms/shift/denomination': unavailable,
  'GET oms/shift/denomination': nothing,
  'PUT oms/shift/denomination/:id': unavailable,
});
