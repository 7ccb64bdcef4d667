import { round } from '../../domain/money/rounding';

/** One bar of a chart: its date, month or garage, and its sum. */
export interface Bar {
  key: string;
  value: number;
}

/** Days travel as "05-03-2024", months as "2024-03", garages as their id. */
const place = (key: string) => (/^\d\d-\d\d-\d{4}$/.test(key) ? key.split('-').reverse().join('-') : key);

const bars = <T>(perKey: Record<string, Record<string, T>>, amount: (entry: T) => number): Bar[] =>
  Object.entries(perKey)
    .map(([key, entries]) => ({ key, value: round(Object.values(entries).reduce((sum, entry) => sum + amount(entry), 0)) }))
    .sort((one, other) => place(one.key).localeCompare(place(other.key), 'en', { numeric: true }));

export const mapOrderAndIncomeChartData = (perKey: Record<string, Record<string, number>>) => bars(perKey, (amount) => amount);

export const mapExpenseChartData = (perKey: Record<string, Record<string, { total_expense?: number }>>) =>
  bars(perKey, ({ total_expense = 0 }) => total_expense);
