/** A value that a list shows for each row: in a column of the table on wide screens, or with its label on a card. */
export interface Column<T> {
  label: string;
  /** The value for sorting, which is also shown unless the page has a template for the column. Nothing is shown if it is empty. */
  value: (row: T) => string | number | null | undefined;
  /** Aligns numbers at their last digit. */
  numeric?: true;
  sortable?: true;
}
/** The columns of a list. The first one contains the name of the row. */
export type Columns<T> = Record<string, Column<T>>;

export interface ColumnOrder {
  /** The key of the column. */
  by: string;
  descending: boolean;
}

export const isFilled = (value: unknown) => value !== '' && value !== null && value !== undefined;

/** Sorts a list that is completely loaded. Empty values are always last. */
export function sortRows<T>(rows: readonly T[], columns: Columns<T>, order: ColumnOrder | undefined): readonly T[] {
  const column = order && columns[order.by];
  if (!column) return rows;
  const direction = order.descending ? -1 : 1;
  return rows
    .map((row) => ({ row, value: column.value(row) }))
    .sort(({ value }, { value: other }) => {
      if (!isFilled(value) || !isFilled(other)) return Number(isFilled(other)) - Number(isFilled(value));
      if (typeof value === 'number' && typeof other === 'number') return direction * (value - other);
      return direction * String(value).localeCompare(String(other), undefined, { numeric: true });
    })
    .map(({ row }) => row);
}
