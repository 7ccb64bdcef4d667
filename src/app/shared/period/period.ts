import { text } from '../../core/translation';

export type PeriodChoice = 'TODAY' | 'THIS_WEEK' | 'THIS_MONTH' | 'LAST_MONTH' | 'RANGE';
export const PERIODS: Record<PeriodChoice, string> = {
  TODAY: text('Today'),
  THIS_WEEK: text('This week'),
  THIS_MONTH: text('This month'),
  LAST_MONTH: text('Last month'),
  RANGE: text('Date Range'),
};

/** The first and the last day, "YYYY-MM-DD"; both empty: no bounds. */
export interface Days {
  from: string;
  to: string;
}
export const ANY_DAYS: Days = { from: '', to: '' };

/** Months and days may run over: the 0th is the last of the month before. */
export const dayAt = (year: number, month: number, day: number) => new Date(Date.UTC(year, month - 1, day)).toISOString().slice(0, 10);
export const partsOf = (day: string) => day.split('-').map(Number) as [year: number, month: number, day: number];

/** The week lies around today, three days to either side. */
export function daysOf(period: Exclude<PeriodChoice, 'RANGE'>, today: string): Days {
  const [year, month, day] = partsOf(today);
  const [from, to] = {
    TODAY: [today, today],
    THIS_WEEK: [dayAt(year, month, day - 3), dayAt(year, month, day + 3)],
    THIS_MONTH: [dayAt(year, month, 1), dayAt(year, month + 1, 0)],
    LAST_MONTH: [dayAt(year, month - 1, 1), dayAt(year, month, 0)],
  }[period] as [string, string];
  return { from, to };
}

/** What a picked range must keep to. */
export interface RangeBounds {
  pastOnly?: boolean;
  /** Calendar months from the first day to the last. */
  months?: number;
}

/** Why a range can't be taken. The length counts only for ranges that lie in the past. */
export function refusedRange({ from, to }: Days, today: string, { pastOnly, months }: RangeBounds): 'future' | 'tooLong' | undefined {
  if (from > today || to > today) return pastOnly ? 'future' : undefined;
  const [year, month, day] = partsOf(from);
  return months && to > dayAt(year, month + months, day) ? 'tooLong' : undefined;
}
