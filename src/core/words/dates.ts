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

const onClock = (time: string, zone: Zone) => clockOf(zoneOrDevice(zone)).format(dayjs.utc(time).toDate());

/** The same time by the garage's clock, in the form of the backend. Null for nothing. */
export const toLocalTimeInStandardFormat = (time: string | null | undefined, zone: Zone) =>
  time ? onClock(time, zone).replace(' ', 'T') : null;
/** In the names of saved files, whatever the language: "05 Mar 2021 02:30:00 pm". */
export const toLocalTime = (time: string, zone: Zone) => dayjs.utc(onClock(time, zone)).format('DD MMM YYYY hh:mm:ss a');

/** "en", "es" or "ar". The local service has no page and writes English. */
let pageLanguage = () => 'en';
/** People read days in the language that is given here. */
export const writeDaysIn = (language: () => string) => {
  pageLanguage = language;
};

const months = new Map<string, string[]>();
/** The short names of the months, from January on. */
export function monthNames(language = pageLanguage()): string[] {
  const existing = months.get(language);
  if (existing) return existing;
  const short = new Intl.DateTimeFormat(language, { month: 'short', timeZone: 'UTC' });
  const names = Array.from({ length: 12 }, (_, month) => short.format(Date.UTC(2024, month)));
  months.set(language, names);
  return names;
}

/**
 * A local time as people read it: "05 Mar 2021", with the time of day in the form that is asked for. Some places have a form of their own
 * for the day, which is English: other languages know one.
 */
export function writtenTime(local: string, timeForm = '', englishDay?: string): string {
  const language = pageLanguage();
  const day =
    englishDay && language === 'en'
      ? dayjs.utc(local).format(englishDay)
      : `${local.slice(8, 10)} ${monthNames()[Number(local.slice(5, 7)) - 1]} ${local.slice(0, 4)}`;
  const time = timeForm && dayjs.utc(local).format(timeForm);
  // an Arabic day runs from right to left and the time after it doesn't, whatever stands beside them
  if (language === 'ar') return `\u2067${day}${time && ` \u2066${time}\u2069`}\u2069`;
  return time ? `${day} ${time}` : day;
}

/** "05 Mar 2021 02:30 PM" by the garage's clock, "" for nothing. */
export const localTime = (time: string | null | undefined, zone: Zone) => (time ? writtenTime(onClock(time, zone), 'hh:mm A') : '');
/** "05 Mar 2021", "" for nothing. The day is in no other zone than the one it was written in. */
export const localDay = (day: string | null | undefined) => (day ? writtenTime(day) : '');
/** The day of a time by the garage's clock. */
export const dayOfTime = (time: string | null | undefined, zone: Zone) => localDay(toLocalTimeInStandardFormat(time, zone));

/** The days of a period: "01 Mar 2021 - 05 Mar 2021". One alone where there is no other. */
export const daysFromTo = (from: string | null | undefined, to: string | null | undefined) =>
  [...new Set([localDay(from), localDay(to)])].filter(Boolean).join(' - ');
/** The days of a period that is given by its first and last time. */
export const localDays = (from: string | undefined, to: string | undefined, zone: Zone) =>
  daysFromTo(toLocalTimeInStandardFormat(from, zone), toLocalTimeInStandardFormat(to, zone));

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

/** A time in full: "23/12/2025, 3:15:42". */
export const uploadMoment = (instant: number) => dayjs(instant).format('DD/MM/YYYY, h:mm:ss');
