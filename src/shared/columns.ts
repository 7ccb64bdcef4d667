/** What a list shows of each row: a column of its table on a wide screen, a named value on its cards elsewhere. */
export interface Column<T> {
  label: string;
  /** What rows are sorted by, and what stands there unless the page draws it with a template. Nothing is drawn where it is empty. */
  value: (row: T) => string | number | null | undefined;
  /** Stands at the end, digits under digits. */
  numeric?: true;
  sortable?: true;
}
/** The columns of a list. The first one names the row. */
export type Columns<T> = Record<string, Column<T>>;

export interface ColumnOrder {
  /** The column's key. */
  by: string;
  descending: boolean;
}

export const isFilled = (value: unknown) => value !== '' && value !== null && value !== undefined;

/** For lists that are there as a whole. Empty values come last, whichever way. */
export function inOrder<T>(rows: readonly T[], columns: Columns<T>, order: ColumnOrder | undefined): readonly T[] {
  const column = order && columns[order.by];
  if (!column) return rows;
  const way = order.descending ? -1 : 1;
  return rows
    .map((row) => ({ row, value: column.value(row) }))
    .sort(({ value: one }, { value: other }) => {
      if (!isFilled(one) || !isFilled(other)) return Number(isFilled(other)) - Number(isFilled(one));
      if (typeof one === 'number' && typeof other === 'number') return way * (one - other);
      return way * String(one).localeCompare(String(other), undefined, { numeric: true });
    })
    .map(({ row }) => row);
}
