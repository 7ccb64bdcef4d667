import { changes, creates, list, page, type Requests } from './engine/answers';
import { add, change, find, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, oldestFirst, search } from './engine/filters';
import { flags, kind, numbers, read, text, texts, times, type RecordOf } from './engine/records';
import { utcNow } from './engine/times';
import { ofOrder } from './records/order-view';
import { IN_WORK, order, type Order } from './records/orders';

export const bay = kind('bay', 'bay_id', { name: text, ...flags('status busy') }, { current_job_card_number: text });

/** The time that an order spent in a bay. */
const stay = kind(
  'stay in a bay',
  'id',
  {},
  { ...numbers('bay_id order_id'), ...texts('job_card_number status'), ...times('check_in_time check_out_time') },
);
const stayView = ({ job_card_number, status, check_in_time, check_out_time }: RecordOf<typeof stay>) => ({
  ...{ job_card_number, status, check_in_time, check_out_time },
});

/** An order takes its place in a free bay. */
export function enterBay(call: Call, bay_id: number | undefined, { order_id, external_order_id }: Order): void {
  const found = find(call, bay, bay_id);
  if (found.busy || found.status === false) throw new Refusal('This bay is not free');
  const job_card_number = String(external_order_id);
  change(call, bay, found, { busy: true, current_job_card_number: job_card_number });
  add(call, stay, { bay_id: found.bay_id, order_id, job_card_number, status: 'IN_PROGRESS', check_in_time: utcNow() });
}

/** Frees the bay that an order stands in. */
export function leaveBay(call: Call, { order_id }: Order): void {
  const [running] = call.store.all(stay, { order_id, status: 'IN_PROGRESS' });
  if (!running) return;
  change(call, stay, running, { status: 'COMPLETED', check_out_time: utcNow() });
  change(call, bay, find(call, bay, running.bay_id), { busy: false, current_job_card_number: undefined });
}

/** An open order that stands nowhere waits with a token while no bay is free. */
function tokens(call: Call) {
  const one = find(call, order, call.query['order_id']);
  const stands = call.store.all(stay, { order_id: one.order_id, status: 'IN_PROGRESS' }).length > 0;
  const isFree = search(bay)(call).some(({ busy, status }) => !busy && status !== false);
  return stands || isFree || !IN_WORK.includes(one.order_status ?? '') ? [] : [{ token_id: one.order_id }];
}

export const bays: Requests = {
  'GET token/bay': list(oldestFirst(search(bay, { busy: among('busy'), status: among('status') }))),
  'POST token/bay': creates(bay),
  'PUT token/bay/:id': changes(bay),
  'POST token/bay/assign/:bay_id/:order_id/:job_card_number': ofOrder(
    (call, one) => enterBay(call, Number(call.params['bay_id']), one),
    ({ params }) => params['order_id'],
  ),
  'POST token/bay/switch': ofOrder(
    (call, one) => {
      leaveBay(call, one);
      enterBay(call, read(numbers('bay_id'), call.body).bay_id, one);
    },
    ({ body }) => read(numbers('order_id'), body).order_id,
  ),
  'GET token/bay/order': list((call) => {
    const { order_id } = find(call, order, call.query['order_id']);
    const stays = call.store.all(stay, { order_id, ...(call.query['active'] === 'true' && { status: 'IN_PROGRESS' }) });
    return stays.map((one) => ({ bay: find(call, bay, one.bay_id), bayUsageHistory: stayView(one) }));
  }),
  'GET token/bay_usage_history': page('content', search(stay, { bay_id: among('bay_id'), order_id: among('order_id') }), stayView),
  'GET token/token': page('content', tokens),
};
