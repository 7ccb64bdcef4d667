import { dayAt, type Days, daysOf, partsOf, type PeriodChoice } from '#shared/period/period';

/** The days of a period. Last week includes the Sunday on which the current week starts. */
export function archiveDays(period: Exclude<PeriodChoice, 'RANGE'>, today: string): Days {
  const days = daysOf(period, today);
  return period === 'LAST_WEEK' ? { ...days, to: daysOf('WEEK_SO_FAR', today).from } : days;
}

const MAX_DAYS = 30;

/** Whether the last day is more than 30 days after the first. All of January is allowed. */
export function isTooLong({ from, to }: Days): boolean {
  const [year, month, day] = partsOf(from);
  return to > dayAt(year, month, day + MAX_DAYS);
}
