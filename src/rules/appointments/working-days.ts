import { text } from '#core/words/text';
import type { GaragePropertyItem } from '#backend/garages';
import type { Weekday } from '#backend/words';

/** The garage property that holds the days on which a garage works. */
export const WORKING_DAYS = 'workingDays';

/** In week order, as they are stored; shown in the user's language. */
export const WEEKDAYS = [
  text('MONDAY'),
  text('TUESDAY'),
  text('WEDNESDAY'),
  text('THURSDAY'),
  text('FRIDAY'),
  text('SATURDAY'),
  text('SUNDAY'),
] as const satisfies Weekday[];

/** Undefined while the garage has never chosen any: it then takes bookings by the hour, on every day. */
export function readWorkingDays(stored: readonly Pick<GaragePropertyItem, 'property_value'>[]): Weekday[] | undefined {
  const names = stored
    .at(-1)
    ?.property_value.replace(/^.*?\[/, '')
    .replace(/\].*/, '')
    .split(',');
  return names && WEEKDAYS.filter((day) => names.includes(day));
}

export const writeWorkingDays = (days: readonly Weekday[]) => `[${WEEKDAYS.filter((day) => days.includes(day)).join(',')}]`;

/** Of a day such as "2024-03-04", whatever its time. */
export const weekdayOf = (day: string): Weekday => WEEKDAYS[(new Date(day.slice(0, 10)).getUTCDay() + 6) % 7]!;
