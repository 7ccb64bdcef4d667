import type { Call } from '../engine/call';
import { languageOf } from '../language';
import type { Block } from '../pdf/pdf';
import { letterhead } from '../printed';
import { sectionOf, type Table } from './table';

/** These columns are left out, because the letterhead contains the customer. */
const CUSTOMER_COLUMNS = ['Customer', 'Mobile number'];

/** A letter that tells a customer what is due, in the garage's language. */
export function statement(call: Call, customer_id: number, made: Table, date: string): { title: string; lines: Block[] } {
  const { t, localDay } = languageOf(call);
  const { columns, rows, total } = sectionOf(call, made);
  const own = <T>(cells: readonly T[]) => cells.filter((_, index) => !CUSTOMER_COLUMNS.includes(made.head[index]!));
  const read = (cell: string, index: number) => (made.head[index] === 'Date' && cell ? localDay(cell) : cell);
  const table = {
    columns: own(columns).map(({ name, isFigure }, index) => ({ name, isFigure: index > 0 && isFigure })),
    rows: rows.map((row) => own(row.map(read))),
    total: total && [t('Total'), ...own(total).slice(1)],
  };
  return { title: t('Account statement'), lines: [letterhead(call, { customer_id, date }), table] };
}
