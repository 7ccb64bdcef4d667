import { csv, type Cell } from '#rules/files/csv';
import { hasCommaDecimals } from '#rules/money/read-number';
import { formatAmount, round } from '#rules/money/rounding';
import type { ReportRequest } from '#backend/report-endpoints';
import { garageOf, once, zoneOf, type Call } from '../engine/call';
import type { Audited, RecordType } from '../engine/records';
import { findBy } from '../engine/search';
import { utcToLocal } from '../engine/times';
import { languageOf, type Language } from '../language';
import { sum } from '../money';
import type { Section } from '../pdf/table';
import { codesIn } from '../printed';
import { Customer } from '../records/customers';
import type { Order } from '../records/orders';
import { UserCar } from '../records/vehicles';

/** The headings and rows of a report, and the columns that are added up at its end. */
export interface Table {
  /** In English. The headings are translated when the table is written. */
  head: string[];
  /** A row may be shorter than the headings. Its last cells are empty then. */
  rows: Cell[][];
  sums: string[];
  /** A column, such as the tax rate. The table also ends with the sums for each value in it. */
  summedBy?: string;
  /** Columns with the balance after each row. The total repeats the last balance. */
  balances?: string[];
}
/**
 * Creates a table. `heads` and `sumColumns` are lists of headings: "Date, Order, Total". The rows are sorted by date if the first column is
 * one.
 */
export function table(heads: string, rows: Cell[][], sumColumns = ''): Table {
  const head = heads.split(', ');
  const isByDay = head[0] === 'Date' || head[0] === 'Ends';
  return {
    head,
    rows: isByDay ? rows.sort(([a], [b]) => String(a ?? '').localeCompare(String(b ?? ''))) : rows,
    sums: sumColumns ? sumColumns.split(', ') : [],
  };
}

/** Combines the tables of several garages. A new first column names the garage. */
export function mergeTables(tables: [outlet: string | undefined, Table][]): Table {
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

/** The sums for each value in the column `summedBy`, the lowest value first. Rows that end before that column have no amounts. */
function subtotalsOf(table: Table, language: Language): Cell[][] {
  if (!table.summedBy) return [];
  const column = table.head.indexOf(table.summedBy);
  const rows = table.rows.filter((row) => row.length > column);
  const values = [...new Set(rows.map((row) => row[column]))].sort((a, b) => Number(a ?? Infinity) - Number(b ?? Infinity));
  return values.map((value) =>
    totalOf({ ...table, rows: rows.filter((row) => row[column] === value) }, language).with(column, value ?? '–'),
  );
}

// the heading of a column decides how its cells are written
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
  'Overpaid',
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

function formatRow({ head }: Table, row: Cell[], language: Language, amount: (value: number) => string): Cell[] {
  return head.map((name, column) => {
    const cell = row[column];
    if (typeof cell === 'number') return MONEY.has(name) ? amount(cell) : round(cell, 3);
    return cell && CODES.has(name) ? codesIn(language, cell) : cell;
  });
}

/** A CSV file with the decimal separator of the garage's country, and with the sums at the end. */
export function csvOf(call: Call, table: Table): string {
  const language = languageOf(call);
  const point = hasCommaDecimals(garageOf(call).country_code) ? ',' : '.';
  const amount = (value: number) => round(value).toFixed(2).replace('.', point);
  const rows = table.sums.length ? [...table.rows, ...subtotalsOf(table, language), totalOf(table, language)] : table.rows;
  return csv([table.head.map((name) => language.t(name)), ...rows.map((row) => formatRow(table, row, language, amount))], point);
}

/** The table as part of a PDF document. */
export function sectionOf(call: Call, table: Table, name?: string): Section {
  const { head, rows, sums } = table;
  const language = languageOf(call);
  const format = (row: Cell[]) => formatRow(table, row, language, formatAmount).map((cell) => String(cell ?? ''));
  const isFigure = (column: number) => rows.every((row) => (row[column] ?? '') === '' || typeof row[column] === 'number');
  return {
    name,
    columns: head.map((heading, column) => ({ name: language.t(heading), isFigure: isFigure(column) })),
    rows: [...rows, ...subtotalsOf(table, language)].map(format),
    total: sums.length ? format(totalOf(table, language)) : undefined,
  };
}

const sortByCreation = <T extends Audited>(records: T[]) => records.sort((a, b) => (a.created_at ?? '').localeCompare(b.created_at ?? ''));

/** A request for a report, with its period in UTC. */
export class ReportQuery {
  constructor(
    readonly call: Call,
    readonly request: ReportRequest,
    private readonly from: string,
    readonly to: string,
    /** Translates the words of the report, but not what users typed. */
    readonly t = languageOf(call).t,
  ) {}

  readonly inPeriod = (time: string | undefined) => !!time && time >= this.from && time <= this.to;

  /** The records of all requested garages, the oldest first. */
  all<T extends Audited>(recordType: RecordType<T>): T[] {
    const found = this.call.garage_ids.flatMap((garage_id) => this.call.store.all(recordType, { garage_id } as Partial<T>).reverse());
    return sortByCreation(found);
  }
  /**
   * The records of the period, the oldest first. `times` are the members with their time. Of several, the first that a record has counts.
   */
  findInPeriod<T extends Audited>(recordType: RecordType<T>, times: readonly (keyof T & string)[] = ['created_at']): T[] {
    const timeOf = (record: T) => times.map((time) => record[time] as string | undefined).find(Boolean);
    return sortByCreation(findBy(recordType, ...times)(this.call, (item) => this.inPeriod(timeOf(item as T))).reverse());
  }

  private readonly local = (time: string) =>
    utcToLocal(
      time,
      once(this.call, 'zone', () => zoneOf(this.call)),
    );
  day = (time: string | undefined) => time && this.local(time).slice(0, 10);
  hour = (time: string | undefined) => time && this.local(time).slice(11, 16);
  /** The cells by which users recognise an order: its number, customer and plate. */
  orderCells({ external_order_id, customer_id, user_car_id }: Order): Cell[] {
    const { store } = this.call;
    return [external_order_id, store.get(Customer, customer_id ?? 0)?.display_name, store.get(UserCar, user_car_id ?? 0)?.reg_number];
  }
}
/** Creates the table of a report. */
export type TableBuilder = (reportQuery: ReportQuery) => Table;
