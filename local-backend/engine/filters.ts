import { zoneOf, type Call } from './call';
import { asText, type Audited, type Kind } from './records';
import { bound } from './times';

/** Whether a record fits the text given in the query; 2 is an exact hit, which goes to the top. */
export type Filter<T> = (record: T, given: string, call: Call) => boolean | number;
export type Filters<T> = Record<string, Filter<T>>;

/** The member is one of the joined values. */
export const among =
  <T>(member: keyof T): Filter<T> =>
  (record, given) =>
    given.split(',').includes(asText(record[member]));

/** One of the members holds the text. */
export const holds =
  <T>(...members: (keyof T)[]): Filter<T> =>
  (record, given) =>
    textFit(
      given,
      members.map((member) => record[member]),
    );

export function textFit(given: string, values: unknown[]): number {
  const sought = given.trim().toLowerCase();
  return Math.max(
    0,
    ...values.map((value) => asText(value).toLowerCase()).map((value) => (value === sought ? 2 : +value.includes(sought))),
  );
}

export const since =
  <T>(member: keyof T): Filter<T> =>
  (record, given, call) =>
    asText(record[member]) >= bound(given, zoneOf(call), 'start');

export const until =
  <T>(member: keyof T): Filter<T> =>
  (record, given, call) =>
    !!record[member] && asText(record[member]) <= bound(given, zoneOf(call), 'end');

/** The records of the asked garages that fit every filter found in the query: exact hits first, then the newest. */
export function search<T extends Audited>(kind: Kind<T>, filters: Filters<T> = {}) {
  return (call: Call): T[] => {
    const given = Object.entries(filters).flatMap(([key, filter]) => (call.query[key] ? [{ filter, text: call.query[key] }] : []));
    if (given.some(({ text }) => text === 'null')) return [];
    const records = call.garage_ids.flatMap((garage_id) => call.store.all(kind, { garage_id } as Partial<T>));
    if (call.garage_ids.length > 1) records.sort((a, b) => Number(b[kind.id]) - Number(a[kind.id]));
    const fits = new Map(records.map((record) => [record, given.map(({ filter, text }) => Number(filter(record, text, call)))]));
    const exact = (record: T) => +fits.get(record)!.includes(2);
    return records.filter((record) => fits.get(record)!.every(Boolean)).sort((a, b) => exact(b) - exact(a));
  };
}
