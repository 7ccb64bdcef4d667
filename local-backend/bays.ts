import type * as app from '#backend/bays';
import { GARAGE_PROPERTY_NAMES } from '#backend/garage-property-names';
import { list, page, type Requests } from './engine/answers';
import { add, change, find, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among } from './engine/filters';
import { oldestFirst, search } from './engine/search';
import { flag, defineRecord, numbers, read, text, texts, times, type RecordOf, type StoresAll } from './engine/records';
import { utcNow } from './engine/times';
import { storedProperty } from './garage-properties';
import { ofOrder } from './records/order-view';
import { IN_WORK, Order } from './records/orders';

/** Only the service sets whether a bay is occupied, because a client that changes the name may have outdated data. */
export const Bay = defineRecord('bay', 'bay_id', { name: text, status: flag }, { busy: flag, current_job_card_number: text }, [
  'name',
]) satisfies StoresAll<app.BayRequest>;

/** The period that an order spent in a bay. */
const Stay = defineRecord(
  'stay in a bay',
  'id',
  {},
  { ...numbers('bay_id order_id'), ...texts('job_card_number status'), ...times('check_in_time check_out_time') },
);
const stayView = ({ job_card_number, status, check_in_time, check_out_time }: RecordOf<typeof Stay>) => ({
  job_card_number,
  status,
  check_in_time,
  check_out_time,
});

const currentStay = (call: Call, { order_id }: Order) => call.store.all(Stay, { order_id, status: 'IN_PROGRESS' })[0];

/** Moves an order into a free bay. */
export function enterBay(call: Call, bay_id: number | undefined, order: Order): void {
  const { order_id, external_order_id, order_status = '' } = order;
  // an order whose work is done would never leave the bay again
  if (!IN_WORK.includes(order_status)) throw new Refusal("The work on this order is done, so it doesn't need a bay.");
  if (currentStay(call, order)) throw new Refusal('This order is already in a bay.');
  const bay = find(call, Bay, bay_id);
  if (bay.busy || bay.status === false) throw new Refusal('This bay is no longer free. Please choose another one.');
  const job_card_number = String(external_order_id);
  change(call, Bay, bay, { busy: true, current_job_card_number: job_card_number });
  add(call, Stay, { bay_id: bay.bay_id, order_id, job_card_number, status: 'IN_PROGRESS', check_in_time: utcNow() });
}

/** Frees the order's bay, if it is in one. */
export function leaveBay(call: Call, order: Order): void {
  const stay = currentStay(call, order);
  if (!stay) return;
  change(call, Stay, stay, { status: 'COMPLETED', check_out_time: utcNow() });
  change(call, Bay, find(call, Bay, stay.bay_id), { busy: false, current_job_card_number: undefined });
}

function switchBay(call: Call, order: Order): void {
  const { bay_id, old_bay_id } = read({ ...numbers('bay_id old_bay_id'), job_card_number: text }, call.body);
  if (currentStay(call, order)?.bay_id !== old_bay_id) throw new Refusal('A colleague has moved this order.');
  leaveBay(call, order);
  enterBay(call, bay_id, order);
}

/** Refuses another active bay if the garage has reached the maximum in its preferences. */
function checkLimit(call: Call): void {
  const limit = storedProperty(call, GARAGE_PROPERTY_NAMES.maximum_bay_allowed)?.property_value;
  const inUse = search(Bay)(call).filter(({ status }) => status).length;
  if (limit && inUse >= Number(limit)) throw new Refusal("The preferences don't allow another active bay.");
}

function createBay(call: Call) {
  const input = Bay.read(call.body);
  if (input.status) checkLimit(call);
  return add(call, Bay, { ...input, busy: false });
}

function updateBay(call: Call) {
  const stored = find(call, Bay, call.params['id']);
  const input = Bay.read(call.body);
  if (input.status && !stored.status) checkLimit(call);
  return change(call, Bay, stored, input);
}

/** Returns a waiting token for an open order without a bay, if no bay is free. */
function waitingTokens(call: Call) {
  const order = find(call, Order, call.query['order_id']);
  const isFree = search(Bay)(call).some(({ busy, status }) => !busy && status !== false);
  return currentStay(call, order) || isFree || !IN_WORK.includes(order.order_status ?? '') ? [] : [{ token_id: order.order_id }];
}

export const bays: Requests = {
  'GET token/bay': list(oldestFirst(search(Bay, { busy: among('busy'), status: among('status') }))),
  'POST token/bay': createBay,
  'PUT token/bay/:id': updateBay,
  'POST token/bay/assign/:bay_id/:order_id/:job_card_number': ofOrder(
    (call, order) => enterBay(call, Number(call.params['bay_id']), order),
    ({ params }) => params['order_id'],
  ),
  'POST token/bay/switch': ofOrder(switchBay, ({ body }) => read(numbers('order_id'), body).order_id),
  'GET token/bay/order': list((call) => {
    const { order_id } = find(call, Order, call.query['order_id']);
    const stays = call.store.all(Stay, { order_id, ...(call.query['active'] === 'true' && { status: 'IN_PROGRESS' }) });
    return stays.reverse().map((stay) => ({ bay: find(call, Bay, stay.bay_id), bayUsageHistory: stayView(stay) }));
  }),
  'GET token/bay_usage_history': page('content', search(Stay, { bay_id: among('bay_id'), order_id: among('order_id') }), stayView),
  'GET token/token': page('content', waitingTokens),
};
