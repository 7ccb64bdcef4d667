import { formatAmount } from '#rules/money/rounding';
import { changes, creates, list, page, type Requests } from './engine/answers';
import { add, change, find, zoneOf, type Call } from './engine/call';
import { hasRole, OWNER } from './engine/accounts';
import { ACCESS_DENIED, Refusal } from './engine/errors';
import { among } from './engine/filters';
import { search } from './engine/search';
import { amount, asText, kind, listOf, number, numbers, record, text, texts, times, type RecordOf } from './engine/records';
import { later, utcNow, utcToLocal, weekday } from './engine/times';
import { keepDocument } from './files';
import { languageOf } from './language';
import { codesIn } from './printed';

export const shiftMaster = kind(
  'shift master',
  'shift_master_id',
  {
    ...texts('shift_name start_time end_time'),
    days: (given) => (Array.isArray(given) ? given.map(asText) : asText(given).split(',')),
  },
  {},
  ['shift_name'],
);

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

const supervises = ({ user }: Call) => hasRole(user, OWNER, 'SHIFT_SUPERVISOR');
/** People see, open and close their own shifts; who supervises them may see and correct any. */
const mayReach = (call: Call, { user_id }: Pick<Shift, 'user_id'>) => user_id === call.user.user_id || supervises(call);
function checkOwn(call: Call, one: Pick<Shift, 'user_id'>): void {
  if (!mayReach(call, one)) throw new Refusal(ACCESS_DENIED);
}

export function startShift(call: Call) {
  const given = shift.read(call.body);
  checkOwn(call, given);
  if (openShift(call, given.user_id)) throw new Refusal('This shift has already been started');
  const timeOf = (time: string) => utcToLocal(time, zoneOf(call)).slice(11);
  const [now, soon] = [timeOf(utcNow()), timeOf(later(utcNow(), 0.25))];
  const shifts = ofToday(call);
  // most people come a few minutes early
  const next = shifts.find(({ start_time = '' }) => now < start_time && start_time <= soon);
  const running = shifts.find(({ start_time = '', end_time = '' }) => start_time <= now && now < end_time);
  const { shift_name: shift_master_name } = next ?? running ?? {};
  return shiftView(add(call, shift, { ...given, shift_start_timestamp: utcNow(), shift_master_name }));
}

const declared = (call: Call, shift_id: number) => call.store.all(declaration, { shift_id })[0];

/** The address of a page with what was counted. */
function summary(call: Call, one: Shift): string {
  const { total_amount, declarations = [] } = declared(call, one.shift_id) ?? {};
  const [from, to] = [one.shift_start_timestamp!, one.shift_end_timestamp ?? utcNow()].map((time) =>
    utcToLocal(time, zoneOf(call)).replace('T', ' '),
  );
  const language = languageOf(call);
  const { t } = language;
  const lines = [
    `${one.user_name}: ${from} - ${to}`,
    `${t('Cash at the start')}: ${formatAmount(one.initial_cash_amount ?? 0)}`,
    `${t('Cash counted')}: ${formatAmount(total_amount ?? 0)}`,
    ...declarations.map(({ method, amount: taken }) => `${codesIn(language, method)}: ${formatAmount(taken)}`),
  ];
  return keepDocument(call, `shift-${one.shift_id}`, `${t('Shift')} ${one.shift_id}`, lines);
}

export function endShift(call: Call) {
  const one = find(call, shift, call.params['id']);
  checkOwn(call, one);
  if (!isOpen(one)) throw new Refusal('This shift has already ended');
  return shiftView(change(call, shift, one, { shift_end_timestamp: utcNow(), pdf_link: summary(call, one) }));
}

/** After its end a shift is corrected by who supervises, and its summary with it. */
function count(call: Call, shift_id: number | undefined, store: (one: Shift) => unknown) {
  const one = find(call, shift, shift_id);
  if (isOpen(one)) checkOwn(call, one);
  else if (!supervises(call)) throw new Refusal(ACCESS_DENIED);
  const counted = store(one);
  if (!isOpen(one)) change(call, shift, one, { pdf_link: summary(call, one) });
  return counted;
}

export function declare(call: Call) {
  const given = declaration.read(call.body);
  return count(call, given.shift_id, ({ shift_id, user_id }) => {
    if (declared(call, shift_id)) throw new Refusal('The cash of this shift has been declared already');
    return add(call, declaration, { ...given, user_id });
  });
}

function correct(call: Call) {
  const stored = find(call, declaration, call.params['id']);
  return count(call, stored.shift_id, ({ shift_id, user_id }) =>
    change(call, declaration, stored, { ...declaration.read(call.body), shift_id, user_id }),
  );
}

function countOf(call: Call) {
  const one = find(call, shift, call.query['ShiftId']);
  checkOwn(call, one);
  return declared(call, one.shift_id) ?? {};
}

const withinReach = (call: Call) => search(shift, { userId: among('user_id') })(call).filter((one) => mayReach(call, one));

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
  'GET oms/shift/module/history': page('content', withinReach, shiftView),
  'POST oms/shift/denomination': declare,
  'GET oms/shift/denomination': countOf,
  'PUT oms/shift/denomination/:id': correct,
};
