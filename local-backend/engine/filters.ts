import { bare } from '#core/words/text';
import { plateKey } from '#rules/vehicles/vehicle-rules';
import { zoneOf, type Call } from './call';
import { asText } from './records';
import { bound } from './times';

/**
 * Given the query's text, tells whether a record fits; 2 is an exact hit, which goes to the top. A filter that names the `members` it looks
 * at is quick, however many records there are: only those that fit are read.
 */
export interface Filter<T> {
  (given: string, call: Call): (record: T) => boolean | number;
  members?: readonly (keyof T & string)[];
}
export type Filters<T> = Record<string, Filter<T>>;

export const lookingAt = <T, M extends keyof T & string>(
  members: readonly M[],
  filter: (given: string, call: Call) => (record: Pick<T, M>) => boolean | number,
): Filter<T> => Object.assign((given: string, call: Call) => filter(given, call), { members });

/** Any test of a record against the text given. */
export const where =
  <T>(fits: (record: T, given: string) => boolean | number): Filter<T> =>
  (given) =>
  (record) =>
    fits(record, given);

/** The member is one of the joined values. */
export const among = <T>(member: keyof T & string): Filter<T> =>
  lookingAt([member], (given) => {
    const wanted = given.split(',');
    return (record) => wanted.includes(asText(record[member]));
  });

/** One of the members holds the text. */
export const holds = <T>(...members: (keyof T & string)[]): Filter<T> =>
  lookingAt(members, (given) => {
    const fitOf = textFit(given);
    return (record) => fitOf(...members.map((member) => record[member]));
  });

/** How well texts fit what is searched for: 2 is that very text, 1 holds it. */
export function textFit(given: string): (...texts: unknown[]) => number {
  const sought = bare(given.trim());
  return (...texts) => {
    let best = 0;
    for (const value of texts) {
      const text = bare(asText(value));
      if (text === sought) return 2;
      if (text.includes(sought)) best = 1;
    }
    return best;
  };
}

/** Plates are written with blanks and dashes and without: all find each other. */
export function plateFit(given: string): (...plates: unknown[]) => number {
  const sought = plateKey(given);
  // "50%" is no plate, and every plate would hold a text without letters and digits
  if (!sought || /[^\p{L}\p{N}\s\p{Pd}]/u.test(given)) return () => 0;
  const fitOf = textFit(sought);
  return (...plates) => fitOf(...plates.map((plate) => plateKey(asText(plate))));
}

/** One of the members is a plate that holds the text. */
export const holdsPlate = <T>(...members: (keyof T & string)[]): Filter<T> =>
  lookingAt(members, (given) => {
    const fitOf = plateFit(given);
    return (record) => fitOf(...members.map((member) => record[member]));
  });
/** The member is this very plate. */
export const isPlate = <T>(member: keyof T & string): Filter<T> =>
  lookingAt([member], (given) => {
    const fitOf = plateFit(given);
    return (record) => fitOf(record[member]) === 2;
  });

/** For requests whose times are written by the garage's clock. */
export const inLocalTime = () => true;
const inUtc = () => false;

/** One member, or several of which the first that is there counts. */
type TimeOf<T> = (keyof T & string) | readonly (keyof T & string)[];
const timeIn = <T>(record: T, members: readonly (keyof T)[]) => asText(record[members.find((member) => record[member]) ?? members[0]!]);

/** The time lies in a period that begins or ends with the day or time given. */
export function since<T>(time: TimeOf<T>, isLocal: (call: Call) => boolean = inUtc): Filter<T> {
  const members = [time].flat() as (keyof T & string)[];
  return lookingAt(members, (given, call) => {
    const start = bound(given, zoneOf(call), 'start', isLocal(call));
    return (record) => timeIn(record, members) >= start;
  });
}
export function until<T>(time: TimeOf<T>, isLocal: (call: Call) => boolean = inUtc): Filter<T> {
  const members = [time].flat() as (keyof T & string)[];
  return lookingAt(members, (given, call) => {
    const end = bound(given, zoneOf(call), 'end', isLocal(call));
    return (record) => !!timeIn(record, members) && timeIn(record, members) <= end;
  });
}
