import dayjs from 'dayjs';
import timezone from 'dayjs/plugin/timezone';
import utc from 'dayjs/plugin/utc';

dayjs.extend(utc);
dayjs.extend(timezone);

/** The format of times in requests and stored records: UTC, without a time zone. */
const WIRE_FORMAT = 'YYYY-MM-DD[T]HH:mm:ss';

type Zone = string | undefined;
const zoneOrDevice = (zone: Zone) => zone || dayjs.tz.guess();

/**
 * Converts a time in the garage's time zone to UTC, as the backend stores it. Ignores an offset at the end of `local`, which isn't the
 * garage's. Returns null if there is no time.
 */
export function sendUtcDate(local: string | null | undefined, zone: Zone): string | null {
  return local ? dayjs.tz(local.slice(0, 19), zoneOrDevice(zone)).utc().format(WIRE_FORMAT) : null;
}

/** The first and the last second of a day. */
export const dayStart = (day: string) => `${day.slice(0, 10)}T00:00:00`;
export const dayEnd = (day: string) => `${day.slice(0, 10)}T23:59:59`;
/** The first second of `from` and the last one of `to`. Empty unless both are set. */
export const wholeDays = (from: string | null | undefined, to: string | null | undefined): [from?: string, to?: string] =>
  from && to ? [dayStart(from), dayEnd(to)] : [];

/** Formatters by time zone. Creating one takes as long as formatting a hundred times, and lists contain hundreds of times. */
const clocks = new Map<string, Intl.DateTimeFormat>();
function clockOf(zone: string): Intl.DateTimeFormat {
  // the Swedish format is "2021-03-05 14:30:00"
  const clock = clocks.get(zone) ?? new Intl.DateTimeFormat('sv', { timeZone: zone, dateStyle: 'short', timeStyle: 'medium' });
  clocks.set(zone, clock);
  return clock;
}

const inZone = (time: string, zone: Zone) => clockOf(zoneOrDevice(zone)).format(dayjs.utc(time).toDate());

/** Converts a time from UTC to the garage's time zone, in the same format. Returns null if there is no time. */
export const toLocalTimeInStandardFormat = (time: string | null | undefined, zone: Zone) =>
  time ? inZone(time, zone).replace(' ', 'T') : null;
/** A time in the garage's time zone for the names of saved files, in English: "05 Mar 2021 02:30:00 pm". */
export const toLocalTime = (time: string, zone: Zone) => dayjs.utc(inZone(time, zone)).format('DD MMM YYYY hh:mm:ss a');

/** "en", "es" or "ar". Always "en" in the local service. */
let pageLanguage = () => 'en';
/** Sets the language of dates. `language` is called each time. */
export const setDateLanguage = (language: () => string) => {
  pageLanguage = language;
};

const months = new Map<string, string[]>();
/** The short names of the months, starting with January. */
export function monthNames(language = pageLanguage()): string[] {
  const existing = months.get(language);
  if (existing) return existing;
  const short = new Intl.DateTimeFormat(language, { month: 'short', timeZone: 'UTC' });
  const names = Array.from({ length: 12 }, (_, month) => short.format(Date.UTC(2024, month)));
  months.set(language, names);
  return names;
}

/**
 * Formats a local time as "05 Mar 2021", followed by the time of day if there is a `timeForm`. `englishDay` is another format for the day,
 * which is used only in English.
 */
export function formatTime(local: string, timeForm = '', englishDay?: string): string {
  const language = pageLanguage();
  const day =
    englishDay && language === 'en'
      ? dayjs.utc(local).format(englishDay)
      : `${local.slice(8, 10)} ${monthNames()[Number(local.slice(5, 7)) - 1]} ${local.slice(0, 4)}`;
  const time = timeForm && dayjs.utc(local).format(timeForm);
  // isolates the day, which is written from right to left in Arabic, from the time and the text around it
  if (language === 'ar') return `\u2067${day}${time && ` \u2066${time}\u2069`}\u2069`;
  return time ? `${day} ${time}` : day;
}

/** "05 Mar 2021 02:30 PM" in the garage's time zone, or "" if there is no time. */
export const localTime = (time: string | null | undefined, zone: Zone) => (time ? formatTime(inZone(time, zone), 'hh:mm A') : '');
/** "05 Mar 2021", or "" if there is no day. The day isn't converted to another time zone. */
export const localDay = (day: string | null | undefined) => (day ? formatTime(day) : '');
/** The day of a time in the garage's time zone. */
export const dayOfTime = (time: string | null | undefined, zone: Zone) => localDay(toLocalTimeInStandardFormat(time, zone));

/** "01 Mar 2021 - 05 Mar 2021", or a single day if both are the same or one is missing. */
export const daysFromTo = (from: string | null | undefined, to: string | null | undefined) =>
  [...new Set([localDay(from), localDay(to)])].filter(Boolean).join(' - ');
/** The same for a period between two times in UTC. */
export const localDays = (from: string | undefined, to: string | undefined, zone: Zone) =>
  daysFromTo(toLocalTimeInStandardFormat(from, zone), toLocalTimeInStandardFormat(to, zone));

/** The current time in the garage's time zone, or a later one. */
export const garageNow = (zone: Zone, hoursAhead = 0) => dayjs().add(hoursAhead, 'hour').tz(zoneOrDevice(zone)).format(WIRE_FORMAT);
export const garageToday = (zone: Zone) => garageNow(zone).slice(0, 10);
export const utcNow = () => dayjs.utc().format(WIRE_FORMAT);

/** In seconds. */
export const timeDifference = (from: string, to: string) => dayjs.utc(to).diff(dayjs.utc(from), 'second');

/**
 * The number of months, rounded up, in the garage's time zone. In UTC, a month that starts on the 1st may start on the last day of the
 * previous month.
 */
export function monthsBetween(from: string, to: string, zone: Zone): number {
  const [start, end] = [from, to].map((time) => dayjs.utc(toLocalTimeInStandardFormat(time, zone)));
  return Math.ceil(end!.diff(start, 'month', true));
}

/** The same day some months later, or the last day of a month that is too short. */
export const monthsLater = (time: string, months: number) => dayjs.utc(time).add(months, 'month').format(WIRE_FORMAT);

/** Converts "14:30:00" to "02:30 PM". */
export const to24hrTo12HrsFormat = (time: string) => dayjs.utc(`2000-01-01T${time}`).format('hh:mm A');

/** "23/12/2025, 3:15:42" in the device's time zone. */
export const uploadMoment = (instant: number) => dayjs(instant).format('DD/MM/YYYY, h:mm:ss');
