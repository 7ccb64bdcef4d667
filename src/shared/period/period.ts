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
/** Periods for lists of what is planned as well as of what was. */
export const USUAL_PERIODS = ['TODAY', 'THIS_WEEK', 'THIS_MONTH', 'LAST_MONTH', 'RANGE'] as const satisfies PeriodChoice[];
/** None of them reaches past today. */
export const PAST_PERIODS = [
  ...(['TODAY', 'YESTERDAY', 'WEEK_SO_FAR', 'LAST_WEEK'] as const),
  ...(['MONTH_SO_FAR', 'LAST_MONTH', 'RANGE'] as const),
] satisfies PeriodChoice[];

/** The first and the last day, "YYYY-MM-DD"; both empty: no bounds. */
export interface Days {
  from: string;
  to: string;
}
export const ANY_DAYS: Days = { from: '', to: '' };

/** Months and days may run over: the 0th is the last of the month before. */
export const dayAt = (year: number, month: number, day: number) => new Date(Date.UTC(year, month - 1, day)).toISOString().slice(0, 10);
export const partsOf = (day: string) => day.split('-').map(Number) as [year: number, month: number, day: number];

/** The usual week lies around today, three days to either side. The others begin on Sunday. */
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

/** A span of days as people chose it. */
export interface ChosenDays {
  period: PeriodChoice;
  /** The picked days, which hold while the period is "RANGE". */
  range: Days;
}
export const daysChosen = ({ period, range }: ChosenDays, today: string): Days => (period === 'RANGE' ? range : daysOf(period, today));

/** What a picked range must keep to. */
export interface RangeBounds {
  pastOnly?: boolean;
  /** Calendar months from the first day to the last. */
  months?: number;
  /** The length counts also for ranges that reach past today. */
  aheadToo?: boolean;
}

/** Why a range can't be taken. */
export function refusedRange(
  { from, to }: Days,
  today: string,
  { pastOnly, months, aheadToo }: RangeBounds,
): 'future' | 'tooLong' | undefined {
  const isAhead = from > today || to > today;
  if (isAhead && pastOnly) return 'future';
  if (isAhead && !aheadToo) return undefined;
  const [year, month, day] = partsOf(from);
  return months && to > dayAt(year, month + months, day) ? 'tooLong' : undefined;
}
