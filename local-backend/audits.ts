import { randomUUID } from 'node:crypto';
import { seesPurchasePrices } from '#core/session/roles';
import { round } from '#rules/money/rounding';
import { isCorrection } from '#rules/stock/corrections';
import { partFilters } from './catalogue';
import { bodyList, page, type Requests, type Rule } from './engine/answers';
import { add, change, find, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, where, type Filters } from './engine/filters';
import { search } from './engine/search';
import { flag, ignored, kind, listOf, number, numbers, read, text, texts, type RecordOf } from './engine/records';
import { later, utcNow } from './engine/times';
import { keepFile } from './files';
import { sum } from './money';
import { part } from './records/catalogue';
import { csvOf, table } from './report-tables/table';
import { move, movement, stockEntry, stockOf, type Movement } from './shelf';
import { stockView } from './stock';

const audit = kind('stock audit', 'stock_audit_id', { is_partial: flag }, { ...texts('csv_link status asked_at') });
type Audit = RecordOf<typeof audit>;
export const auditLine = kind(
  'stock audit line',
  'stock_audit_part_map_id',
  { actual_stock: number, comment: text, ...ignored('stock_master') },
  {
    ...numbers('stock_audit_id part_id current_stock purchase_price'),
    counted_at: text,
    /** The part's latest movement when it was counted: times are too coarse to tell what came after. */
    last_movement: number,
  },
);
type Line = RecordOf<typeof auditLine>;

/** Lines on a page of the audit: about a shelf. */
const SHEET = 50;

/** The kept sheet holds purchase prices: those from whom these are hidden get one of their own. */
const auditView = ({ is_partial, csv_link, ...one }: Audit, { user }: Call) => ({
  ...one,
  partial: !!is_partial,
  csv_link: seesPurchasePrices(user) ? csv_link : undefined,
});
const linesOf = ({ store }: Call, { stock_audit_id }: Audit) => store.all(auditLine, { stock_audit_id }).reverse();
const isCounted = ({ actual_stock }: Line) => actual_stock !== undefined;

function lineView(one: Line, call: Call) {
  const entry = stockOf(call, one.part_id);
  return {
    ...one,
    // the shelf goes on changing until it is counted
    current_stock: isCounted(one) ? one.current_stock : (entry?.running_stock ?? one.current_stock),
    actual_stock: one.actual_stock ?? null,
    comment: one.comment ?? null,
    stock_master: entry ? stockView(entry, call) : null,
  };
}

const ofPart =
  (key: string): Filters<Line>[string] =>
  (given, call) => {
    const fits = partFilters[key]!(given, call);
    return ({ part_id = 0 }) => fits(call.store.get(part, part_id)!);
  };
const lineFilters: Filters<Line> = {
  stock_audit_id: among('stock_audit_id'),
  empty_only: where((one, given) => given !== 'true' || !isCounted(one)),
  part_name: ofPart('part_name'),
  category_name: ofPart('category_name'),
};
const lines = (call: Call) => {
  const { stock_audit_id } = find(call, audit, call.params['id']);
  return search(auditLine, lineFilters)({ ...call, query: { ...call.query, stock_audit_id: String(stock_audit_id) } }).reverse();
};

const sheet = page('stock_audit_part_maps', lines, lineView, SHEET) as (call: Call) => object;

function begin(call: Call) {
  const one = add(call, audit, { ...audit.read(call.body), status: 'DRAFT' });
  for (const { part_id, running_stock: current_stock = 0 } of search(stockEntry)(call).reverse()) {
    const { purchase_price = 0 } = find(call, part, part_id);
    add(call, auditLine, { stock_audit_id: one.stock_audit_id, part_id, current_stock, purchase_price });
  }
  return auditView(one, call);
}

/** The parts are counted in the garage of their audit, whatever garage the client has open meanwhile. */
const inItsGarage =
  (rule: (call: Call) => void): Rule =>
  (call) =>
    rule({ ...call, garage_ids: [find(call, audit, call.params['id']).garage_id!] });

function underWay(call: Call): Audit {
  const one = find(call, audit, call.params['id']);
  if (one.status !== 'DRAFT') throw new Refusal('This audit is completed already');
  return one;
}

const total = (movements: Movement[]) => sum(movements.map(({ quantity }) => quantity));

/**
 * What the books said at that time, but never before the audit began: a device's clock may be put right between the count and its
 * arrival.
 */
function booksAt(call: Call, { garage_id, stock_audit_id }: Audit, { part_id }: Line, counted_at: string): Partial<Line> {
  const movements = call.store.all(movement, { garage_id, part_id });
  const since = movements.filter(({ id, created_at = '' }) => id > stock_audit_id && created_at > counted_at);
  return {
    counted_at,
    current_stock: round((stockOf(call, part_id)?.running_stock ?? 0) - total(since), 3),
    last_movement: movements.find((one) => !since.includes(one))?.id ?? 0,
  };
}

/** In hours: times are rounded on their way, and whoever puts a count right at once must not lose to the wrong one. */
const SAME_MOMENT = 2 / 3600;

/** A count is compared with the books of its own moment: what is sold or received before it arrives, and later, stays counted. */
function count(call: Call, one: Audit, given: Record<string, unknown>): void {
  const stored = find(call, auditLine, given['stock_audit_part_map_id'] as number);
  if (stored.stock_audit_id !== one.stock_audit_id) throw new Refusal('This line belongs to another audit');
  const entered = auditLine.read(given);
  const { counted_ago = 0 } = read({ counted_ago: number }, given);
  if ((entered.actual_stock ?? 0) < 0) throw new Refusal('You might have entered Negative value for actual stock of Parts');
  // a remark may stand on what somebody else counted
  if (!('actual_stock' in entered)) return void change(call, auditLine, stored, entered);
  const counted_at = later(utcNow(), -counted_ago / 3600);
  const isOutdated = isCounted(stored) && (stored.counted_at ?? '') > later(counted_at, SAME_MOMENT);
  const changes = isOutdated ? { comment: stored.comment ?? entered.comment } : { ...entered, ...booksAt(call, one, stored, counted_at) };
  change(call, auditLine, stored, changes);
}

/** Whether another audit, completed already, looked at the same shelf later. */
const isCountedAnew = (call: Call, { part_id, counted_at = '' }: Line) =>
  call.store
    .all(auditLine, { part_id })
    .some(
      (one) => isCounted(one) && (one.counted_at ?? '') > counted_at && call.store.get(audit, one.stock_audit_id!)?.status === 'COMPLETED',
    );

/** By how much the stock is still wrong: others may have corrected it since the count. */
function leftToCorrect(call: Call, { garage_id }: Audit, line: Line): number {
  const { part_id, actual_stock = 0, current_stock = 0, last_movement = Infinity } = line;
  const corrections = call.store.all(movement, { garage_id, part_id }).filter((one) => one.id > last_movement && isCorrection(one));
  const isSettled = corrections.some(({ modified_by_type }) => modified_by_type !== 'STOCK_AUDIT') || isCountedAnew(call, line);
  return isSettled ? 0 : actual_stock - current_stock - total(corrections);
}

function complete(call: Call): void {
  const one = underWay(call);
  const { parts_list = [] } = read(
    { parts_list: listOf((given) => given as Record<string, unknown>), ...ignored('is_partial status') },
    call.body,
  );
  for (const given of parts_list) count(call, one, given);
  const all = linesOf(call, one);
  if (!one.is_partial && !all.every(isCounted)) throw new Refusal('All stock items should be audited to complete the process');
  if (!all.some(isCounted)) throw new Refusal('No audited stock values found to perform adjustment');
  for (const line of all.filter(isCounted)) move(call, line.part_id!, leftToCorrect(call, one, line), { modified_by_type: 'STOCK_AUDIT' });
  change(call, audit, one, { status: 'COMPLETED', csv_link: undefined, asked_at: undefined });
}

function remove(call: Call): void {
  const one = underWay(call);
  for (const { stock_audit_part_map_id } of linesOf(call, one)) call.store.remove(stock_audit_part_map_id);
  call.store.remove(one.stock_audit_id);
}

/** Seconds that the sheet takes, so that waiting for it can be tried. */
const MAKING = 3;
function report(call: Call): string {
  const one = find(call, audit, call.params['id']);
  const canSeePrices = seesPurchasePrices(call.user);
  if (one.csv_link && canSeePrices) return one.csv_link;
  if (!one.asked_at || later(one.asked_at, MAKING / 3600) > utcNow()) return '';
  const rows = linesOf(call, one).map(({ part_id, current_stock = 0, actual_stock, purchase_price = 0, comment }) => {
    const { part_number, part_name } = find(call, part, part_id);
    const difference = actual_stock === undefined ? '' : round(actual_stock - current_stock, 3);
    return [part_number, part_name, current_stock, actual_stock, difference, comment, ...(canSeePrices ? [purchase_price] : [])];
  });
  const heads = `Part number, Part name, Stock, Counted, Difference, Comment${canSeePrices ? ', Purchase price' : ''}`;
  const name = `stock-audit-${one.stock_audit_id}-${randomUUID()}.csv`;
  const csv_link = keepFile(call, name, 'text/csv; charset=utf-8', Buffer.from(csvOf(call, table(heads, rows))));
  if (canSeePrices) change(call, audit, one, { csv_link });
  return csv_link;
}

export const audits: Requests = {
  'GET oms/stock_audit': page('stock_audits', search(audit, { status: among('status') }), auditView),
  'GET oms/stock_audit/:id': (call) => ({ ...sheet(call), status: find(call, audit, call.params['id']).status }),
  'POST oms/stock_audit': begin,
  'PUT oms/stock_audit/part/:id': inItsGarage((call) => {
    const one = underWay(call);
    for (const given of bodyList(call)) count(call, one, given);
    change(call, audit, one, {});
  }),
  'PUT oms/stock_audit/:id': inItsGarage(complete),
  'DELETE oms/stock_audit/:id': remove,
  'GET oms/stock_audit/:id/stats': (call) => {
    const all = linesOf(call, find(call, audit, call.params['id']));
    const audited = all.filter(isCounted).length;
    return { audited, non_audited: all.length - audited };
  },
  'POST oms/stock_audit/report/:id': (call) =>
    void change(call, audit, find(call, audit, call.params['id']), { asked_at: utcNow(), csv_link: undefined }),
  'GET oms/stock_audit/report/:id': report,
};
