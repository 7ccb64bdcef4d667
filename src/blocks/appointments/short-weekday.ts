import { locale } from '#core/words/translation';
import type { Weekday } from '#backend/words';
import { WEEKDAYS } from '#rules/appointments/working-days';

/** "Mon", in the user's language. Arabic has no short names: there it is the whole one. */
export function shortWeekday(day: Weekday): string {
  const names = new Intl.DateTimeFormat(locale(), { weekday: 'short', timeZone: 'UTC' });
  // the first of January 2024 was a Monday
  return names.format(Date.UTC(2024, 0, 1 + WEEKDAYS.indexOf(day)));
}
