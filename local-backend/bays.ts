import { GARAGE_PROPERTY_NAMES } from '#backend/garage-property-names';
import { list, page, type Requests } from './engine/answers';
import { add, change, find, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among } from './engine/filters';
import { oldestFirst, search } from './engine/search';
import { flag, kind, numbers, read, text, texts, times, type RecordOf } from './engine/records';
import { utcNow } from './engine/times';
import { storedProperty } from './garage-properties';
import { ofOrder } from './records/order-view';
import { IN_WORK, order, type Order } from './records/orders';

/** Whether a bay is taken is no client's to say: whoever edits its name knows only how it was before. */
export const bay = kind('bay', 'bay_id', { name: text, status: flag }, { busy: flag, current_job_card_number: text }, ['name']);

/** The time that an order spent in a bay. */
const stay = kind(
  'stay in a bay',
  'id',
  {},
  { ...numbers('bay_id order_id'), ...texts('job_card_number status'), ...times('check_in_time check_out_time') },
);
const stayView = ({ job_card_number, status, check_in_time, check_out_time }: RecordOf<typeof stay>) => ({
  job_card_number,
  status,
  check_in_time,
  check_out_time,
});

const runningStay = (call: Call, { order_id }: Order) => call.store.all(stay, { order_id, status: 'IN_PROGRESS' })[0];

/** An order takes its place in a free bay. */
export function enterBay(call: Call, bay_id: number | undefined, one: Order): void {
  const { order_id, external_order_id, order_status = '' } = one;
  // an order whose work is done would never leave the bay again
  if (!IN_WORK.includes(order_status)) throw new Refusal('The work on this order is done. It needs no bay.');
  if (runningStay(call, one)) throw new Refusal('This order stands in a bay already.');
  const found = find(call, bay, bay_id);
  if (found.busy || found.status === false) throw new Refusal('This bay is no longer free. Please choose another one.');
  const job_card_number = String(external_order_id);
  change(call, bay, found, { busy: true, current_job_card_number: job_card_number });
  add(call, stay, { bay_id: found.bay_id, order_id, job_card_number, status: 'IN_PROGRESS', check_in_time: utcNow() });
}

/** Frees the bay that an order stands in. */
export function leaveBay(call: Call, one: Order): void {
  const running = runningStay(call, one);
  if (!running) return;
  change(call, stay, running, { status: 'COMPLETED', check_out_time: utcNow() });
  change(call, bay, find(call, bay, running.bay_id), { busy: false, current_job_card_number: undefined });
}

function switchBay(call: Call, one: Order): void {
  const { bay_id, old_bay_id } = read({ ...numbers('bay_id old_bay_id'), job_card_number: text }, call.body);
  if (runningStay(call, one)?.bay_id !== old_bay_id) throw new Refusal('Somebody else has moved this order meanwhile.');
  leaveBay(call, one);
  enterBay(call, bay_id, one);
}

/** Refuses a further bay in use once the garage has as many as its owner allows. */
function checkLimit(call: Call): void {
  const limit = storedProperty(call, GARAGE_PROPERTY_NAMES.maximum_bay_allowed)?.property_value;
  const inUse = search(bay)(call).filter(({ status }) => status).length;
  if (limit && inUse >= Number(limit)) throw new Refusal('The preferences allow no further active bay.');
}

function createBay(call: Call) {
  const given = bay.read(call.body);
  if (given.status) checkLimit(call);
  return add(call, bay, { ...given, busy: false });
}

function updateBay(call: Call) {
  const stored = find(call, bay, call.params['id']);
  const given = bay.read(call.body);
  if (given.status && !stored.status) checkLimit(call);
  return change(call, bay, stored, given);
}

/** An open order that stands nowhere waits with a token while no bay is free. */
function tokens(call: Call) {
  const one = find(call, order, call.query['order_id']);
  const isFree = search(bay)(call).some(({ busy, status }) => !busy && status !== false);
  return runningStay(call, one) || isFree || !IN_WORK.includes(one.order_status ?? '') ? [] : [{ token_id: one.order_id }];
}

export const bays: Requests = {
  'GET token/bay': list(oldestFirst(search(bay, { busy: among('busy'), status: among('status') }))),
  'POST token/bay': createBay,
  'PUT token/bay/:id': updateBay,
  'POST token/bay/assign/:bay_id/:order_id/:job_card_number': ofOrder(
    (call, one) => enterBay(call, Number(call.params['bay_id']), one),
    ({ params }) => params['order_id'],
  ),
  'POST token/bay/switch': ofOrder(switchBay, ({ body }) => read(numbers('order_id'), body).order_id),
  'GET token/bay/order': list((call) => {
    const { order_id } = find(call, order, call.query['order_id']);
    const stays = call.store.all(stay, { order_id, ...(call.query['active'] === 'true' && { status: 'IN_PROGRESS' }) });
    return stays.reverse().map((one) => ({ bay: find(call, bay, one.bay_id), bayUsageHistory: stayView(one) }));
  }),
  'GET token/bay_usage_history': page('content', search(stay, { bay_id: among('bay_id'), order_id: among('order_id') }), stayView),
  'GET token/token': page('content', tokens),
};
