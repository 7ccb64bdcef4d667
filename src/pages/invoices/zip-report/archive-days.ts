import { dayAt, type Days, daysOf, partsOf, type PeriodChoice } from '#shared/period/period';

/** The days of a period. Last week includes the Sunday on which this one begins. */
export function archiveDays(period: Exclude<PeriodChoice, 'RANGE'>, today: string): Days {
  const days = daysOf(period, today);
  return period === 'LAST_WEEK' ? { ...days, to: daysOf('WEEK_SO_FAR', today).from } : days;
}

const MOST_DAYS = 30;

/** Counted from the first day to the last: all of January can be sent. */
export function isTooLong({ from, to }: Days): boolean {
  const [year, month, day] = partsOf(from);
  return to > dayAt(year, month, day + MOST_DAYS);
}
