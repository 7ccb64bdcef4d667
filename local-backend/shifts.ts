import { changes, creates, list, page, type Requests } from './engine/answers';
import { add, change, find, zoneOf, type Call } from './engine/call';
import { hasRole, OWNER } from './engine/accounts';
import { ACCESS_DENIED, Refusal } from './engine/errors';
import { among, search } from './engine/filters';
import { amount, asText, kind, listOf, number, numbers, record, text, texts, times, type RecordOf } from './engine/records';
import { utcNow, utcToLocal, weekday } from './engine/times';
import { keepDocument } from './files';

export const shiftMaster = kind('shift master', 'shift_master_id', {
  ...texts('shift_name start_time end_time'),
  days: (given) => (Array.isArray(given) ? given.map(asText) : asText(given).split(',')),
});

/** Somebody's time at the till, from the cash at its start to the cash counted at its end. */
export const shift = kind(
  'shift',
  'shift_id',
  { user_id: number, user_name: text, initial_cash_amount: amount },
  { ...texts('shift_master_name pdf_link'), ...times('shift_start_timestamp shift_end_timestamp') },
);
type Shift = RecordOf<typeof shift>;

const declaration = kind('cash declaration', 'shift_denomination_id', {
  ...numbers('shift_id user_id total_amount'),
  declarations: listOf(record({ method: text, method_id: number, amount: number })),
  denomination: listOf(record({ currency_code: text, denomination: number, count: number })),
});

const ofToday = (call: Call) => search(shiftMaster)(call).filter(({ days = [] }) => days.includes(weekday(utcNow(), zoneOf(call))));
const isOpen = ({ shift_end_timestamp }: Shift) => !shift_end_timestamp;
const shiftView = (one: Shift) => ({ ...one, active_shift: isOpen(one) });
const openShift = (call: Call, user_id: number | undefined) =>
  call.store.all(shift, { garage_id: call.garage_ids[0], user_id }).find(isOpen);

/** People open and close their own shifts; who supervises them may correct any. */
function checkOwn(call: Call, user_id: number | undefined): void {
  if (user_id !== call.user.user_id && !hasRole(call.user, OWNER, 'SHIFT_SUPERVISOR')) throw new Refusal(ACCESS_DENIED);
}

function startShift(call: Call) {
  const given = shift.read(call.body);
  checkOwn(call, given.user_id);
  if (openShift(call, given.user_id)) throw new Refusal('This shift has already been started');
  const now = utcToLocal(utcNow(), zoneOf(call)).slice(11);
  const running = ofToday(call).find(({ start_time = '', end_time = '' }) => start_time <= now && now <= end_time);
  return shiftView(add(call, shift, { ...given, shift_start_timestamp: utcNow(), shift_master_name: running?.shift_name }));
}

const declared = (call: Call, shift_id: number) => call.store.all(declaration, { shift_id })[0];

function endShift(call: Call) {
  const one = find(call, shift, call.params['id']);
  checkOwn(call, one.user_id);
  if (!isOpen(one)) throw new Refusal('This shift has already ended');
  const { total_amount = 0, declarations = [] } = declared(call, one.shift_id) ?? {};
  const [from, to] = [one.shift_start_timestamp!, utcNow()].map((time) => utcToLocal(time, zoneOf(call)).replace('T', ' '));
  const lines = [
    `${one.user_name}: ${from} - ${to}`,
    `Cash at the start: ${one.initial_cash_amount ?? 0}`,
    `Cash counted: ${total_amount}`,
    ...declarations.map(({ method, amount: taken }) => `${method}: ${taken}`),
  ];
  const pdf_link = keepDocument(call, `shift-${one.shift_id}`, `Shift ${one.shift_id}`, lines);
  return shiftView(change(call, shift, one, { shift_end_timestamp: utcNow(), pdf_link }));
}

function declare(call: Call) {
  const given = declaration.read(call.body);
  const one = find(call, shift, given.shift_id);
  checkOwn(call, one.user_id);
  if (declared(call, one.shift_id)) throw new Refusal('The cash of this shift has been declared already');
  return add(call, declaration, { ...given, user_id: one.user_id });
}

export const shifts: Requests = {
  'GET oms/master/shift': list(search(shiftMaster)),
  'POST oms/master/shift': creates(shiftMaster),
  'PUT oms/master/shift/:id': changes(shiftMaster),
  'GET oms/master/shift/today': list(ofToday),
  'GET oms/shift/module': (call) => {
    const open = openShift(call, Number(call.query['userId']));
    return open ? shiftView(open) : {};
  },
  'POST oms/shift/module': startShift,
  'PUT oms/shift/module/:id': endShift,
  'GET oms/shift/module/history': page('content', search(shift, { userId: among('user_id') }), shiftView),
  'POST oms/shift/denomination': declare,
  'GET oms/shift/denomination': (call) => declared(call, find(call, shift, call.query['ShiftId']).shift_id) ?? {},
  'PUT oms/shift/denomination/:id': (call) => {
    const stored = find(call, declaration, call.params['id']);
    checkOwn(call, stored.user_id);
    const { shift_id, user_id } = stored;
    return change(call, declaration, stored, { ...declaration.read(call.body), shift_id, user_id });
  },
};
