import { randomUUID } from 'node:crypto';
import { maySeePurchasePrices } from '#core/session/roles';
import { round } from '#rules/money/rounding';
import { isCorrection } from '#rules/stock/corrections';
import { partFilters } from './catalogue';
import { bodyList, page, type Requests, type Handler } from './engine/answers';
import { add, change, find, type Call } from './engine/call';
import { Refusal, UntranslatedRefusal } from './engine/errors';
import { among, where, type Filters } from './engine/filters';
import { search } from './engine/search';
import { flag, ignored, defineRecord, listOf, number, numbers, read, text, texts, type RecordOf } from './engine/records';
import { addHours, utcNow } from './engine/times';
import { keepFile } from './files';
import { sum } from './money';
import { Part } from './records/catalogue';
import { csvOf, table } from './report-tables/table';
import { move, Movement, StockEntry, stockOf } from './stock-entries';
import { stockView } from './stock';

const Audit = defineRecord('stock audit', 'stock_audit_id', { is_partial: flag }, { ...texts('csv_link status asked_at') });
type Audit = RecordOf<typeof Audit>;
export const AuditLine = defineRecord(
  'stock audit line',
  'stock_audit_part_map_id',
  { actual_stock: number, comment: text, ...ignored('stock_master') },
  {
    ...numbers('stock_audit_id part_id current_stock purchase_price'),
    counted_at: text,
    /** The id of the part's latest stock movement at the time of the count. Times are too coarse to tell which movements came later. */
    last_movement: number,
  },
);
type Line = RecordOf<typeof AuditLine>;

const LINES_PER_PAGE = 50;

/** The stored file contains purchase prices. Users who may not see them get a separate file. */
const auditView = ({ is_partial, csv_link, ...rest }: Audit, { user }: Call) => ({
  ...rest,
  partial: !!is_partial,
  csv_link: maySeePurchasePrices(user) ? csv_link : undefined,
});
const linesOf = ({ store }: Call, { stock_audit_id }: Audit) => store.all(AuditLine, { stock_audit_id }).reverse();
const isCounted = ({ actual_stock }: Line) => actual_stock !== undefined;

function lineView(line: Line, call: Call) {
  const entry = stockOf(call, line.part_id);
  return {
    ...line,
    // the stock can still change until the part is counted
    current_stock: isCounted(line) ? line.current_stock : (entry?.running_stock ?? line.current_stock),
    actual_stock: line.actual_stock ?? null,
    comment: line.comment ?? null,
    stock_master: entry ? stockView(entry, call) : null,
  };
}

const byPart =
  (key: string): Filters<Line>[string] =>
  (input, call) => {
    const matches = partFilters[key]!(input, call);
    return ({ part_id = 0 }) => matches(call.store.get(Part, part_id)!);
  };
const lineFilters: Filters<Line> = {
  stock_audit_id: among('stock_audit_id'),
  empty_only: where((item, input) => input !== 'true' || !isCounted(item)),
  part_name: byPart('part_name'),
  category_name: byPart('category_name'),
};
const lines = (call: Call) => {
  const { stock_audit_id } = find(call, Audit, call.params['id']);
  return search(AuditLine, lineFilters)({ ...call, query: { ...call.query, stock_audit_id: String(stock_audit_id) } }).reverse();
};

const pageOfLines = page('stock_audit_part_maps', lines, lineView, LINES_PER_PAGE) as (call: Call) => object;

function beginAudit(call: Call) {
  const audit = add(call, Audit, { ...Audit.read(call.body), status: 'DRAFT' });
  for (const { part_id, running_stock: current_stock = 0 } of search(StockEntry)(call).reverse()) {
    const { purchase_price = 0 } = find(call, Part, part_id);
    add(call, AuditLine, { stock_audit_id: audit.stock_audit_id, part_id, current_stock, purchase_price });
  }
  return auditView(audit, call);
}

/** Runs a handler in the garage of the audit, even if the user has switched to another garage in the meantime. */
const inGarageOfAudit =
  (handler: (call: Call) => void): Handler =>
  (call) =>
    handler({ ...call, garage_ids: [find(call, Audit, call.params['id']).garage_id!] });

function findOpenAudit(call: Call): Audit {
  const audit = find(call, Audit, call.params['id']);
  if (audit.status !== 'DRAFT') throw new Refusal('This audit is already completed');
  return audit;
}

const totalQuantity = (movements: Movement[]) => sum(movements.map(({ quantity }) => quantity));

/**
 * The part's stock at the time of the count, calculated back from the current stock. Movements from before the audit aren't undone, because
 * the device's clock may have been changed after the count.
 */
function stockAt(call: Call, { garage_id, stock_audit_id }: Audit, { part_id }: Line, counted_at: string): Partial<Line> {
  const movements = call.store.all(Movement, { garage_id, part_id });
  const laterMovements = movements.filter(({ id, created_at = '' }) => id > stock_audit_id && created_at > counted_at);
  return {
    counted_at,
    current_stock: round((stockOf(call, part_id)?.running_stock ?? 0) - totalQuantity(laterMovements), 3),
    last_movement: movements.find((movement) => !laterMovements.includes(movement))?.id ?? 0,
  };
}

/**
 * In hours. Of two counts this close together, the one that arrives last is stored, because times are rounded and a user may correct a
 * count immediately.
 */
const SAME_MOMENT_HOURS = 2 / 3600;

/** Stores a count with the stock of that time, so that later sales and deliveries don't appear as differences. */
function count(call: Call, audit: Audit, input: Record<string, unknown>): void {
  const stored = find(call, AuditLine, input['stock_audit_part_map_id'] as number);
  if (stored.stock_audit_id !== audit.stock_audit_id) throw new UntranslatedRefusal('This line belongs to another audit');
  const entered = AuditLine.read(input);
  const { counted_ago = 0 } = read({ counted_ago: number }, input);
  if ((entered.actual_stock ?? 0) < 0) throw new Refusal('You might have entered Negative value for actual stock of Parts');
  // a comment can be added to a colleague's count
  if (!('actual_stock' in entered)) return void change(call, AuditLine, stored, entered);
  const counted_at = addHours(utcNow(), -counted_ago / 3600);
  const isOutdated = isCounted(stored) && (stored.counted_at ?? '') > addHours(counted_at, SAME_MOMENT_HOURS);
  const changes = isOutdated ? { comment: stored.comment ?? entered.comment } : { ...entered, ...stockAt(call, audit, stored, counted_at) };
  change(call, AuditLine, stored, changes);
}

/** Whether the part was counted later, in another audit that is already completed. */
const isCountedLater = (call: Call, { part_id, counted_at = '' }: Line) =>
  call.store
    .all(AuditLine, { part_id })
    .some(
      (auditLine) =>
        isCounted(auditLine) &&
        (auditLine.counted_at ?? '') > counted_at &&
        call.store.get(Audit, auditLine.stock_audit_id!)?.status === 'COMPLETED',
    );

/** The correction that the stock still needs. Colleagues may have corrected it since the count. */
function remainingCorrection(call: Call, { garage_id }: Audit, line: Line): number {
  const { part_id, actual_stock = 0, current_stock = 0, last_movement = Infinity } = line;
  const corrections = call.store
    .all(Movement, { garage_id, part_id })
    .filter((movement) => movement.id > last_movement && isCorrection(movement));
  const isSettled = corrections.some(({ modified_by_type }) => modified_by_type !== 'STOCK_AUDIT') || isCountedLater(call, line);
  return isSettled ? 0 : actual_stock - current_stock - totalQuantity(corrections);
}

function complete(call: Call): void {
  const audit = findOpenAudit(call);
  const { parts_list = [] } = read(
    { parts_list: listOf((input) => input as Record<string, unknown>), ...ignored('is_partial status') },
    call.body,
  );
  for (const input of parts_list) count(call, audit, input);
  const all = linesOf(call, audit);
  if (!audit.is_partial && !all.every(isCounted)) throw new Refusal('All stock items should be audited to complete the process');
  if (!all.some(isCounted)) throw new Refusal('No audited stock values found to perform adjustment');
  for (const line of all.filter(isCounted))
    move(call, line.part_id!, remainingCorrection(call, audit, line), { modified_by_type: 'STOCK_AUDIT' });
  change(call, Audit, audit, { status: 'COMPLETED', csv_link: undefined, asked_at: undefined });
}

function remove(call: Call): void {
  const audit = findOpenAudit(call);
  for (const { stock_audit_part_map_id } of linesOf(call, audit)) call.store.remove(stock_audit_part_map_id);
  call.store.remove(audit.stock_audit_id);
}

/** Simulates the time that it takes to create the file, so that the app's waiting can be tested. */
const REPORT_SECONDS = 3;
function linkToReport(call: Call): string {
  const audit = find(call, Audit, call.params['id']);
  const canSeePrices = maySeePurchasePrices(call.user);
  if (audit.csv_link && canSeePrices) return audit.csv_link;
  if (!audit.asked_at || addHours(audit.asked_at, REPORT_SECONDS / 3600) > utcNow()) return '';
  const rows = linesOf(call, audit).map(({ part_id, current_stock = 0, actual_stock, purchase_price = 0, comment }) => {
    const { part_number, part_name } = find(call, Part, part_id);
    const difference = actual_stock === undefined ? '' : round(actual_stock - current_stock, 3);
    return [part_number, part_name, current_stock, actual_stock, difference, comment, ...(canSeePrices ? [purchase_price] : [])];
  });
  const columnNames = `Part number, Part name, Stock, Counted, Difference, Comment${canSeePrices ? ', Purchase price' : ''}`;
  const name = `stock-audit-${audit.stock_audit_id}-${randomUUID()}.csv`;
  const csv_link = keepFile(call, name, 'text/csv; charset=utf-8', Buffer.from(csvOf(call, table(columnNames, rows))));
  if (canSeePrices) change(call, Audit, audit, { csv_link });
  return csv_link;
}

export const audits: Requests = {
  'GET oms/stock_audit': page('stock_audits', search(Audit, { status: among('status') }), auditView),
  'GET oms/stock_audit/:id': (call) => ({ ...pageOfLines(call), status: find(call, Audit, call.params['id']).status }),
  'POST oms/stock_audit': beginAudit,
  'PUT oms/stock_audit/part/:id': inGarageOfAudit((call) => {
    const audit = findOpenAudit(call);
    for (const input of bodyList(call)) count(call, audit, input);
    change(call, Audit, audit, {});
  }),
  'PUT oms/stock_audit/:id': inGarageOfAudit(complete),
  'DELETE oms/stock_audit/:id': remove,
  'GET oms/stock_audit/:id/stats': (call) => {
    const all = linesOf(call, find(call, Audit, call.params['id']));
    const audited = all.filter(isCounted).length;
    return { audited, non_audited: all.length - audited };
  },
  'POST oms/stock_audit/report/:id': (call) =>
    void change(call, Audit, find(call, Audit, call.params['id']), { asked_at: utcNow(), csv_link: undefined }),
  'GET oms/stock_audit/report/:id': linkToReport,
};
