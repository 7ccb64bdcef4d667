import dayjs from 'dayjs';
import timezone from 'dayjs/plugin/timezone.js';
import utc from 'dayjs/plugin/utc.js';
import { UntranslatedRefusal } from './errors';

dayjs.extend(utc);
dayjs.extend(timezone);

// Times are stored in UTC without a "Z", so that sorting the texts sorts the times.
const FORM = 'YYYY-MM-DDTHH:mm:ss';
const DAY = /^\d{4}-\d\d-\d\d$/;
const LOCAL_FORM = /T[\d:.]+$/;

/** Set by `at`. */
let fixedTime: string | undefined;
export const utcNow = () => fixedTime ?? dayjs.utc().format(FORM);

/** The current time, but at least a second after `previous`, so that two changes of a record never have the same `updated_at`. */
export function timeAfter(previous = ''): string {
  const now = utcNow();
  return previous < now ? now : dayjs.utc(previous).add(1, 'second').format(FORM);
}

// without the added "Z", the times would be read as local times of this machine, with daylight saving
export const hoursBetween = (from: string, to: string) => (Date.parse(`${to}Z`) - Date.parse(`${from}Z`)) / 3600_000;

export const addHours = (time: string, hours: number) => new Date(Date.parse(`${time}Z`) + hours * 3600_000).toISOString().slice(0, 19);

/** Runs `work` as if it were this time. */
export function at<R>(time: string, work: () => R): R {
  fixedTime = time;
  try {
    return work();
  } finally {
    fixedTime = undefined;
  }
}

const dateError = (input: string) => new UntranslatedRefusal(`"${input}" is not a date`);
/** Date libraries read 31 February as 3 March. */
const isDay = (input: string) => {
  const time = new Date(`${input.slice(0, 10)}T00:00:00Z`);
  return !Number.isNaN(time.getTime()) && time.toISOString().startsWith(input.slice(0, 10));
};

/** Converts a time sent by a client, with or without fraction and time zone, to the stored format. */
export function toUtc(input: string): string {
  const time = new Date(LOCAL_FORM.test(input) ? `${input}Z` : input);
  if (!isDay(input) || Number.isNaN(time.getTime())) throw dateError(input);
  return time.toISOString().slice(0, 19);
}

export function localToUtc(local: string, zone: string): string {
  const time = dayjs.tz(local.slice(0, 19), zone);
  if (!isDay(local) || !time.isValid()) throw dateError(local);
  return time.utc().format(FORM);
}

const formatters = new Map<string, Intl.DateTimeFormat>();
export function utcToLocal(time: string, zone: string): string {
  // Swedish dates have the stored format; cached, because creating a formatter is slow
  const formatter = formatters.get(zone) ?? new Intl.DateTimeFormat('sv', { timeZone: zone, dateStyle: 'short', timeStyle: 'medium' });
  formatters.set(zone, formatter);
  return formatter.format(new Date(`${time}Z`)).replace(' ', 'T');
}

/** The day of the week in the garage's time zone: "MONDAY". */
export const weekday = (time: string, zone: string) => dayjs.utc(time).tz(zone).format('dddd').toUpperCase();

/** The start or end of a period in UTC. A date without a time means the whole day in the garage's time zone. */
export function bound(input: string, zone: string, edge: 'start' | 'end', isLocal = false): string {
  if (DAY.test(input)) return localToUtc(`${input}T${edge === 'start' ? '00:00:00' : '23:59:59'}`, zone);
  return isLocal ? localToUtc(input, zone) : toUtc(input);
}
