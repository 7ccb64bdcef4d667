import { withQuantity } from '#rules/money/line';
import { GarageUser, hasRole, OWNER } from './engine/accounts';
import { list, page, type Requests } from './engine/answers';
import { add, change, find, zoneOf, type Call } from './engine/call';
import { ACCESS_DENIED, Refusal } from './engine/errors';
import { among } from './engine/filters';
import { search } from './engine/search';
import { flags, ignored, numbers, read, text, times, type Values } from './engine/records';
import { addHours, localToUtc, utcNow, utcToLocal } from './engine/times';
import { changeParts } from './order-changes';
import { Assignment, PART, SERVICE, WorkLog } from './records/labour';
import { withNumber, Part, Service } from './records/catalogue';
import { linesOf, OPEN, Order, type Line, type PartLine } from './records/orders';
import { UserCar } from './records/vehicles';

const isPart = (line: Line) => 'part_id' in line;
const itemId = (line: Line) => ('part_id' in line ? line.part_id : (line as { service_id?: number }).service_id);
const nameOf = (item: Part | Service) =>
  'part_name' in item
    ? withNumber(item.part_number, item.part_name)
    : withNumber((item as Service).service_number, (item as Service).service_name);
const itemName = (line: Line) => ('part_id' in line ? line.part_name : (line as { service_name?: string }).service_name);

/**
 * The assignments that a work log refers to: that of its item, or for a whole order those of all services that are assigned to the
 * technician.
 */
function assignmentsOf({ store }: Call, { order_id, item_id, type: item_type = '', user_id = 0 }: WorkLog): Assignment[] {
  if (!order_id) return [];
  if (item_type !== 'ORDER') return store.all(Assignment, { order_id, item_id, item_type });
  return store.all(Assignment, { order_id, item_type: SERVICE }).filter(({ user_ids }) => user_ids?.includes(user_id));
}

/** Sets the status of the assignments that a work log refers to. Completed work is also marked as done in the order. */
function updateAssignments(call: Call, log: WorkLog, status: 'IN_PROGRESS' | 'COMPLETED'): void {
  const assigned = assignmentsOf(call, log);
  for (const item of assigned) if (item.status !== 'COMPLETED') change(call, Assignment, item, { status });
  if (status !== 'COMPLETED' || !log.order_id) return;
  const order = find(call, Order, log.order_id);
  const items = [...assigned, { item_id: log.item_id, item_type: log.type }];
  const isDone = (line: Line) =>
    items.some(({ item_id, item_type }) => itemId(line) === item_id && item_type === (isPart(line) ? PART : SERVICE));
  const finish = <L extends Line>(line: L): L => (isDone(line) ? { ...line, done: true } : line);
  change(call, Order, order, {
    services_break_up: order.services_break_up?.map(finish),
    parts_break_up: order.parts_break_up?.map(finish),
  });
}

const runningLog = ({ store }: Call, user_id: number | undefined) => store.all(WorkLog, { user_id }).find(({ end_time }) => !end_time);

const isAmongStaff = (call: Call, user_id: number | undefined) =>
  !!call.store.get(GarageUser, user_id ?? 0)?.garages?.includes(call.garage_ids[0]!);

/**
 * Checks for whom the user may log work. Users log their own work; shared devices and workshop managers can log it for everybody in the
 * garage.
 */
function workerOf(call: Call, user_id: number | undefined) {
  const mayLog = user_id === call.user.user_id || hasRole(call.user, OWNER, 'JOB_CONTROLLER', 'MASTER_TECHNICIAN', 'GROUP_TECHNICIAN');
  if (!mayLog || !isAmongStaff(call, user_id)) throw new Refusal(ACCESS_DENIED);
  return { user_id, user_name: call.store.get(GarageUser, user_id!)!.display_name };
}

const ending = { ...times('end_time'), ...flags('is_completed'), ...ignored('is_active log_out garage_id') };
/** The part line as the technician's page showed it. */
const shownLine = { ...numbers('shown_quantity shown_place'), ...flags('shown_done') };
type ShownLine = Values<typeof shownLine>;
const readLog = (call: Call) => {
  const { is_completed, end_time, ended_note, ...shown } = read({ ...ending, ...shownLine, ended_note: text }, call.body);
  return { log: WorkLog.read(call.body), is_completed, end_time, ended_note, shown };
};

function start(call: Call, log: Partial<WorkLog>): WorkLog {
  const now = utcNow();
  // if the device's clock is ahead, the work would otherwise begin in the future and couldn't be ended until then
  const start_time = log.start_time && log.start_time < now ? log.start_time : now;
  const started = add(call, WorkLog, { ...log, start_time, log_type: log.log_type ?? 'ASSIGNED' });
  updateAssignments(call, started, 'IN_PROGRESS');
  return started;
}

/**
 * Finds the line that a technician means, because a part can have several. Refuses if a colleague has used or changed it since it was
 * shown.
 */
function lineUsed(lines: readonly PartLine[], item_id: number | undefined, shown: ShownLine): PartLine {
  const { shown_quantity, shown_place = -1, shown_done } = shown;
  const partLines = lines.filter(({ part_id }) => part_id === item_id);
  if (!partLines.length) throw new Refusal("This part isn't in the order any more");
  const equal = partLines.filter(({ quantity }) => shown_quantity === undefined || quantity === shown_quantity);
  if (!equal.length) throw new Refusal('A colleague has changed the quantity of this part. Please check it.');
  const candidates = equal.filter(({ done = false }) => shown_done === undefined || done === shown_done);
  if (!candidates.length) throw new Refusal('A colleague has already used this part. Please check it.');
  return candidates.find((line) => line === lines[shown_place]) ?? candidates.find(({ done }) => !done) ?? candidates[0]!;
}

/** Sets the quantity of the line to what was used, and calculates the order again. */
function consume(call: Call, log: Partial<WorkLog>, shown: ShownLine): WorkLog {
  const order = find(call, Order, log.order_id);
  if (!OPEN.includes(order.order_status ?? '')) throw new Refusal('The order of this part is no longer open');
  const { item_id, quantity = -1 } = log;
  if (!(quantity >= 0)) throw new Refusal('Please enter how much of this part was used');
  const lines = order.parts_break_up ?? [];
  const usedLine = lineUsed(lines, item_id, shown);
  const parts_break_up = lines.map((line) => (line === usedLine ? { ...withQuantity(line, quantity), done: true } : line));
  changeParts(call, order, parts_break_up);
  const time = log.start_time ?? utcNow();
  const used = add(call, WorkLog, { ...log, start_time: time, end_time: time });
  updateAssignments(call, used, parts_break_up.every((line) => line.part_id !== item_id || line.done) ? 'COMPLETED' : 'IN_PROGRESS');
  return used;
}

function clockIn(call: Call) {
  const { log: input, end_time, shown } = readLog(call);
  const log = { ...input, ...workerOf(call, input.user_id) };
  if (log.type === PART && end_time) return logView(consume(call, log, shown), call);
  if (runningLog(call, log.user_id)) throw new Refusal('This technician is already working. Please switch to the new work instead.');
  return logView(start(call, log), call);
}

function end(call: Call, running: WorkLog, time: string | undefined, is_completed = false, note = running.note): WorkLog {
  if (running.end_time) throw new Refusal('This work has already ended');
  const end_time = time ?? utcNow();
  if (instant(end_time) < instant(running.start_time!))
    throw new Refusal("Work can't end before it started. Please check the clock of this device.");
  const ended = change(call, WorkLog, running, { end_time, note });
  if (is_completed) updateAssignments(call, ended, 'COMPLETED');
  return ended;
}

/** Ends the running work of a user who leaves the garage. */
export function endWork(call: Call, user_id: number): void {
  const running = runningLog(call, user_id);
  if (running) change(call, WorkLog, running, { end_time: utcNow() });
}

function switchWork(call: Call) {
  const running = find(call, WorkLog, call.params['id']);
  const { log, is_completed, ended_note } = readLog(call);
  const worker = workerOf(call, running.user_id);
  end(call, running, log.start_time, is_completed, ended_note);
  // only general work has a note of its own
  const note = ended_note === undefined || log.type === 'GENERAL' ? log.note : undefined;
  return logView(start(call, { ...log, ...worker, note }), call);
}

function clockOut(call: Call) {
  const running = find(call, WorkLog, call.params['id']);
  const { log, is_completed, end_time } = readLog(call);
  workerOf(call, running.user_id);
  return logView(end(call, running, end_time, is_completed, log.note), call);
}

function lineOf(call: Call, { order_id, item_id, type }: WorkLog): Line | undefined {
  const order = order_id ? call.store.get(Order, order_id) : undefined;
  return order && linesOf(order).find((line) => itemId(line) === item_id && isPart(line) === (type === PART));
}

function logView({ item_id, ...log }: WorkLog, call: Call) {
  const order = log.order_id ? call.store.get(Order, log.order_id) : undefined;
  const vehicle = order?.user_car_id ? call.store.get(UserCar, order.user_car_id) : undefined;
  const line = lineOf(call, { ...log, item_id });
  // the item may have been removed from the order
  const item = log.type === PART ? call.store.get(Part, item_id ?? 0) : call.store.get(Service, item_id ?? 0);
  return {
    ...log,
    service_id: item_id,
    service_name: line ? itemName(line) : item && nameOf(item),
    external_order_id: order?.external_order_id,
    vehicle_name: vehicle?.display_name,
    reg_number: vehicle?.reg_number,
  };
}

const logs = search(WorkLog, {
  user_id: among('user_id'),
  order_id: among('order_id'),
  item_id: among('item_id'),
  status: () => (log) => !log.end_time,
});

const MINUTE = 60_000;
const instant = (time: string) => Date.parse(`${time}Z`);
/** The minutes that a log lasted after `since`. Running work counts until now. */
const minutesSince = (since: string, { start_time = since, end_time = utcNow() }: WorkLog) =>
  Math.max(0, Math.floor((instant(end_time) - Math.max(instant(start_time), instant(since))) / MINUTE));

const asClock = (minutes: number) => `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`;

/** The beginning of today, of this week (from Sunday) and of this month in the garage's time zone. */
function periods(call: Call): { today: string; week: string; month: string } {
  const zone = zoneOf(call);
  const day = utcToLocal(utcNow(), zone).slice(0, 10);
  const sunday = addHours(`${day}T00:00:00`, -24 * new Date(day).getUTCDay());
  const [today, week, month] = [`${day}T00:00:00`, sunday, `${day.slice(0, 7)}-01T00:00:00`].map((time) => localToUtc(time, zone));
  return { today: today!, week: week!, month: month! };
}

function timeSpent(call: Call, user_id: number, since: string): string {
  const all = call.store.all(WorkLog, { user_id, garage_id: call.garage_ids[0] });
  return asClock(all.reduce((sum, log) => sum + minutesSince(since, log), 0));
}

function currentWork(call: Call) {
  const { today } = periods(call);
  return (call.query['user_ids'] ?? '').split(',').flatMap((id) => {
    const user_id = Number(id);
    // work in another garage must not be visible here
    if (!isAmongStaff(call, user_id)) return [];
    const running = runningLog(call, user_id);
    const { service_name, external_order_id, start_time } = running ? logView(running, call) : {};
    return { user_id, service_name, external_order_id, start_time, time_spent_today: timeSpent(call, user_id, today) };
  });
}

/** All work on an order, combined into one entry for each item. */
function grouped(call: Call) {
  const order = find(call, Order, call.query['order_id']);
  const groups = new Map<string, WorkLog[]>();
  for (const log of call.store.all(WorkLog, { order_id: order.order_id })) {
    const item = `${log.type} ${log.item_id}`;
    groups.set(item, [...(groups.get(item) ?? []), log]);
  }
  return [...groups.values()].map((all) => {
    const latest = all[0]!;
    return {
      ...logView(latest, call),
      start_time: all.at(-1)!.start_time,
      total_time: all.reduce((sum, log) => sum + minutesSince(log.start_time!, log), 0),
      user_id: [...new Set(all.map(({ user_id }) => user_id))].join(','),
    };
  });
}

export const workLogs: Requests = {
  'GET oms/activity_log': page('technician_activity_logs', logs, logView),
  'POST oms/activity_log': clockIn,
  'PUT oms/activity_log/switch/:id': switchWork,
  'PUT oms/activity_log/:id': clockOut,
  'GET oms/activity_log/summary': (call) => {
    const user_id = Number(call.query['user_id']);
    const { today, week, month } = periods(call);
    return {
      time_spent_today: timeSpent(call, user_id, today),
      time_spent_week: timeSpent(call, user_id, week),
      time_spent_month: timeSpent(call, user_id, month),
    };
  },
  'GET oms/activity_log/current_activity_summary': list(currentWork),
  'GET oms/activity_log/service_group': list(grouped),
};
