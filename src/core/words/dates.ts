import dayjs from 'dayjs';
import timezone from 'dayjs/plugin/timezone';
import utc from 'dayjs/plugin/utc';

dayjs.extend(utc);
dayjs.extend(timezone);

/** How times travel: in UTC, without a zone. */
const WIRE_FORMAT = 'YYYY-MM-DD[T]HH:mm:ss';

type Zone = string | undefined;
const zoneOrDevice = (zone: Zone) => zone || dayjs.tz.guess();

/** The garage's wall clock as the backend stores it. Null for nothing. An offset after the time says nothing about the garage. */
export function sendUtcDate(local: string | null | undefined, zone: Zone): string | null {
  return local ? dayjs.tz(local.slice(0, 19), zoneOrDevice(zone)).utc().format(WIRE_FORMAT) : null;
}

/** A whole day of the garage, from its first to its last second. */
export const dayStart = (day: string) => `${day.slice(0, 10)}T00:00:00`;
export const dayEnd = (day: string) => `${day.slice(0, 10)}T23:59:59`;
/** Whole days from one to the other. Nothing unless both are given. */
export const wholeDays = (from: string | null | undefined, to: string | null | undefined): [from?: string, to?: string] =>
  from && to ? [dayStart(from), dayEnd(to)] : [];

/** Clocks by their zone. Making one takes as long as a hundred readings, and lists read by the hundred. */
const clocks = new Map<string, Intl.DateTimeFormat>();
function clockOf(zone: string): Intl.DateTimeFormat {
  // Swedish writes "2021-03-05 14:30:00"
  const clock = clocks.get(zone) ?? new Intl.DateTimeFormat('sv', { timeZone: zone, dateStyle: 'short', timeStyle: 'medium' });
  clocks.set(zone, clock);
  return clock;
}

function shown(time: string | null | undefined, zone: Zone, format: string): string | null {
  return time ? dayjs.utc(clockOf(zoneOrDevice(zone)).format(dayjs.utc(time).toDate())).format(format) : null;
}
/** In the names of saved files: "05 Mar 2021 02:30:00 pm". */
export const toLocalTime = (time: string, zone: Zone) => shown(time, zone, 'DD MMM YYYY hh:mm:ss a');
export const toLocalTimeInStandardFormat = (time: string | null | undefined, zone: Zone) => shown(time, zone, WIRE_FORMAT);
/** For templates: "05 Mar 2021 02:30 PM", "" for nothing. */
export const localTime = (time: string | null | undefined, zone: Zone) => shown(time, zone, 'DD MMM YYYY hh:mm A') ?? '';

/** The day of a time as tight places show it: "3/5/21", "" for nothing. */
export const shortDay = (time: string | null | undefined, zone: Zone) => shown(time, zone, 'M/D/YY') ?? '';

/** A day as people read it: "05 Mar 2021", "" for nothing. It is in no other zone than the one it was written in. */
export const localDay = (day: string | null | undefined) => (day ? dayjs.utc(day.slice(0, 10)).format('DD MMM YYYY') : '');

/** The days of a period by the garage's clock: "01 Mar 2021 - 05 Mar 2021". One alone where there is no other. */
export function localDays(from: string | undefined, to: string | undefined, zone: Zone): string {
  const [first, last] = [from, to].map((time) => localDay(toLocalTimeInStandardFormat(time, zone))) as [string, string];
  return !first || first === last ? last : `${first} - ${last}`;
}

/** The months as days are written with them: "Mar", and "03" as the times of the backend hold it. */
export const MONTHS = Array.from({ length: 12 }, (_, month) => {
  const first = dayjs.utc('2024-01-01').month(month);
  return { value: first.format('MM'), name: first.format('MMM') };
});

/** A day on paper for customers: "Mar 5, 2021". */
export const mediumDay = (day: string) => dayjs.utc(day.slice(0, 10)).format('MMM D, YYYY');

/** The garage's clock, not the device's; ahead of now, if asked. */
export const garageNow = (zone: Zone, hoursAhead = 0) => dayjs().add(hoursAhead, 'hour').tz(zoneOrDevice(zone)).format(WIRE_FORMAT);
export const garageToday = (zone: Zone) => garageNow(zone).slice(0, 10);
export const utcNow = () => dayjs.utc().format(WIRE_FORMAT);

/** Seconds from one time to the other. */
export const timeDifference = (from: string, to: string) => dayjs.utc(to).diff(dayjs.utc(from), 'second');

/** Months by the garage's clock, begun ones included: in UTC, a month from the first may begin with the last day of the one before. */
export function monthsBetween(from: string, to: string, zone: Zone): number {
  const [start, end] = [from, to].map((time) => dayjs.utc(toLocalTimeInStandardFormat(time, zone)));
  return Math.ceil(end!.diff(start, 'month', true));
}

/** The same day so many months later, or the last one of a month that lacks it. */
export const monthsLater = (time: string, months: number) => dayjs.utc(time).add(months, 'month').format(WIRE_FORMAT);

/** "14:30:00" as "02:30 PM". */
export const to24hrTo12HrsFormat = (time: string) => dayjs.utc(`2000-01-01T${time}`).format('hh:mm A');

/** An instant by the device's clock, unless a zone is given: "13 Sep 17:56". */
export const shortTime = (instant: number, zone?: string) => dayjs(instant).tz(zoneOrDevice(zone)).format('DD MMM HH:mm');

/** A time in full: "23/12/2025, 3:15:42". */
export const uploadMoment = (instant: number) => dayjs(instant).format('DD/MM/YYYY, h:mm:ss');

/** "Dec 23, 2025, 3:15:42 PM", by the device's clock when the time names its zone. */
export const mediumTime = (time: string) => dayjs(time).format('MMM D, YYYY, h:mm:ss A');
export const localMediumTime = (time: string, zone: Zone) => mediumTime(toLocalTimeInStandardFormat(time, zone)!);
