import { round } from '#rules/money/rounding';

/** A bar of a chart. `key` is a date, a month or the id of a garage. */
export interface Bar {
  key: string;
  value: number;
}

/** Days have the format "05-03-2024", months "2024-03". */
const sortKey = (key: string) => (/^\d\d-\d\d-\d{4}$/.test(key) ? key.split('-').reverse().join('-') : key);

type Sums<T> = Record<string, Record<string, T>>;

const bars = <T>(perKey: Sums<T> | undefined, amount: (entry: T) => number): Bar[] | undefined =>
  perKey &&
  Object.entries(perKey)
    .map(([key, entries]) => ({ key, value: round(Object.values(entries).reduce((sum, entry) => sum + amount(entry), 0)) }))
    .sort((item, other) => sortKey(item.key).localeCompare(sortKey(other.key), 'en', { numeric: true }));

export const mapOrderAndIncomeChartData = (perKey: Sums<number> | undefined) => bars(perKey, (amount) => amount);

export const mapExpenseChartData = (perKey: Sums<{ total_expense?: number }> | undefined) =>
  bars(perKey, ({ total_expense = 0 }) => total_expense);
