import { timeDifference, to24hrTo12HrsFormat, toLocalTimeInStandardFormat } from '#core/words/dates';

const twoDigits = (count: number) => String(count).padStart(2, '0');
const hoursOf = (minutes: number) => Math.floor(minutes / 60);

interface Stretch {
  start_time?: string | null;
  end_time?: string | null;
}

/** The whole minutes of a stretch of work or of a stay; none while it lasts. */
export const diffDateInMinutes = ({ start_time, end_time }: Stretch) =>
  start_time && end_time ? Math.max(0, Math.floor(timeDifference(start_time, end_time) / 60)) : 0;

/** "25:05", for tables. */
export const hoursAndMinutes = (minutes = 0) => `${twoDigits(hoursOf(minutes))}:${twoDigits(Math.floor(minutes % 60))}`;

/** The "3:05" or "03:05" of a sum of work as "3 Hours 05 Mins" or "03 Hours 05 Mins"; "45 Mins" within the first hour. */
export function prettyPrintHours(clock: string | undefined): string {
  if (!clock) return '';
  const [hours, minutes] = clock.split(':');
  return Number(hours) ? `${hours} Hours ${minutes} Mins` : `${minutes} Mins`;
}

/** All work on one thing: "01 hrs 05 mins". */
export const convertMinutesToPrettyPrintTime = (minutes?: number) => `${hoursAndMinutes(minutes).replace(':', ' hrs ')} mins`;

/** How long a vehicle stood in a bay: "2 hours 5 mins"; less than a minute is "0 mins". */
export function prettyPrintTimeDiff(from: string, to: string): string {
  const minutes = diffDateInMinutes({ start_time: from, end_time: to });
  const hours = hoursOf(minutes);
  return [hours && `${hours} hours`, (minutes % 60 || !hours) && `${minutes % 60} mins`].filter(Boolean).join(' ');
}

/** A running clock, "25:03:09": by the backend's time, the same on every device. */
export function timer(start_time: string, now: string): string {
  const seconds = Math.max(0, timeDifference(start_time, now));
  return `${hoursAndMinutes(seconds / 60)}:${twoDigits(seconds % 60)}`;
}

/** When work began or ended, where the garage is: "02.30 PM"; "" for nothing. */
export function formatTimeFromDateTime(time: string | null | undefined, zone: string | undefined): string {
  const local = toLocalTimeInStandardFormat(time, zone);
  return local ? to24hrTo12HrsFormat(local.slice(11)).replace(':', '.') : '';
}
