import type { Call } from '../engine/call';
import { languageOf } from '../language';
import type { Block } from '../pdf/pdf';
import { letterhead } from '../printed';
import { sectionOf, type Table } from './table';

/** These columns are left out, because the letterhead contains the customer. */
const CUSTOMER_COLUMNS = ['Customer', 'Mobile number'];

/** A letter that tells a customer what is due, in the garage's language. */
export function statement(call: Call, customer_id: number, report: Table, date: string): { title: string; lines: Block[] } {
  const { t, localDay } = languageOf(call);
  const { columns, rows, total } = sectionOf(call, report);
  const withoutCustomer = <T>(cells: readonly T[]) => cells.filter((_, index) => !CUSTOMER_COLUMNS.includes(report.head[index]!));
  const format = (cell: string, index: number) => (report.head[index] === 'Date' && cell ? localDay(cell) : cell);
  const table = {
    columns: withoutCustomer(columns).map(({ name, isFigure }, index) => ({ name, isFigure: index > 0 && isFigure })),
    rows: rows.map((row) => withoutCustomer(row.map(format))),
    total: total && [t('Total'), ...withoutCustomer(total).slice(1)],
  };
  return { title: t('Account statement'), lines: [letterhead(call, { customer_id, date }), table] };
}
