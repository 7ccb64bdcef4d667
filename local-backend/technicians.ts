import type { WorkStatus } from '#backend/value-types';
import { WORKSHOP } from './access';
import { hasRole, OWNER } from './engine/accounts';
import { page, type Requests } from './engine/answers';
import { add, change, checkSeen, find, type Call } from './engine/call';
import { ACCESS_DENIED, Refusal } from './engine/errors';
import { ignored, listOf, number, numbers, read, record, texts } from './engine/records';
import { Customer, customerView } from './records/customers';
import { Assignment, PART, SERVICE } from './records/labour';
import { OPEN, Order, ordersIn, type Line } from './records/orders';
import { UserCar } from './records/vehicles';
import { workLogs } from './work-logs';

const openOrders = (call: Call) => ordersIn(call, ...OPEN).filter(({ order_type }) => order_type !== 'COUNTER_SALE');
/** The assignments of an order, without those of items that were removed from it. */
function assignmentsOf({ store }: Call, { order_id, services_break_up = [], parts_break_up = [] }: Order): Assignment[] {
  const services = new Set(services_break_up.map(({ service_id }) => service_id));
  const parts = new Set(parts_break_up.map(({ part_id }) => part_id));
  return store.all(Assignment, { order_id }).filter(({ item_type, item_id }) => (item_type === PART ? parts : services).has(item_id));
}

/**
 * Whether some lines of a service are done and others aren't. This happens if a package adds the service again after the technician has
 * finished it.
 */
const isPartlyDone = ({ services_break_up = [] }: Order, service_id: number | undefined) => {
  const lines = services_break_up.filter((line) => line.service_id === service_id);
  return lines.some(({ done }) => done) && lines.some(({ done }) => !done);
};

/**
 * The status of a part line. A part can have several lines but only one assignment, so after the work has begun, `done` decides for each
 * line.
 */
const partStatus = ({ done }: Line, status?: string) => (!status || status === 'ASSIGNED' ? status : done ? 'COMPLETED' : 'ASSIGNED');

/** An order with its lines as work items. `assigned_to` is null if the item was never assigned. */
function workView(order: Order, call: Call) {
  const existing = new Map(assignmentsOf(call, order).map((each) => [`${each.item_type} ${each.item_id}`, each]));
  const { order_id, external_order_id, created_at } = order;
  const owner = order.customer_id && call.store.get(Customer, order.customer_id);
  const workOn = (item_type: string, item_id: number | undefined, { done }: Line) => {
    const { user_ids, comment, status, hours, updated_at = created_at } = existing.get(`${item_type} ${item_id}`) ?? {};
    return { assigned_to: user_ids ?? null, comment, status, hours, done, updated_at };
  };
  return {
    order_id,
    external_order_id,
    created_at,
    user_info_response: owner ? customerView(owner, call) : undefined,
    user_vehicle_info_response: order.user_car_id ? call.store.get(UserCar, order.user_car_id) : undefined,
    service_assignment_dtos: order.services_break_up?.map((line) => {
      const { service_id, service_name, hours: allocated_hours } = line;
      const work = workOn(SERVICE, service_id, line);
      const isOpenAgain = work.status === 'COMPLETED' && !line.done && isPartlyDone(order, service_id);
      return { ...work, status: isOpenAgain ? 'ASSIGNED' : work.status, service_id, service_name, allocated_hours };
    }),
    part_assignment_dtos: order.parts_break_up?.map((line) => {
      const { part_id, part_name, quantity, part_stock_status } = line;
      const work = workOn(PART, part_id, line);
      return { ...work, status: partStatus(line, work.status), part_id, part_name, quantity, part_stock_status };
    }),
  };
}

/** The order in the query, or else the open orders in which the technician has work, if requested only work with this status. */
function assignedOrders(call: Call): Order[] {
  const { order_id, status, user_id = call.params['user_id'] } = call.query;
  if (order_id) return [find(call, Order, order_id)];
  const hasStatus = (order: Order, { item_type, item_id, status: stored }: Assignment) =>
    !status || status === (stored === 'COMPLETED' && item_type === SERVICE && isPartlyDone(order, item_id) ? 'ASSIGNED' : stored);
  const matches = (order: Order) => (work: Assignment) =>
    (!user_id || !!work.user_ids?.includes(Number(user_id))) && hasStatus(order, work);
  return openOrders(call).filter((openOrder) => (!user_id && !status) || assignmentsOf(call, openOrder).some(matches(openOrder)));
}

/**
 * Orders in which the technician has no work, so that they can help a colleague. Without a technician in the query, orders that aren't
 * assigned to anybody.
 */
const unassignedOrders = (call: Call) => {
  const user_id = Number(call.query['user_id']);
  return openOrders(call).filter((openOrder) =>
    assignmentsOf(call, openOrder).every(({ user_ids = [] }) => (user_id ? !user_ids.includes(user_id) : !user_ids.length)),
  );
};

const assignmentRequest = record({
  ...numbers('item_id hours'),
  ...texts('item_type comment updated_at'),
  user_ids: listOf(number),
  ...ignored('note'),
});

function assign(call: Call): void {
  const body = read({ order_id: number, order_servicing_detail_request: listOf(assignmentRequest), ...ignored('garage_id') }, call.body);
  const order = find(call, Order, body.order_id);
  const items = body.order_servicing_detail_request ?? [];
  const storedOf = ({ item_id, item_type }: Partial<Assignment>) =>
    call.store.all(Assignment, { order_id: order.order_id, item_id, item_type })[0];
  // checks all items before the first change, because an item can have several lines
  const mayAssign = hasRole(call.user, OWNER, ...WORKSHOP);
  const isSame = (some: number[] = [], others: number[] = []) => String(some.toSorted()) === String(others.toSorted());
  for (const item of items) {
    const stored = storedOf(item);
    if (stored) checkSeen(stored, item, call);
    // users without this right may still change hours and notes
    if (!mayAssign && !isSame(stored?.user_ids, item.user_ids)) throw new Refusal(ACCESS_DENIED);
  }
  for (const { item_id, item_type, updated_at: _seen, ...work } of items) {
    const stored = storedOf({ item_id, item_type });
    const initialStatus: WorkStatus | undefined = work.user_ids?.length ? 'ASSIGNED' : undefined;
    if (stored) change(call, Assignment, stored, { ...work, status: stored.status ?? initialStatus });
    else add(call, Assignment, { ...work, order_id: order.order_id, item_id, item_type, status: initialStatus });
  }
}

export const technicians: Requests = {
  'GET oms/assignment': page('technician_assignments', assignedOrders, workView),
  'GET oms/assignment/:user_id': page('technician_assignments', assignedOrders, workView),
  'GET oms/assignment/unassigned': page('technician_assignments', unassignedOrders, workView),
  'POST oms/assignment/v2': assign,
  ...workLogs,
};
