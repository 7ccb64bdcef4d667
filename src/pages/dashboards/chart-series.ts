import { round } from '#rules/money/rounding';

/** One bar of a chart: its date, month or garage, and its sum. */
export interface Bar {
  key: string;
  value: number;
}

/** Days travel as "05-03-2024", months as "2024-03", garages as their id. */
const place = (key: string) => (/^\d\d-\d\d-\d{4}$/.test(key) ? key.split('-').reverse().join('-') : key);

type Sums<T> = Record<string, Record<string, T>>;

const bars = <T>(perKey: Sums<T> | undefined, amount: (entry: T) => number): Bar[] | undefined =>
  perKey &&
  Object.entries(perKey)
    .map(([key, entries]) => ({ key, value: round(Object.values(entries).reduce((sum, entry) => sum + amount(entry), 0)) }))
    .sort((item, other) => place(item.key).localeCompare(place(other.key), 'en', { numeric: true }));

export const mapOrderAndIncomeChartData = (perKey: Sums<number> | undefined) => bars(perKey, (amount) => amount);

export const mapExpenseChartData = (perKey: Sums<{ total_expense?: number }> | undefined) =>
  bars(perKey, ({ total_expense = 0 }) => total_expense);
