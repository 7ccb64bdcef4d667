import { enterBay, Bay } from '../bays';
import { GarageUser, hasRole } from '../engine/accounts';
import { add, garageOf, zoneOf, type Call } from '../engine/call';
import { at, addHours, localToUtc, utcNow, utcToLocal, weekday } from '../engine/times';
import { PaymentMethod } from '../payments';
import { Assignment, SERVICE, WorkLog } from '../records/labour';
import { Order, OrderStep } from '../records/orders';
import { declareCash, endShift, ShiftMaster, startShift } from '../shifts';
import type { WorkingHours } from './hours';
import { people } from './people';
import type { Random } from './random';

const BAYS = ['Bay 1', 'Bay 2', 'Bay 3', 'Two-post lift', 'Wheel alignment'];
const WEEK = ['MONDAY', 'TUESDAY', 'WEDNESDAY', 'THURSDAY', 'FRIDAY', 'SATURDAY'];
const latest = (time: string, other: string) => (time > other ? time : other);
const SHIFTS = [
  { shift_name: 'Morning', start_time: '08:00:00', end_time: '14:00:00', days: WEEK },
  { shift_name: 'Evening', start_time: '14:00:00', end_time: '21:00:00', days: WEEK },
];

/** Adds bays, and the work of the technicians on the orders in progress. */
function addWork(call: Call, random: Random, hours: WorkingHours): void {
  const technicians = call.store
    .all(GarageUser)
    .filter((user) => user.garages?.includes(call.garage_ids[0]!) && user.is_active !== false && hasRole(user, 'TECHNICIAN'));
  // users who try the app as this technician begin without unfinished work
  const withoutSuresh = technicians.filter(({ mobile_number }) => mobile_number !== people.suresh.mobile_number);
  const [inWork, ready] = ['IN_PROGRESS', 'VEHICLE_READY'].map((order_status) =>
    call.store.all(Order, { garage_id: call.garage_ids[0], order_status }),
  ) as [Order[], Order[]];
  const bays = BAYS.map((name) => add(call, Bay, { name, status: true, busy: false }));
  /** When the order got its current status. */
  const since = ({ order_id }: Order) => call.store.all(OrderStep, { order_id })[0]!.created_at!;
  for (const item of inWork.slice(0, 3)) at(since(item), () => enterBay(call, bays.shift()!.bay_id, item));
  if (!technicians.length) return;
  const logs: Partial<WorkLog>[] = [];
  const isFree = (technician: number, from: string, to: string) =>
    logs.every(({ user_id, start_time = '', end_time = to }) => user_id !== technician || end_time <= from || start_time >= to);
  for (const item of [...inWork, ...ready]) {
    const { order_id, created_at: came = '', services_break_up = [] } = item;
    // finished work ended before the order got its status, on the same day
    let end = since(item);
    const opening = hours.ahead(end, 0, '09:05:00');
    const start = opening > came && opening < end ? opening : came;
    const workingSince = latest(addHours(utcNow(), -random.number(5, 140) / 60), end);
    const available = technicians.filter(({ user_id }) => isFree(user_id, start, end));
    const chosen = random.some(available.length ? available : technicians, random.number(1, 2)).map(({ user_id }) => user_id);
    services_break_up.forEach(({ service_id: item_id, hours: planned = 1, done }, index) => {
      // services are done one after the other, and each technician works on one at a time
      const worker =
        index || done
          ? undefined
          : withoutSuresh.find(({ user_id }) => chosen.includes(user_id) && isFree(user_id, workingSince, utcNow()))?.user_id;
      const status = done ? 'COMPLETED' : worker ? 'IN_PROGRESS' : 'ASSIGNED';
      add(call, Assignment, { order_id, item_id, item_type: SERVICE, user_ids: chosen, hours: planned, status });
      const log = (user_id: number, start_time: string, end_time?: string) => {
        const { display_name: user_name } = call.store.get(GarageUser, user_id)!;
        const work = { order_id, item_id, type: SERVICE, log_type: 'ASSIGNED' };
        logs.push({ ...work, user_id, user_name, start_time, end_time });
      };
      if (done) {
        const from = latest(addHours(end, (-planned * random.number(70, 115)) / 100), start);
        log(chosen[0]!, from, end);
        end = from;
      } else if (worker) log(worker, workingSince);
    });
  }
  // lists show the newest record first
  const byStart = (log: Partial<WorkLog>, other: Partial<WorkLog>) => log.start_time!.localeCompare(other.start_time!);
  for (const log of logs.toSorted(byStart)) add(call, WorkLog, log);
}

/** Adds the cashier's shifts of the last two weeks. */
function addShifts(call: Call, random: Random): void {
  for (const item of SHIFTS) add(call, ShiftMaster, item);
  const [garage_id] = call.garage_ids;
  const cashier = call.store.all(GarageUser).find((user) => user.garages?.includes(garage_id!) && hasRole(user, 'SHIFT_USER'));
  const till = { ...call, user: cashier ?? call.user };
  const { user_id, display_name: user_name } = till.user;
  const { currency_code } = garageOf(call);
  const methods = call.store.all(PaymentMethod, { garage_id });
  const zone = zoneOf(call);
  const today = utcToLocal(utcNow(), zone);
  for (let day = 14; day > 0; day--) {
    const { start_time, end_time } = random.pick(SHIFTS);
    const [from, to] = [start_time, end_time].map((time) => localToUtc(`${addHours(today, -24 * day).slice(0, 10)}T${time}`, zone));
    if (!WEEK.includes(weekday(from!, zone))) continue;
    const initial_cash_amount = random.number(2, 10) * 500;
    const { shift_id } = at(from!, () => startShift({ ...till, body: { user_id, user_name, initial_cash_amount } }));
    const denomination = [500, 200, 100, 50].map((value) => ({ currency_code, denomination: value, count: random.number(3, 20) }));
    const total_amount = denomination.reduce((sum, { denomination: value, count }) => sum + value * count, 0);
    const declarations = methods
      .filter(({ method_name }) => ['CASH', 'DEBIT_CARD'].includes(method_name!))
      .map(({ method_id, method_name: method }) => ({
        method,
        method_id,
        amount: method === 'CASH' ? total_amount : random.number(10, 90) * 100,
      }));
    at(to!, () => {
      declareCash({ ...till, body: { shift_id, total_amount, declarations, denomination } });
      endShift({ ...till, params: { id: String(shift_id) } });
    });
  }
}

export function addWorkshop(call: Call, random: Random, hours: WorkingHours): void {
  addWork(call, random, hours);
  addShifts(call, random);
}
