import type { Cell } from '../../src/domain/files/csv';
import { round } from '../../src/domain/money/rounding';
import type { ReportRequest } from '../../src/backend/report-ways';
import type { Call } from '../engine/call';
import { zoneOf } from '../engine/call';
import type { Audited, Kind } from '../engine/records';
import { utcToLocal } from '../engine/times';
import { sum } from '../money';
import { customer } from '../records/customers';
import type { Order } from '../records/orders';
import { userCar } from '../records/vehicles';

/** A report's rows under their headings, and which columns are added up at its end. */
export interface Table {
  head: string[];
  rows: Cell[][];
  sums: string[];
}
export const table = (head: string, rows: Cell[][], summed = ''): Table => ({
  head: head.split(', '),
  rows,
  sums: summed ? summed.split(', ') : [],
});

/** The tables of several garages as one, which says of each row whose it is. */
export function together(tables: [outlet: string | undefined, Table][]): Table {
  const [[, first]] = tables as [(typeof tables)[0]];
  if (tables.length === 1) return first;
  return { ...first, head: ['Outlet', ...first.head], rows: tables.flatMap(([outlet, { rows }]) => rows.map((row) => [outlet, ...row])) };
}

export function withTotal({ head, rows, sums }: Table): Cell[][] {
  const total = head.map((name, column) => (sums.includes(name) ? round(sum(rows.map((row) => Number(row[column] ?? 0)))) : ''));
  return [head, ...rows, ...(sums.length ? [['Total', ...total.slice(1)]] : [])];
}

/** As a document shows it: columns of equal width. */
export function linesOf(table: Table): string[] {
  const rows = withTotal(table);
  const widths = table.head.map((_, column) => Math.max(...rows.map((row) => String(row[column] ?? '').length)));
  const written = (row: Cell[]) =>
    row.map((cell, column) =>
      typeof cell === 'number' ? String(cell).padStart(widths[column]!) : String(cell ?? '').padEnd(widths[column]!),
    );
  return rows.map((row) => written(row).join('  '));
}

/** What somebody asked a report for, with its period in UTC. */
export class Asked {
  constructor(
    readonly call: Call,
    readonly request: ReportRequest,
    private readonly from: string,
    private readonly to: string,
  ) {}

  readonly inPeriod = (time: string | undefined) => !!time && time >= this.from && time <= this.to;
  /** The last moment of it: what was there then. */
  readonly until = () => this.to;

  /** The records of all garages that were asked for, oldest first. */
  all<T extends Audited>(kind: Kind<T>): T[] {
    return this.call.garage_ids.flatMap((garage_id) => this.call.store.all(kind, { garage_id } as Partial<T>).reverse());
  }
  made<T extends Audited>(kind: Kind<T>): T[] {
    return this.all(kind).filter(({ created_at }) => this.inPeriod(created_at));
  }

  day = (time: string | undefined) => time && utcToLocal(time, zoneOf(this.call)).slice(0, 10);
  /** By which people know an order: its number, customer and plate. */
  about({ external_order_id, customer_id, user_car_id }: Order): Cell[] {
    const { store } = this.call;
    return [external_order_id, store.get(customer, customer_id ?? 0)?.display_name, store.get(userCar, user_car_id ?? 0)?.reg_number];
  }
}
export type Maker = (asked: Asked) => Table;
