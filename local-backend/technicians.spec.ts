/*
 * Sends assignment and work log requests as a garage owner and as a technician and checks what
 * orders and logs hold afterwards. The tests share one backend, both sign-ins and a list of orders
 * that is loaded before the first test, so changes made by one test are still there in the next. A
 * technician can have one running log at a time, so a test that starts one also has to end it, or
 * a later start is refused.
 */
import { expect, test } from 'vitest';
import type { ActivityLog, CurrentActivitySummary, TechnicianAssignment, WorkLogGroup } from '#backend/technicians';
import { startForTest } from './engine/testing';
import type { orderView } from './records/order-view';

type Order = ReturnType<typeof orderView>;
const { ask, signIn } = startForTest();
const owner = await signIn('anita');
const worker = await signIn('suresh');
const asOwner = <T>(address: string, body?: object) => ask<T>(address, body, owner.headers);
/**
 * Adds garage_id to a body but leaves a request without a body as it is. A garage_id in the body
 * itself takes precedence.
 */
const asWorker = <T>(address: string, body?: object) => ask<T>(address, body && { garage_id: 1, ...body }, worker.headers);
const { user_id } = worker;

const { body: found } = await asOwner<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1&statuses=CREATED');
const { order_id, services_break_up = [] } = found.orders.find((order) => order.services_break_up?.length)!;
const { service_id: item_id } = services_break_up[0]!;
/**
 * Reads the item again on each call, so that the checks see the stored state. The query names the
 * order, so the answer holds just that one.
 */
const work = async () => {
  const { body } = await asWorker<{ technician_assignments: TechnicianAssignment[] }>(
    `GET oms/assignment?garage_id=1&order_id=${order_id}`,
  );
  return body.technician_assignments[0]!.service_assignment_dtos!.find((assignment) => assignment.service_id === item_id)!;
};

test('a technician completes an assigned item, and can only work on one at a time', async () => {
  // work on another day doesn't count today
  const summary = `GET oms/activity_log/current_activity_summary?garage_id=1&user_ids=${user_id}`;
  const today = async () => (await asWorker<CurrentActivitySummary[]>(summary)).body;
  const before = await today();
  expect(before).toMatchObject([{ user_id }]);
  // Null means that nobody was ever assigned, so the item has no status that the assignment below
  // would have to keep, and it becomes ASSIGNED.
  expect((await work()).assigned_to).toBeNull();
  const item = { item_id, item_type: 'SERVICE', user_ids: [user_id], hours: 2, comment: 'Careful', note: '' };
  await asOwner('POST oms/assignment/v2', { order_id, garage_id: 1, order_servicing_detail_request: [item] });
  expect(await work()).toMatchObject({ assigned_to: [user_id], hours: 2, comment: 'Careful', status: 'ASSIGNED' });

  const log = { user_id, user_name: 'Suresh', type: 'SERVICE', order_id, item_id, is_active: true, end_time: null };
  const { body: running } = await asWorker<ActivityLog>('POST oms/activity_log', { ...log, start_time: '2026-01-05T06:00:00' });
  expect((await work()).status).toBe('IN_PROGRESS');
  // The first log still has no end, so a second one can't start.
  expect((await asWorker('POST oms/activity_log', log)).status).toBe(400);

  // from a device with a wrong clock
  const tooEarly = { user_id, type: 'GENERAL', start_time: '2026-01-05T05:00:00', end_time: '2026-01-05T05:00:00' };
  // This end is an hour before the running log began at 06:00. Stopping and switching must both
  // refuse it, or the duration would be negative.
  expect((await asWorker(`PUT oms/activity_log/${running.id}`, tooEarly)).status).toBe(400);
  expect((await asWorker(`PUT oms/activity_log/switch/${running.id}`, tooEarly)).status).toBe(400);

  // In a switch, is_completed refers to the work that is being left, not to the general work that
  // begins.
  const general = { user_id, type: 'GENERAL', is_active: true, is_completed: true, start_time: '2026-01-05T07:30:00', end_time: null };
  const { body: next } = await asWorker<ActivityLog>(`PUT oms/activity_log/switch/${running.id}`, general);
  expect(await work()).toMatchObject({ status: 'COMPLETED', done: true });
  const { body: now } = await asWorker<{ technician_activity_logs: ActivityLog[] }>(
    `GET oms/activity_log?garage_id=1&status=true&user_id=${user_id}`,
  );
  expect(now.technician_activity_logs.map(({ id }) => id)).toEqual([next.id]);
  const { body: groups } = await asWorker<WorkLogGroup[]>(`GET oms/activity_log/service_group?order_id=${order_id}`);
  // The switch ended the service log when the next one started, and 06:00 to 07:30 is 90 minutes.
  expect(groups).toMatchObject([{ service_id: item_id, total_time: 90, user_id: String(user_id) }]);

  // Without this, the technician would still be busy, and logs that later tests start would be
  // refused.
  await asWorker(`PUT oms/activity_log/${next.id}`, { user_id, is_active: false, log_out: true, end_time: '2026-01-05T08:00:00' });
  expect(await today()).toEqual(before);
});

test('an assignment is refused if a colleague has assigned the work since the order was loaded', async () => {
  const order = found.orders.find((each) => each.order_id !== order_id && (each.services_break_up?.length ?? 0) > 1)!;
  const lines = async () => {
    const address = `GET oms/assignment?garage_id=1&order_id=${order.order_id}`;
    const { body } = await asOwner<{ technician_assignments: TechnicianAssignment[] }>(address);
    return body.technician_assignments[0]!.service_assignment_dtos!;
  };
  // Sends each item with the updated_at of an earlier read. The backend compares it with the
  // stored assignment to notice that somebody else was faster.
  const assign = async (read: Awaited<ReturnType<typeof lines>>, id: number) => {
    const items = read.map(({ service_id, updated_at }) => ({ item_id: service_id, item_type: 'SERVICE', user_ids: [id], updated_at }));
    return (await asOwner('POST oms/assignment/v2', { order_id: order.order_id, garage_id: 1, order_servicing_detail_request: items }))
      .status;
  };
  const unassigned = await lines();
  // A line without a stored assignment shows the creation time of the order as updated_at, and
  // there is nothing to compare it with. Once the assignments exist, the same read is outdated, so
  // the owner gets 412.
  expect(await assign(unassigned, user_id)).toBe(200);
  expect(await assign(unassigned, owner.user_id)).toBe(412);
  const assignedLines = await lines();
  // The refused request must not have changed any line, so the technician is still the only one
  // assigned.
  expect(assignedLines.every(({ assigned_to }) => assigned_to?.join() === String(user_id))).toBe(true);
  // A fresh read is accepted once. Using it again is refused, this time because the assignments
  // were changed and not because they were created.
  expect(await assign(assignedLines, owner.user_id)).toBe(200);
  expect(await assign(assignedLines, user_id)).toBe(412);
});

test('work begins now, even if the clock of the device is ahead', async () => {
  const log = { user_id, type: 'GENERAL', is_active: true, start_time: '2999-01-01T00:00:00', end_time: null };
  const { body: running } = await asWorker<ActivityLog>('POST oms/activity_log', log);
  // Timestamps in this format sort as text, so any time before the year 2999 passes.
  expect(running.start_time < '2999').toBe(true);
  // If the start had stayed in 2999, an end at the present time would lie before it and be
  // refused.
  expect((await asWorker(`PUT oms/activity_log/${running.id}`, { user_id, is_active: false, log_out: true })).status).toBe(200);
});

test("technicians can't log work for a colleague", async () => {
  // The log names the owner, while the request is signed in as the technician.
  const log = { user_id: owner.user_id, type: 'GENERAL', is_active: true, end_time: null };
  expect((await asWorker('POST oms/activity_log', log)).status).toBe(400);
});

test('using a part updates its quantity and the total of the order', async () => {
  const { body } = await asOwner<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1&statuses=IN_PROGRESS');
  const order = body.orders.find(({ parts_break_up }) => parts_break_up?.length)!;
  const { part_id, quantity = 0 } = order.parts_break_up![0]!;
  // One more than the order has, so that both the quantity and the total have to change. A part is
  // used in one step: the log is completed at once and ends when it starts.
  const used = { user_id, type: 'PART', order_id: order.order_id, item_id: part_id, quantity: quantity + 1, is_completed: true };
  const times = { start_time: '2026-01-05T06:00:00', end_time: '2026-01-05T06:00:00' };
  expect((await asWorker<ActivityLog>('POST oms/activity_log', { ...used, ...times })).body).toMatchObject({ quantity: quantity + 1 });
  const { body: now } = await asOwner<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1&statuses=IN_PROGRESS');
  const stored = now.orders.find(({ order_id }) => order_id === order.order_id)!;
  expect(stored.parts_break_up![0]).toMatchObject({ quantity: quantity + 1, done: true });
  expect(stored.total_invoice_amount).toBeGreaterThan(order.total_invoice_amount!);
});

test('if several lines have the same part and quantity, the one that the user saw is used, unless a colleague was faster', async () => {
  const { body: existing } = await asOwner<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1&statuses=CREATED');
  const { customer_id, parts_break_up: stored } = existing.orders.find((order) => order.parts_break_up?.length)!;
  const { part_id, part_name } = stored![0]!;
  const line = { part_id, part_name, quantity: 1 };
  // The two lines differ in price alone, so the prices at the end show which line was changed.
  const parts_break_up = [100, 300].map((unit_price) => ({ ...line, unit_price, price: unit_price }));
  const input = { garage_id: 1, order_type: 'REPAIR_ORDER', customer_id, parts_break_up };
  const { order_id: id } = (await asOwner<Order>('POST oms/order/order', input)).body;
  // The shown values describe the line as the page displayed it: its place counted from 0, whether
  // it was done, and its quantity. The last parameter is the quantity that was really used.
  const use = async (shown_place: number, shown_done: boolean, shown_quantity: number, quantity: number) => {
    const log = { user_id, type: 'PART', order_id: id, item_id: part_id, quantity, shown_place, shown_done, shown_quantity };
    return (await asWorker('POST oms/activity_log', { ...log, end_time: '2026-01-05T06:00:00' })).status;
  };
  // Uses the line at 300. The next call corrects its quantity from 1 to 2, which is accepted
  // because the page showed the line as done. The third call uses the line at 100.
  expect(await use(1, false, 1, 1)).toBe(200);
  expect(await use(1, true, 1, 2)).toBe(200);
  expect(await use(0, false, 1, 1)).toBe(200);
  // from a page that still shows it as unused
  expect(await use(0, false, 1, 0)).toBe(400);
  // The refused call must not have set the first quantity to 0. The second line costs 2 x 300 =
  // 600.
  const { body } = await asOwner<{ orders: Order[] }>(`GET oms/order/search/v3?garage_id=1&order_id=${id}`);
  expect(body.orders[0]!.parts_break_up!.map(({ quantity, price }) => [quantity, price])).toEqual([
    [1, 100],
    [2, 600],
  ]);
});

test("a technician can help on a colleague's order, and only finishes their own work there", async () => {
  const { body } = await asOwner<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1&statuses=CREATED');
  const order = body.orders.find((each) => each.order_id !== order_id && (each.services_break_up?.length ?? 0) > 1)!;
  const [own, others] = order.services_break_up!.map((line) => line.service_id!);
  const assign = (id: number | undefined, user_ids: (number | undefined)[]) =>
    asOwner('POST oms/assignment/v2', {
      order_id: order.order_id,
      garage_id: 1,
      order_servicing_detail_request: [{ item_id: id, item_type: 'SERVICE', user_ids }],
    });
  const isOffered = async () => {
    // With user_id, an order is listed if that technician has no assignment in it, even if a
    // colleague has. The large page size keeps the order from landing on a later page.
    const path = `GET oms/assignment/unassigned?garage_id=1&page_size=500&user_id=${user_id}`;
    const offered = (await asWorker<{ technician_assignments: TechnicianAssignment[] }>(path)).body.technician_assignments;
    return offered.some((each) => each.order_id === order.order_id);
  };
  await assign(others, [owner.user_id]);
  expect(await isOffered()).toBe(true);
  // One assigned service is enough to make this the technician's own order, so it is no longer
  // offered.
  await assign(own, [user_id]);
  expect(await isOffered()).toBe(false);

  // The log covers the order as a whole, so item_id is null. The name sent here is not kept: the
  // answer has the name of the signed-in technician.
  const log = { user_id, user_name: 'Somebody else', type: 'ORDER', order_id: order.order_id, item_id: null, is_active: true };
  const { body: running } = await asWorker<ActivityLog>('POST oms/activity_log', { ...log, start_time: '2026-01-05T06:00:00' });
  expect(running.user_name).toBe('Suresh Gowda');
  const end = { is_active: false, log_out: true, is_completed: true, end_time: '2026-01-05T07:00:00' };
  await asWorker(`PUT oms/activity_log/${running.id}`, end);
  const { body: now } = await asWorker<{ technician_assignments: TechnicianAssignment[] }>(
    `GET oms/assignment?garage_id=1&order_id=${order.order_id}`,
  );
  const services = now.technician_assignments[0]!.service_assignment_dtos!;
  // Completing a log for the whole order marks the technician's service as done and leaves the
  // colleague's open.
  expect(services.filter(({ done }) => done).map(({ service_id }) => service_id)).toEqual([own]);
});

test('work that was removed from an order keeps its name in the log, and the order is unassigned again', async () => {
  const order = found.orders.find((each) => each.order_id !== order_id && each.services_break_up?.length === 1)!;
  const [line] = order.services_break_up!;
  const item = { item_id: line!.service_id, item_type: 'SERVICE', user_ids: [user_id] };
  const unassigned = async () => {
    const { body } = await asOwner<{ technician_assignments: TechnicianAssignment[] }>(
      'GET oms/assignment/unassigned?garage_id=1&page_size=100',
    );
    return body.technician_assignments.some((each) => each.order_id === order.order_id);
  };
  await asOwner('POST oms/assignment/v2', { order_id: order.order_id, garage_id: 1, order_servicing_detail_request: [item] });
  expect(await unassigned()).toBe(false);
  const log = { user_id, type: 'SERVICE', order_id: order.order_id, item_id: line!.service_id, is_active: true, end_time: null };
  const { body: running } = await asWorker<ActivityLog>('POST oms/activity_log', log);
  // a note that is typed during the work belongs to that work, not to the next vehicle
  const next = { user_id, type: 'ORDER', order_id, is_active: true, end_time: null, note: 'Rusty bolt', ended_note: 'Rusty bolt' };
  const { body: after } = await asWorker<ActivityLog>(`PUT oms/activity_log/switch/${running.id}`, next);
  await asWorker(`PUT oms/activity_log/${after.id}`, { user_id, is_active: false, log_out: true, end_time: null });
  // Assignments of items that are no longer on the order aren't counted, so it has none left and
  // is listed as unassigned.
  await asOwner(`PUT oms/order/${order.order_id}`, { garage_id: 1, services_break_up: [] });
  expect(await unassigned()).toBe(true);
  const { body } = await asWorker<{ technician_activity_logs: ActivityLog[] }>(`GET oms/activity_log?garage_id=1&user_id=${user_id}`);
  const [ended, other] = [running, after].map(({ id }) => body.technician_activity_logs.find((each) => each.id === id));
  // The line is gone from the order, so its name has to come from the log. The note is on the log
  // that ended, and the new one has none.
  expect([ended?.service_name, ended?.note, other?.note]).toEqual([line!.service_name, 'Rusty bolt', undefined]);
});

test('a finished service that is added to the order again is open work', async () => {
  const line = { service_id: item_id, service_name: 'Wash', quantity: 1, unit_price: 100, price: 100 };
  const { customer_id } = found.orders[0]!;
  const order = { garage_id: 1, order_type: 'REPAIR_ORDER', customer_id, services_break_up: [line] };
  const { order_id: id } = (await asOwner<Order>('POST oms/order/order', order)).body;
  const item = { item_id, item_type: 'SERVICE', user_ids: [user_id] };
  await asOwner('POST oms/assignment/v2', { order_id: id, garage_id: 1, order_servicing_detail_request: [item] });
  // Starts and completes a log for the service, which marks its open line as done.
  const finish = async () => {
    const { body } = await asWorker<ActivityLog>('POST oms/activity_log', { user_id, type: 'SERVICE', order_id: id, item_id });
    await asWorker(`PUT oms/activity_log/${body.id}`, { user_id, is_completed: true });
  };
  // Undefined means that the order isn't listed under this status at all.
  const statuses = async (status: string) => {
    const address = `GET oms/assignment/${user_id}?garage_id=1&status=${status}`;
    const { body } = await asWorker<{ technician_assignments: TechnicianAssignment[] }>(address);
    return body.technician_assignments
      .find((assignment) => assignment.order_id === id)
      ?.service_assignment_dtos!.map((assignment) => assignment.status);
  };
  await finish();
  expect([await statuses('ASSIGNED'), await statuses('COMPLETED')]).toEqual([undefined, ['COMPLETED']]);
  const services_break_up = [
    { ...line, done: true },
    { ...line, discount: 20 },
  ];
  await asOwner(`PUT oms/order/${id}`, { ...order, services_break_up });
  // Both lines share one assignment, which is stored as COMPLETED. Because one line is still open,
  // the order is found under ASSIGNED, and the lines show COMPLETED and ASSIGNED.
  expect([await statuses('ASSIGNED'), await statuses('COMPLETED')]).toEqual([['COMPLETED', 'ASSIGNED'], undefined]);
  await finish();
  expect([await statuses('ASSIGNED'), await statuses('COMPLETED')]).toEqual([undefined, ['COMPLETED', 'COMPLETED']]);
});
