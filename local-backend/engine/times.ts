import dayjs from 'dayjs';
import timezone from 'dayjs/plugin/timezone.js';
import utc from 'dayjs/plugin/utc.js';
import { Refusal } from './errors';

dayjs.extend(utc);
dayjs.extend(timezone);

// Times travel as UTC without a zone mark, so that their texts sort like the times.
const FORM = 'YYYY-MM-DDTHH:mm:ss';
const DAY = /^\d{4}-\d\d-\d\d$/;
const LOCAL_FORM = /T[\d:.]+$/;

let pretended: string | undefined;
export const utcNow = () => pretended ?? dayjs.utc().format(FORM);

/** The present time, or the second after that of a former change: no two changes of a record have the same. */
export function timeAfter(former = ''): string {
  const now = utcNow();
  return former < now ? now : dayjs.utc(former).add(1, 'second').format(FORM);
}

/** Stored times have no zone mark: read without it they would follow the clocks that change where this machine stands. */
export const hoursBetween = (from: string, to: string) => (Date.parse(`${to}Z`) - Date.parse(`${from}Z`)) / 3600_000;

export const later = (time: string, hours: number) => new Date(Date.parse(`${time}Z`) + hours * 3600_000).toISOString().slice(0, 19);

/** Does something as if it were that time. */
export function at<R>(time: string, work: () => R): R {
  pretended = time;
  try {
    return work();
  } finally {
    pretended = undefined;
  }
}

const noDate = (given: string) => new Refusal(`"${given}" is not a date`);
/** Clocks make a 3 March of 31 February. */
const isDay = (given: string) => {
  const time = new Date(`${given.slice(0, 10)}T00:00:00Z`);
  return !Number.isNaN(time.getTime()) && time.toISOString().startsWith(given.slice(0, 10));
};

/** A time as the client wrote it, with or without fraction and zone, in the stored form. */
export function toUtc(given: string): string {
  const time = new Date(LOCAL_FORM.test(given) ? `${given}Z` : given);
  if (!isDay(given) || Number.isNaN(time.getTime())) throw noDate(given);
  return time.toISOString().slice(0, 19);
}

export function localToUtc(local: string, zone: string): string {
  const time = dayjs.tz(local.slice(0, 19), zone);
  if (!isDay(local) || !time.isValid()) throw noDate(local);
  return time.utc().format(FORM);
}

const clocks = new Map<string, Intl.DateTimeFormat>();
export function utcToLocal(time: string, zone: string): string {
  // Swedish dates are written as ours; making such a clock takes long
  const clock = clocks.get(zone) ?? new Intl.DateTimeFormat('sv', { timeZone: zone, dateStyle: 'short', timeStyle: 'medium' });
  clocks.set(zone, clock);
  return clock.format(new Date(`${time}Z`)).replace(' ', 'T');
}

/** The name of a time's day where the garage is: "MONDAY". */
export const weekday = (time: string, zone: string) => dayjs.utc(time).tz(zone).format('dddd').toUpperCase();

/** Start or end of a period in UTC; a bare day means the whole day in the garage. */
export function bound(given: string, zone: string, edge: 'start' | 'end', isLocal = false): string {
  if (DAY.test(given)) return localToUtc(`${given}T${edge === 'start' ? '00:00:00' : '23:59:59'}`, zone);
  return isLocal ? localToUtc(given, zone) : toUtc(given);
}
