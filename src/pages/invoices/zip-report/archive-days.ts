import { dayAt, daysOf, partsOf, type Days } from '../../../app/shared/period/period';
import { text } from '../../../app/core/translation';

export type ArchivePeriod = 'today' | 'yesterday' | 'thisWeek' | 'lastWeek' | 'thisMonth' | 'lastMonth' | 'custom';
export const ARCHIVE_PERIODS: Record<ArchivePeriod, string> = {
  today: text('Today'),
  yesterday: text('Yesterday'),
  thisWeek: text('This week'),
  lastWeek: text('Last week'),
  thisMonth: text('This month'),
  lastMonth: text('Last month'),
  custom: text('Date Range'),
};

/** Weeks begin on Sunday, and none of the periods reaches past today. */
export function archiveDays(period: Exclude<ArchivePeriod, 'custom'>, today: string): Days {
  const [year, month, day] = partsOf(today);
  const at = (day: number) => dayAt(year, month, day);
  const sunday = day - new Date(today).getUTCDay();
  return {
    today: { from: today, to: today },
    yesterday: { from: at(day - 1), to: at(day - 1) },
    thisWeek: { from: at(sunday), to: today },
    // with the Sunday on which this week begins
    lastWeek: { from: at(sunday - 7), to: at(sunday) },
    thisMonth: { from: at(1), to: today },
    lastMonth: daysOf('LAST_MONTH', today),
  }[period];
}

const MOST_DAYS = 30;

/** Counted from the first day to the last: all of January can be sent. */
export function isTooLong({ from, to }: Days): boolean {
  const [year, month, day] = partsOf(from);
  return to > dayAt(year, month, day + MOST_DAYS);
}
