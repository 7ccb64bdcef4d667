import { locale } from '#core/words/translation';
import type { Weekday } from '#backend/value-types';
import { WEEKDAYS } from '#rules/appointments/working-days';

/** The short name in the user's language, such as "Mon". Arabic has no short names, so there it is the full name. */
export function shortWeekday(day: Weekday): string {
  const names = new Intl.DateTimeFormat(locale(), { weekday: 'short', timeZone: 'UTC' });
  // 1 January 2024 was a Monday
  return names.format(Date.UTC(2024, 0, 1 + WEEKDAYS.indexOf(day)));
}
