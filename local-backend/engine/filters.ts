import { plateKey } from '#rules/vehicles/vehicle-rules';
import { zoneOf, type Call } from './call';
import { asText, type Audited, type Kind } from './records';
import { bound } from './times';

/** Given the query's text, tells whether a record fits; 2 is an exact hit, which goes to the top. */
export type Filter<T> = (given: string, call: Call) => (record: T) => boolean | number;
export type Filters<T> = Record<string, Filter<T>>;

/** Any test of a record against the text given. */
export const where =
  <T>(fits: (record: T, given: string) => boolean | number): Filter<T> =>
  (given) =>
  (record) =>
    fits(record, given);

/** The member is one of the joined values. */
export const among =
  <T>(member: keyof T): Filter<T> =>
  (given) => {
    const wanted = given.split(',');
    return (record) => wanted.includes(asText(record[member]));
  };

/** One of the members holds the text. */
export const holds =
  <T>(...members: (keyof T)[]): Filter<T> =>
  (given) =>
  (record) =>
    textFit(
      given,
      members.map((member) => record[member]),
    );

export function textFit(given: string, values: unknown[]): number {
  const sought = given.trim().toLowerCase();
  const fits = values.map((value) => asText(value).toLowerCase()).map((value) => (value === sought ? 2 : Number(value.includes(sought))));
  return Math.max(0, ...fits);
}

/** Plates are written with blanks and dashes and without: all find each other. */
export function plateFit(given: string, plates: unknown[]): number {
  const sought = plateKey(given);
  // "50%" is no plate, and every plate would hold a text without letters and digits
  if (!sought || /[^\p{L}\p{N}\s\p{Pd}]/u.test(given)) return 0;
  return textFit(
    sought,
    plates.map((plate) => plateKey(asText(plate))),
  );
}

/** For requests whose times are written by the garage's clock. */
export const inLocalTime = () => true;
const inUtc = () => false;

type TimeOf<T> = keyof T | ((record: T) => string | undefined);
const timeIn = <T>(record: T, time: TimeOf<T>) => asText(typeof time === 'function' ? time(record) : record[time]);

/** The time lies in a period that begins or ends with the day or time given. */
export const since =
  <T>(time: TimeOf<T>, isLocal: (call: Call) => boolean = inUtc): Filter<T> =>
  (given, call) => {
    const start = bound(given, zoneOf(call), 'start', isLocal(call));
    return (record) => timeIn(record, time) >= start;
  };
export const until =
  <T>(time: TimeOf<T>, isLocal: (call: Call) => boolean = inUtc): Filter<T> =>
  (given, call) => {
    const end = bound(given, zoneOf(call), 'end', isLocal(call));
    return (record) => !!timeIn(record, time) && timeIn(record, time) <= end;
  };

export const oldestFirst =
  <T>(rows: (call: Call) => T[]) =>
  (call: Call) =>
    rows(call).reverse();

/** For suggestions: a plain list, ten at a time. */
export const tenOf =
  <T>(rows: (call: Call) => T[]) =>
  (call: Call) => {
    const from = 10 * (Number(call.query['page']) || 0);
    return rows(call).slice(from, from + 10);
  };

/** The records of the asked garages that fit every filter found in the query: exact hits first, then the newest. */
export function search<T extends Audited>(kind: Kind<T>, filters: Filters<T> = {}) {
  return (call: Call): T[] => {
    const given = Object.entries(filters).flatMap(([key, filter]) => (call.query[key] ? [{ filter, text: call.query[key] }] : []));
    if (given.some(({ text }) => text === 'null')) return [];
    const tests = given.map(({ filter, text }) => filter(text, call));
    const records = call.garage_ids.flatMap((garage_id) => call.store.all(kind, { garage_id } as Partial<T>));
    if (call.garage_ids.length > 1) records.sort((a, b) => Number(b[kind.id]) - Number(a[kind.id]));
    const fits = new Map(records.map((record) => [record, tests.map((test) => Number(test(record)))]));
    const exact = (record: T) => +fits.get(record)!.includes(2);
    return records.filter((record) => fits.get(record)!.every(Boolean)).sort((a, b) => exact(b) - exact(a));
  };
}
