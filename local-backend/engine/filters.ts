import { toSearchable } from '#core/words/text';
import { plateKey } from '#rules/vehicles/vehicle-rules';
import { zoneOf, type Call } from './call';
import { asText } from './records';
import { bound } from './times';

/**
 * Creates a test for records from the text of a query parameter. The test returns 2 for an exact match, which is listed first. A filter
 * that declares the `members` it uses runs on the index in memory, so it stays fast with many records.
 */
export interface Filter<T> {
  (input: string, call: Call): (record: T) => boolean | number;
  members?: readonly (keyof T & string)[];
}
export type Filters<T> = Record<string, Filter<T>>;

export const lookingAt = <T, M extends keyof T & string>(
  members: readonly M[],
  filter: (input: string, call: Call) => (record: Pick<T, M>) => boolean | number,
): Filter<T> => Object.assign((input: string, call: Call) => filter(input, call), { members });

/** A filter with any test. It can't use the index. */
export const where =
  <T>(matches: (record: T, input: string) => boolean | number): Filter<T> =>
  (input) =>
  (record) =>
    matches(record, input);

/** The member is one of the comma-separated values. */
export const among = <T>(member: keyof T & string): Filter<T> =>
  lookingAt([member], (input) => {
    const values = input.split(',');
    return (record) => values.includes(asText(record[member]));
  });

/** One of the members contains the text. */
export const contains = <T>(...members: (keyof T & string)[]): Filter<T> =>
  lookingAt(members, (input) => {
    const scoreOf = matchText(input);
    return (record) => scoreOf(...members.map((member) => record[member]));
  });

/** How well texts match the search: 2 if one is equal, 1 if one contains it. */
export function matchText(input: string): (...texts: unknown[]) => number {
  const query = toSearchable(input.trim());
  return (...texts) => {
    let best = 0;
    for (const value of texts) {
      const text = toSearchable(asText(value));
      if (text === query) return 2;
      if (text.includes(query)) best = 1;
    }
    return best;
  };
}

/** Compares registration numbers without spaces and dashes. */
export function matchPlate(input: string): (...plates: unknown[]) => number {
  const query = plateKey(input);
  // "50%" isn't a registration number, and a text without letters and digits would match all of them
  if (!query || /[^\p{L}\p{N}\s\p{Pd}]/u.test(input)) return () => 0;
  const scoreOf = matchText(query);
  return (...plates) => scoreOf(...plates.map((plate) => plateKey(asText(plate))));
}

/** One of the members is a registration number that contains the text. */
export const containsPlate = <T>(...members: (keyof T & string)[]): Filter<T> =>
  lookingAt(members, (input) => {
    const scoreOf = matchPlate(input);
    return (record) => scoreOf(...members.map((member) => record[member]));
  });
/** The member is exactly this registration number. */
export const isPlate = <T>(member: keyof T & string): Filter<T> =>
  lookingAt([member], (input) => {
    const scoreOf = matchPlate(input);
    return (record) => scoreOf(record[member]) === 2;
  });

/** For requests whose times are in the garage's time zone instead of UTC. */
export const inLocalTime = () => true;
const inUtc = () => false;

/** One member, or several of which the first with a value is used. */
type TimeOf<T> = (keyof T & string) | readonly (keyof T & string)[];
const timeIn = <T>(record: T, members: readonly (keyof T)[]) => asText(record[members.find((member) => record[member]) ?? members[0]!]);

/** The time is in a period that starts or ends at the given day or time. */
export function since<T>(time: TimeOf<T>, isLocal: (call: Call) => boolean = inUtc): Filter<T> {
  const members = [time].flat() as (keyof T & string)[];
  return lookingAt(members, (input, call) => {
    const start = bound(input, zoneOf(call), 'start', isLocal(call));
    return (record) => timeIn(record, members) >= start;
  });
}
export function until<T>(time: TimeOf<T>, isLocal: (call: Call) => boolean = inUtc): Filter<T> {
  const members = [time].flat() as (keyof T & string)[];
  return lookingAt(members, (input, call) => {
    const end = bound(input, zoneOf(call), 'end', isLocal(call));
    return (record) => !!timeIn(record, members) && timeIn(record, members) <= end;
  });
}
