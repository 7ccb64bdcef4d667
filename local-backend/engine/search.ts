import type { Call } from './call';
import type { Filters } from './filters';
import type { Audited, RecordType } from './records';

/** Returns the records that a request refers to. */
export type Rows<T> = (call: Call) => T[];
/**
 * Records found by the index in memory, which is fast for any number of records. `find` returns index entries, `read` the complete records.
 * Read only those that are needed.
 */
export interface Found<T> extends Rows<T> {
  find: (call: Call) => T[];
  read: (call: Call, found: T[]) => T[];
}

/** Selects some of the rows, and reads only these if the rows come from the index. */
export function readSome<T>(rows: Rows<T> | Found<T>, call: Call, some: (found: T[]) => T[]): T[] {
  return 'find' in rows ? rows.read(call, some(rows.find(call))) : some(rows(call));
}

/** Filters or sorts the index entries before they are read. */
export const refined = <T>({ find, read }: Found<T>, refine: (found: T[], call: Call) => T[]): Found<T> =>
  foundBy((call) => refine(find(call), call), read);

const foundBy = <T>(find: Found<T>['find'], read: Found<T>['read']): Found<T> =>
  Object.assign((call: Call) => read(call, find(call)), { find, read });

export const oldestFirst = <T>(rows: Found<T>) => refined(rows, (found) => found.reverse());

/** For suggestions: an array of ten records per page. */
export const tenOf =
  <T>(rows: Rows<T>) =>
  (call: Call) => {
    const from = 10 * (Number(call.query['page']) || 0);
    return readSome(rows, call, (found) => found.slice(from, from + 10));
  };

const whole = <T>({ store }: Call, recordType: RecordType<T>, found: readonly T[]): T[] => {
  const ids = found.map((item) => Number(item[recordType.id]));
  return store.read(recordType, ids);
};
/** Like `search`, with a function of its own that finds the index entries. */
export const findable = <T>(recordType: RecordType<T>, find: Found<T>['find']) =>
  foundBy(find, (call, found) => whole(call, recordType, found));

/** Adds members to the index of a record type. */
export function lookThrough<T>(recordType: RecordType<T>, ...members: (keyof T & string)[]): void {
  for (const member of members) recordType.foundBy.add(member);
}

/** The matching index entries of the request's garages, newest first. */
export function* indexEntries<T extends Audited>(
  { store, garage_ids }: Call,
  recordType: RecordType<T>,
  fits: (indexEntry: T) => boolean = () => true,
): Iterable<T> {
  const all = store.indexEntries(recordType);
  for (let place = all.length - 1; place >= 0; place--) {
    const indexEntry = all[place]!;
    if (garage_ids.includes(indexEntry.garage_id!) && fits(indexEntry)) yield indexEntry;
  }
}

/** The complete records that match by these members, newest first. */
export function choose<T extends Audited, M extends keyof T & string>(recordType: RecordType<T>, ...members: M[]) {
  lookThrough(recordType, ...members);
  return (call: Call, fits: (indexEntry: Pick<T, M>) => boolean): T[] => whole(call, recordType, [...indexEntries(call, recordType, fits)]);
}

/** The records that match all filters in the query. Exact matches first, then the newest. */
export function search<T extends Audited>(recordType: RecordType<T>, filters: Filters<T> = {}) {
  lookThrough(recordType, ...Object.values(filters).flatMap(({ members = [] }) => members));
  return findable(recordType, (call) => {
    const input = Object.entries(filters).flatMap(([key, filter]) => (call.query[key] ? [{ filter, text: call.query[key] }] : []));
    if (input.some(({ text }) => text === 'null')) return [];
    const quick = input.filter(({ filter }) => filter.members).map(({ filter, text }) => filter(text, call));
    const thorough = input.filter(({ filter }) => !filter.members).map(({ filter, text }) => filter(text, call));
    const fitting = filtered(indexEntries(call, recordType), quick);
    return thorough.length ? filtered(whole(call, recordType, fitting), thorough) : fitting;
  });
}

/** Applies the tests. Exact matches come first. */
function filtered<T>(records: Iterable<T>, tests: ((record: T) => boolean | number)[]): T[] {
  const [exact, others]: [T[], T[]] = [[], []];
  for (const record of records) {
    const fits = fit(record, tests);
    if (fits) (fits > 1 ? exact : others).push(record);
  }
  return exact.length ? exact.concat(others) : others;
}

/** 0 if a test fails, 2 if one is an exact match, otherwise 1. */
function fit<T>(record: T, tests: ((record: T) => boolean | number)[]): number {
  let best = 1;
  for (const test of tests) {
    const fits = Number(test(record));
    if (!fits) return 0;
    best = Math.max(best, fits);
  }
  return best;
}
