import { text } from '#core/words/text';

export const PERIODS = {
  TODAY: text('Today'),
  YESTERDAY: text('Yesterday'),
  THIS_WEEK: text('This week'),
  WEEK_SO_FAR: text('This week'),
  LAST_WEEK: text('Last week'),
  THIS_MONTH: text('This month'),
  MONTH_SO_FAR: text('This month'),
  LAST_MONTH: text('Last month'),
  RANGE: text('Date range'),
};
export type PeriodChoice = keyof typeof PERIODS;
/** For lists that include future days. */
export const USUAL_PERIODS = ['TODAY', 'THIS_WEEK', 'THIS_MONTH', 'LAST_MONTH', 'RANGE'] as const satisfies PeriodChoice[];
/** Periods that don't include future days. */
export const PAST_PERIODS = [
  ...(['TODAY', 'YESTERDAY', 'WEEK_SO_FAR', 'LAST_WEEK'] as const),
  ...(['MONTH_SO_FAR', 'LAST_MONTH', 'RANGE'] as const),
] satisfies PeriodChoice[];

/** The first and last day, as "YYYY-MM-DD". Both are empty if there is no limit. */
export interface Days {
  from: string;
  to: string;
}
export const ANY_DAYS: Days = { from: '', to: '' };

/** The month and day may be out of range: day 0 is the last day of the previous month. */
export const dayAt = (year: number, month: number, day: number) => new Date(Date.UTC(year, month - 1, day)).toISOString().slice(0, 10);
export const partsOf = (day: string) => day.split('-').map(Number) as [year: number, month: number, day: number];

/** "THIS_WEEK" includes three days before and after today. The other weeks start on Sunday. */
export function daysOf(period: Exclude<PeriodChoice, 'RANGE'>, today: string): Days {
  const [year, month, day] = partsOf(today);
  const sunday = day - new Date(today).getUTCDay();
  const [from, to] = {
    TODAY: [today, today],
    YESTERDAY: [dayAt(year, month, day - 1), dayAt(year, month, day - 1)],
    THIS_WEEK: [dayAt(year, month, day - 3), dayAt(year, month, day + 3)],
    WEEK_SO_FAR: [dayAt(year, month, sunday), today],
    LAST_WEEK: [dayAt(year, month, sunday - 7), dayAt(year, month, sunday - 1)],
    THIS_MONTH: [dayAt(year, month, 1), dayAt(year, month + 1, 0)],
    MONTH_SO_FAR: [dayAt(year, month, 1), today],
    LAST_MONTH: [dayAt(year, month - 1, 1), dayAt(year, month, 0)],
  }[period] as [string, string];
  return { from, to };
}

/** The period that the user has chosen. */
export interface ChosenDays {
  period: PeriodChoice;
  /** The chosen days. Used only if the period is "RANGE". */
  range: Days;
}
export const daysChosen = ({ period, range }: ChosenDays, today: string): Days => (period === 'RANGE' ? range : daysOf(period, today));

/** The limits for a range that the user chooses. */
export interface RangeBounds {
  pastOnly?: boolean;
  /** The maximum length in calendar months. */
  months?: number;
  /** Applies `months` also to ranges that include future days. */
  limitsFuture?: boolean;
}

/** Why a range isn't allowed. Undefined if it is. */
export function rangeError(
  { from, to }: Days,
  today: string,
  { pastOnly, months, limitsFuture }: RangeBounds,
): 'future' | 'tooLong' | undefined {
  const isAhead = from > today || to > today;
  if (isAhead && pastOnly) return 'future';
  if (isAhead && !limitsFuture) return undefined;
  const [year, month, day] = partsOf(from);
  return months && to > dayAt(year, month + months, day) ? 'tooLong' : undefined;
}
