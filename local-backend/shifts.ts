import type * as app from '#backend/bays';
import { formatAmount } from '#rules/money/rounding';
import { changes, creates, list, page, type Requests } from './engine/answers';
import { add, change, find, zoneOf, type Call } from './engine/call';
import { hasRole, OWNER } from './engine/accounts';
import { ACCESS_DENIED, Refusal } from './engine/errors';
import { among } from './engine/filters';
import { search } from './engine/search';
import {
  amount,
  asText,
  defineRecord,
  listOf,
  number,
  numbers,
  record,
  text,
  texts,
  times,
  type RecordOf,
  type StoresAll,
} from './engine/records';
import { addHours, utcNow, utcToLocal, weekday } from './engine/times';
import { keepDocument } from './files';
import { languageOf } from './language';
import { codesIn } from './printed';

export const ShiftMaster = defineRecord(
  'shift master',
  'shift_master_id',
  {
    ...texts('shift_name start_time end_time'),
    days: (input) => (Array.isArray(input) ? input.map(asText) : asText(input).split(',')),
  },
  {},
  ['shift_name'],
) satisfies StoresAll<app.ShiftMasterRequest>;

/** A user's shift at the till, from the cash at its start to the cash counted at its end. */
const Shift = defineRecord(
  'shift',
  'shift_id',
  { user_id: number, user_name: text, initial_cash_amount: amount },
  { ...texts('shift_master_name pdf_link'), ...times('shift_start_timestamp shift_end_timestamp') },
);
type Shift = RecordOf<typeof Shift>;

const Declaration = defineRecord('cash declaration', 'shift_denomination_id', {
  ...numbers('shift_id user_id total_amount'),
  declarations: listOf(record({ method: text, method_id: number, amount: number })),
  denomination: listOf(record({ currency_code: text, denomination: number, count: number })),
});

const todaysShifts = (call: Call) => search(ShiftMaster)(call).filter(({ days = [] }) => days.includes(weekday(utcNow(), zoneOf(call))));
const isOpen = ({ shift_end_timestamp }: Shift) => !shift_end_timestamp;
const shiftView = (shift: Shift) => ({ ...shift, active_shift: isOpen(shift) });
const openShift = (call: Call, user_id: number | undefined) =>
  call.store.all(Shift, { garage_id: call.garage_ids[0], user_id }).find(isOpen);

const isSupervisor = ({ user }: Call) => hasRole(user, OWNER, 'SHIFT_SUPERVISOR');
/** Whether the user may see and change a shift: their own, or any as a supervisor. */
const mayReach = (call: Call, { user_id }: Pick<Shift, 'user_id'>) => user_id === call.user.user_id || isSupervisor(call);
function checkOwn(call: Call, shift: Pick<Shift, 'user_id'>): void {
  if (!mayReach(call, shift)) throw new Refusal(ACCESS_DENIED);
}

export function startShift(call: Call) {
  const input = Shift.read(call.body);
  checkOwn(call, input);
  if (openShift(call, input.user_id)) throw new Refusal('This shift has already been started');
  const timeOf = (time: string) => utcToLocal(time, zoneOf(call)).slice(11);
  const [now, soon] = [timeOf(utcNow()), timeOf(addHours(utcNow(), 0.25))];
  const shifts = todaysShifts(call);
  // most users start their shift a few minutes early
  const next = shifts.find(({ start_time = '' }) => now < start_time && start_time <= soon);
  const running = shifts.find(({ start_time = '', end_time = '' }) => start_time <= now && now < end_time);
  const { shift_name: shift_master_name } = next ?? running ?? {};
  return shiftView(add(call, Shift, { ...input, shift_start_timestamp: utcNow(), shift_master_name }));
}

const declarationOf = (call: Call, shift_id: number) => call.store.all(Declaration, { shift_id })[0];

/** Creates a document with the counted cash and returns its link. */
function printSummary(call: Call, shift: Shift): string {
  const { total_amount, declarations = [] } = declarationOf(call, shift.shift_id) ?? {};
  const [from, to] = [shift.shift_start_timestamp!, shift.shift_end_timestamp ?? utcNow()].map((time) =>
    utcToLocal(time, zoneOf(call)).replace('T', ' '),
  );
  const language = languageOf(call);
  const { t } = language;
  const lines = [
    `${shift.user_name}: ${from} - ${to}`,
    `${t('Cash at the start')}: ${formatAmount(shift.initial_cash_amount ?? 0)}`,
    `${t('Cash counted')}: ${formatAmount(total_amount ?? 0)}`,
    ...declarations.map(({ method, amount: counted }) => `${codesIn(language, method)}: ${formatAmount(counted)}`),
  ];
  return keepDocument(call, `shift-${shift.shift_id}`, `${t('Shift')} ${shift.shift_id}`, lines);
}

export function endShift(call: Call) {
  const shift = find(call, Shift, call.params['id']);
  checkOwn(call, shift);
  if (!isOpen(shift)) throw new Refusal('This shift has already ended');
  return shiftView(change(call, Shift, shift, { shift_end_timestamp: utcNow(), pdf_link: printSummary(call, shift) }));
}

/** Stores counted cash. After the end of the shift only a supervisor may do so, and the summary is created again. */
function storeCount(call: Call, shift_id: number | undefined, store: (shift: Shift) => unknown) {
  const shift = find(call, Shift, shift_id);
  if (isOpen(shift)) checkOwn(call, shift);
  else if (!isSupervisor(call)) throw new Refusal(ACCESS_DENIED);
  const counted = store(shift);
  if (!isOpen(shift)) change(call, Shift, shift, { pdf_link: printSummary(call, shift) });
  return counted;
}

export function declareCash(call: Call) {
  const input = Declaration.read(call.body);
  return storeCount(call, input.shift_id, ({ shift_id, user_id }) => {
    if (declarationOf(call, shift_id)) throw new Refusal('The cash of this shift has already been counted');
    return add(call, Declaration, { ...input, user_id });
  });
}

function correct(call: Call) {
  const stored = find(call, Declaration, call.params['id']);
  return storeCount(call, stored.shift_id, ({ shift_id, user_id }) =>
    change(call, Declaration, stored, { ...Declaration.read(call.body), shift_id, user_id }),
  );
}

function findCount(call: Call) {
  const shift = find(call, Shift, call.query['ShiftId']);
  checkOwn(call, shift);
  return declarationOf(call, shift.shift_id) ?? {};
}

const findShifts = (call: Call) => search(Shift, { userId: among('user_id') })(call).filter((shift) => mayReach(call, shift));

export const shifts: Requests = {
  'GET oms/master/shift': list(search(ShiftMaster)),
  'POST oms/master/shift': creates(ShiftMaster),
  'PUT oms/master/shift/:id': changes(ShiftMaster),
  'GET oms/master/shift/today': list(todaysShifts),
  'GET oms/shift/module': (call) => {
    const open = openShift(call, Number(call.query['userId']));
    return open ? shiftView(open) : {};
  },
  'POST oms/shift/module': startShift,
  'PUT oms/shift/module/:id': endShift,
  'GET oms/shift/module/history': page('content', findShifts, shiftView),
  'POST oms/shift/denomination': declareCash,
  'GET oms/shift/denomination': findCount,
  'PUT oms/shift/denomination/:id': correct,
};
