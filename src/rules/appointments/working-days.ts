import { text } from '#core/words/text';
import type { GaragePropertyItem } from '#backend/garages';
import type { Weekday } from '#backend/value-types';

/** The name of the garage property that contains the working days. */
export const WORKING_DAYS = 'workingDays';

/** In the order in which they are stored. The names are translated when they are shown. */
export const WEEKDAYS = [
  text('MONDAY'),
  text('TUESDAY'),
  text('WEDNESDAY'),
  text('THURSDAY'),
  text('FRIDAY'),
  text('SATURDAY'),
  text('SUNDAY'),
] as const satisfies Weekday[];

/** Undefined if the garage has never chosen working days. Then appointments are booked by the hour, on every day. */
export function readWorkingDays(stored: readonly Pick<GaragePropertyItem, 'property_value'>[]): Weekday[] | undefined {
  const names = stored
    .at(-1)
    ?.property_value.replace(/^.*?\[/, '')
    .replace(/\].*/, '')
    .split(',');
  return names && WEEKDAYS.filter((day) => names.includes(day));
}

export const writeWorkingDays = (days: readonly Weekday[]) => `[${WEEKDAYS.filter((day) => days.includes(day)).join(',')}]`;

/** The weekday of a date such as "2024-03-04". A time after it is ignored. */
export const weekdayOf = (day: string): Weekday => WEEKDAYS[(new Date(day.slice(0, 10)).getUTCDay() + 6) % 7]!;
