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
export function readSome<T>(rows: Rows<T> | Found<T>, call: Call, select: (found: T[]) => T[]): T[] {
  return 'find' in rows ? rows.read(call, select(rows.find(call))) : select(rows(call));
}

/** Filters or sorts the index entries before they are read. */
export const refineRows = <T>({ find, read }: Found<T>, refine: (found: T[], call: Call) => T[]): Found<T> =>
  foundBy((call) => refine(find(call), call), read);

const foundBy = <T>(find: Found<T>['find'], read: Found<T>['read']): Found<T> =>
  Object.assign((call: Call) => read(call, find(call)), { find, read });

export const oldestFirst = <T>(rows: Found<T>) => refineRows(rows, (found) => found.reverse());

/** For suggestions: an array of ten records per page. */
export const tenOf =
  <T>(rows: Rows<T>) =>
  (call: Call) => {
    const from = 10 * (Number(call.query['page']) || 0);
    return readSome(rows, call, (found) => found.slice(from, from + 10));
  };

const readRecords = <T>({ store }: Call, recordType: RecordType<T>, found: readonly T[]): T[] => {
  const ids = found.map((item) => Number(item[recordType.id]));
  return store.read(recordType, ids);
};
/** Like `search`, with a function of its own that finds the index entries. */
export const findable = <T>(recordType: RecordType<T>, find: Found<T>['find']) =>
  foundBy(find, (call, found) => readRecords(call, recordType, found));

/** Adds members to the index of a record type. */
export function addToIndex<T>(recordType: RecordType<T>, ...members: (keyof T & string)[]): void {
  for (const member of members) recordType.foundBy.add(member);
}

/** The matching index entries of the request's garages, newest first. */
export function* indexEntries<T extends Audited>(
  { store, garage_ids }: Call,
  recordType: RecordType<T>,
  matches: (indexEntry: T) => boolean = () => true,
): Iterable<T> {
  const all = store.indexEntries(recordType);
  for (let index = all.length - 1; index >= 0; index--) {
    const indexEntry = all[index]!;
    if (garage_ids.includes(indexEntry.garage_id!) && matches(indexEntry)) yield indexEntry;
  }
}

/** Returns a function that finds complete records by these members, newest first. */
export function findBy<T extends Audited, M extends keyof T & string>(recordType: RecordType<T>, ...members: M[]) {
  addToIndex(recordType, ...members);
  return (call: Call, matches: (indexEntry: Pick<T, M>) => boolean): T[] =>
    readRecords(call, recordType, [...indexEntries(call, recordType, matches)]);
}

/** The records that match all filters in the query. Exact matches first, then the newest. */
export function search<T extends Audited>(recordType: RecordType<T>, filters: Filters<T> = {}) {
  addToIndex(recordType, ...Object.values(filters).flatMap(({ members = [] }) => members));
  return findable(recordType, (call) => {
    const searches = Object.entries(filters).flatMap(([key, filter]) => (call.query[key] ? [{ filter, text: call.query[key] }] : []));
    if (searches.some(({ text }) => text === 'null')) return [];
    const indexTests = searches.filter(({ filter }) => filter.members).map(({ filter, text }) => filter(text, call));
    const recordTests = searches.filter(({ filter }) => !filter.members).map(({ filter, text }) => filter(text, call));
    const entries = applyTests(indexEntries(call, recordType), indexTests);
    return recordTests.length ? applyTests(readRecords(call, recordType, entries), recordTests) : entries;
  });
}

/** Applies the tests. Exact matches come first. */
function applyTests<T>(records: Iterable<T>, tests: ((record: T) => boolean | number)[]): T[] {
  const [exact, others]: [T[], T[]] = [[], []];
  for (const record of records) {
    const score = scoreOf(record, tests);
    if (score) (score > 1 ? exact : others).push(record);
  }
  return exact.length ? exact.concat(others) : others;
}

/** 0 if a test fails, 2 if one is an exact match, otherwise 1. */
function scoreOf<T>(record: T, tests: ((record: T) => boolean | number)[]): number {
  let best = 1;
  for (const test of tests) {
    const score = Number(test(record));
    if (!score) return 0;
    best = Math.max(best, score);
  }
  return best;
}
