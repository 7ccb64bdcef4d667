import { timeDifference, to24hrTo12HrsFormat, toLocalTimeInStandardFormat } from '#core/words/dates';

const twoDigits = (count: number) => String(count).padStart(2, '0');
const hoursOf = (minutes: number) => Math.floor(minutes / 60);

interface Period {
  start_time?: string | null;
  end_time?: string | null;
}

/** The full minutes of a period. 0 if it hasn't ended. */
export const diffDateInMinutes = ({ start_time, end_time }: Period) =>
  start_time && end_time ? Math.max(0, Math.floor(timeDifference(start_time, end_time) / 60)) : 0;

/** For tables: "25:05". */
export const hoursAndMinutes = (minutes = 0) => `${twoDigits(hoursOf(minutes))}:${twoDigits(Math.floor(minutes % 60))}`;

/** Converts the backend's total "3:05" or "03:05" to "3 Hours 05 Mins" or "03 Hours 05 Mins". Without full hours: "45 Mins". */
export function prettyPrintHours(clock: string | undefined): string {
  if (!clock) return '';
  const [hours, minutes] = clock.split(':');
  return Number(hours) ? `${hours} Hours ${minutes} Mins` : `${minutes} Mins`;
}

/** The total for an item: "01 hrs 05 mins". */
export const convertMinutesToPrettyPrintTime = (minutes?: number) => `${hoursAndMinutes(minutes).replace(':', ' hrs ')} mins`;

/** How long a vehicle was in a bay: "2 hours 5 mins". Less than a minute is "0 mins". */
export function prettyPrintTimeDiff(from: string, to: string): string {
  const minutes = diffDateInMinutes({ start_time: from, end_time: to });
  const hours = hoursOf(minutes);
  return [hours && `${hours} hours`, (minutes % 60 || !hours) && `${minutes % 60} mins`].filter(Boolean).join(' ');
}

/** A running clock: "25:03:09". `now` is the backend's time, so that all devices show the same. */
export function timer(start_time: string, now: string): string {
  const seconds = Math.max(0, timeDifference(start_time, now));
  return `${hoursAndMinutes(seconds / 60)}:${twoDigits(seconds % 60)}`;
}

/** When work started or ended, in the garage's time zone: "02.30 PM". Empty if there is no time. */
export function formatTimeFromDateTime(time: string | null | undefined, zone: string | undefined): string {
  const local = toLocalTimeInStandardFormat(time, zone);
  return local ? to24hrTo12HrsFormat(local.slice(11)).replace(':', '.') : '';
}
