import type { FormVersions } from './edited-lists';

interface Row<T> {
  row: T;
  /** Everything that users can change in the row, as JSON. */
  content: string;
}
export type KeyedRows<T> = ReadonlyMap<string, Row<T>>;

/**
 * Gives each row a unique key, so that versions of a list can be compared. `keyOf` needn't be unique: a second row with the same part, for
 * example, gets another key. If there is a `previous` version, rows get the key of the previous row with the same content, or else the next
 * free one.
 */
export function keyRows<T>(
  rows: readonly T[],
  keyOf: (row: T) => unknown,
  contentOf: (row: T, index: number) => unknown,
  previous: KeyedRows<T> = new Map(),
): KeyedRows<T> {
  const all = rows.map((row, index) => ({ row, content: JSON.stringify(contentOf(row, index)), subject: String(keyOf(row)) }));
  const usedKeys = new Set<string>();
  const keyFor = (subject: string, matches: (key: string) => boolean) => {
    let key = subject;
    while (usedKeys.has(key) || (previous.has(key) && !matches(key))) key += ' again';
    return key;
  };
  const useKey = (key: string) => (usedKeys.add(key), key);
  const unchanged = all.map(({ subject, content }) => {
    const key = keyFor(subject, (value) => previous.get(value)!.content === content);
    return previous.has(key) ? useKey(key) : undefined;
  });
  return new Map(
    all.map(({ row, content, subject }, index) => [unchanged[index] ?? useKey(keyFor(subject, () => true)), { row, content }]),
  );
}

/** Sorts the user's own rows with the same `keyOf` as in the form, so that the user finds a row where it was typed. */
function inFormOrder(keys: readonly string[], own: KeyedRows<unknown>): string[] {
  const subjectOf = (key: string) => key.replace(/( again)+$/, '');
  const ownKeys = new Map<string, string[]>();
  for (const key of own.keys()) ownKeys.set(subjectOf(key), [...(ownKeys.get(subjectOf(key)) ?? []), key]);
  return keys.map((key) => (own.has(key) ? ownKeys.get(subjectOf(key))!.shift()! : key));
}

/**
 * Merges a list that two users have changed: the user's version, the previous one and the stored one. Where both have changed a row, the
 * stored one is used, unless `keepsOwn` is set.
 */
export function mergeRows<T>(
  [own, previous, stored]: [KeyedRows<T>, KeyedRows<T>, KeyedRows<T>],
  keepsOwn = false,
): { rows: Map<string, T>; conflicts: T[] } {
  const conflicts: T[] = [];
  const rows = new Map<string, T>();
  const keys = [...new Set([...stored.keys(), ...own.keys(), ...previous.keys()])];
  for (const key of inFormOrder(keys, own)) {
    const [ownRow, previousRow, storedRow] = [own.get(key), previous.get(key), stored.get(key)];
    const isChangedByOthers = storedRow?.content !== previousRow?.content;
    const hasConflict = isChangedByOthers && ownRow?.content !== previousRow?.content && ownRow?.content !== storedRow?.content;
    if (hasConflict) conflicts.push((storedRow ?? ownRow ?? previousRow)!.row);
    const merged = isChangedByOthers && !(hasConflict && keepsOwn) ? storedRow : ownRow;
    if (merged) rows.set(key, merged.row);
  }
  return { rows, conflicts };
}

/**
 * The previous rows, except where one of the user's `attempts` to save is stored. Those rows aren't a colleague's change, so their stored
 * version counts as the previous one.
 */
export function baseRows<T>(previous: KeyedRows<T>, stored: KeyedRows<T>, attempts: readonly KeyedRows<T>[]): KeyedRows<T> {
  return new Map(
    [...new Set([...previous.keys(), ...stored.keys()])].flatMap((key) => {
      const isOwn = attempts.some((attempt) => attempt.get(key)?.content === stored.get(key)?.content);
      const row = (isOwn ? stored : previous).get(key);
      return row ? [[key, row] as const] : [];
    }),
  );
}

/**
 * Merges a list in a form that two users have changed. `rows` is the merged list with the user's changes, `replaced` what it replaces, and
 * `theirs` the merged list with the colleague's changes.
 */
export function mergeList<F, T>(
  { typed, before, stored, sent = before }: FormVersions<F>,
  rowsOf: (form: F, previous?: KeyedRows<T>) => KeyedRows<T>,
) {
  const previousRows = rowsOf(before);
  const [ownRows, storedRows, attempt] = [{ ...before, ...typed }, stored, sent].map((form) => rowsOf(form, previousRows)) as [
    KeyedRows<T>,
    KeyedRows<T>,
    KeyedRows<T>,
  ];
  const base = baseRows(previousRows, storedRows, [attempt]);
  const { rows, conflicts } = mergeRows([ownRows, base, storedRows], true);
  const [replaced, theirs] = [mergeRows([base, ownRows, storedRows], true), mergeRows([ownRows, base, storedRows])];
  return { rows: [...rows.values()], conflicts, replaced: [...replaced.rows.values()], theirs: [...theirs.rows.values()] };
}
