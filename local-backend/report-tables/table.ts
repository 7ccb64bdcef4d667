import { csv, type Cell } from '#rules/files/csv';
import { hasCommaDecimals } from '#rules/money/read-number';
import { formatAmount, round } from '#rules/money/rounding';
import type { ReportRequest } from '#backend/report-ways';
import { garageOf, once, zoneOf, type Call } from '../engine/call';
import type { Audited, RecordType } from '../engine/records';
import { choose } from '../engine/search';
import { utcToLocal } from '../engine/times';
import { languageOf, type Language } from '../language';
import { sum } from '../money';
import type { Section } from '../pdf/table';
import { codesIn } from '../printed';
import { Customer } from '../records/customers';
import type { Order } from '../records/orders';
import { UserCar } from '../records/vehicles';

/** A report's rows under their headings, and which columns are added up at its end. */
export interface Table {
  /** In English: they are translated where the table is written. */
  head: string[];
  /** One may end early: its last cells are empty. */
  rows: Cell[][];
  sums: string[];
  /** A column for each value of which the sums are also shown, such as the tax rate. */
  summedBy?: string;
  /** Columns with a balance after each row. The table ends with the last one. */
  balances?: string[];
}
/** Rows that begin with a day stand in its order. */
export function table(heads: string, rows: Cell[][], summed = ''): Table {
  const head = heads.split(', ');
  const isByDay = head[0] === 'Date' || head[0] === 'Ends';
  return {
    head,
    rows: isByDay ? rows.sort(([a], [b]) => String(a ?? '').localeCompare(String(b ?? ''))) : rows,
    sums: summed ? summed.split(', ') : [],
  };
}

/** The tables of several garages as one, which says of each row whose it is. */
export function together(tables: [outlet: string | undefined, Table][]): Table {
  const [[, first]] = tables as [(typeof tables)[0]];
  if (tables.length === 1) return first;
  return { ...first, head: ['Outlet', ...first.head], rows: tables.flatMap(([outlet, { rows }]) => rows.map((row) => [outlet, ...row])) };
}

const totalOf = ({ head, rows, sums, balances = [] }: Table, { t }: Language): Cell[] => [
  t('Total'),
  ...head.slice(1).map((name, index) => {
    if (balances.includes(name)) return rows.at(-1)?.[index + 1] ?? 0;
    return sums.includes(name) ? sum(rows.map((row) => Number(row[index + 1] ?? 0))) : '';
  }),
];

/** The sums of the rows with each value of the column `summedBy`, lowest first. Rows that end before that column have no amounts. */
function subtotalsOf(table: Table, language: Language): Cell[][] {
  if (!table.summedBy) return [];
  const column = table.head.indexOf(table.summedBy);
  const rows = table.rows.filter((row) => row.length > column);
  const values = [...new Set(rows.map((row) => row[column]))].sort((a, b) => Number(a ?? Infinity) - Number(b ?? Infinity));
  return values.map((value) =>
    totalOf({ ...table, rows: rows.filter((row) => row[column] === value) }, language).with(column, value ?? '–'),
  );
}

// how a column is written follows from its heading
const MONEY = new Set([
  'Adjustment',
  'Amount',
  'Amount without tax',
  'Bought',
  'Credit (vendor)',
  'Discount',
  'Due',
  'Expense',
  'Expense due',
  'Expense paid',
  'From points',
  'From vendor credit',
  'Income',
  'Labour',
  'Paid',
  'Paid too much',
  'Parts',
  'Price',
  'Profit',
  'Returned',
  'Revenue',
  'Tax',
  'Total',
  'Value',
]);
const CODES = new Set(['Kind', 'Paid by (method)', 'Roles', 'Status', 'Work']);

function written({ head }: Table, row: Cell[], language: Language, amount: (value: number) => string): Cell[] {
  return head.map((name, column) => {
    const cell = row[column];
    if (typeof cell === 'number') return MONEY.has(name) ? amount(cell) : round(cell, 3);
    return cell && CODES.has(name) ? codesIn(language, cell) : cell;
  });
}

/** For a spreadsheet of the garage's country, with the sums at the end. */
export function csvOf(call: Call, table: Table): string {
  const language = languageOf(call);
  const point = hasCommaDecimals(garageOf(call).country_code) ? ',' : '.';
  const amount = (value: number) => round(value).toFixed(2).replace('.', point);
  const rows = table.sums.length ? [...table.rows, ...subtotalsOf(table, language), totalOf(table, language)] : table.rows;
  return csv([table.head.map((name) => language.t(name)), ...rows.map((row) => written(table, row, language, amount))], point);
}

/** For a document. */
export function sectionOf(call: Call, table: Table, name?: string): Section {
  const { head, rows, sums } = table;
  const language = languageOf(call);
  const shown = (row: Cell[]) => written(table, row, language, formatAmount).map((cell) => String(cell ?? ''));
  const isFigure = (column: number) => rows.every((row) => (row[column] ?? '') === '' || typeof row[column] === 'number');
  return {
    name,
    columns: head.map((heading, column) => ({ name: language.t(heading), isFigure: isFigure(column) })),
    rows: [...rows, ...subtotalsOf(table, language)].map(shown),
    total: sums.length ? shown(totalOf(table, language)) : undefined,
  };
}

const inOrder = <T extends Audited>(records: T[]) => records.sort((a, b) => (a.created_at ?? '').localeCompare(b.created_at ?? ''));

/** What somebody asked a report for, with its period in UTC. */
export class ReportQuery {
  constructor(
    readonly call: Call,
    readonly request: ReportRequest,
    private readonly from: string,
    private readonly to: string,
    /** For the report's own words. What people typed stays. */
    readonly t = languageOf(call).t,
  ) {}

  readonly inPeriod = (time: string | undefined) => !!time && time >= this.from && time <= this.to;
  /** The last moment of the period, for reports on what was there then. */
  readonly until = () => this.to;

  /** The records of all garages that were asked for, oldest first. */
  all<T extends Audited>(recordType: RecordType<T>): T[] {
    const found = this.call.garage_ids.flatMap((garage_id) => this.call.store.all(recordType, { garage_id } as Partial<T>).reverse());
    return inOrder(found);
  }
  /** Those of the period. Of several times, the first that a record has counts. */
  made<T extends Audited>(recordType: RecordType<T>, times: readonly (keyof T & string)[] = ['created_at']): T[] {
    const timeOf = (one: T) => times.map((time) => one[time] as string | undefined).find(Boolean);
    return inOrder(choose(recordType, ...times)(this.call, (item) => this.inPeriod(timeOf(item as T))).reverse());
  }

  private readonly local = (time: string) =>
    utcToLocal(
      time,
      once(this.call, 'zone', () => zoneOf(this.call)),
    );
  day = (time: string | undefined) => time && this.local(time).slice(0, 10);
  hour = (time: string | undefined) => time && this.local(time).slice(11, 16);
  /** By which people know an order: its number, customer and plate. */
  about({ external_order_id, customer_id, user_car_id }: Order): Cell[] {
    const { store } = this.call;
    return [external_order_id, store.get(Customer, customer_id ?? 0)?.display_name, store.get(UserCar, user_car_id ?? 0)?.reg_number];
  }
}
export type Maker = (reportQuery: ReportQuery) => Table;
