import type { Call } from '../engine/call';
import type { Block } from '../engine/pdf';
import { languageOf } from '../language';
import { letterhead } from '../printed';
import { sectionOf, type Table } from './table';

/** What a customer owes, for the customer: in the garage's language, and without the column that would repeat the name. */
export function statement(call: Call, customer_id: number, made: Table, date: string): { title: string; lines: Block[] } {
  const { t } = languageOf(call);
  const { columns, rows, total } = sectionOf(made);
  const [own, status] = [made.head.indexOf('Customer'), made.head.indexOf('Status')];
  const theirs = <T>(cells: T[]) => cells.filter((_, index) => index !== own);
  const table = {
    columns: theirs(columns.map((column) => ({ ...column, name: t(column.name) }))),
    rows: rows.map((row) => theirs(row.map((cell, index) => (index === status ? t(cell) : cell)))),
    total: total && theirs([t(total[0]!), ...total.slice(1)]),
  };
  return { title: t('Account statement'), lines: [letterhead(call, { customer_id, date }), table] };
}
