/**
 * Merges options that two users have chosen from the same list, such as tags. Returns the stored ones, with the options that the user has
 * added or removed since `previous`. `sent` is a choice that was sent without getting a response, so that it may be stored.
 */
export function mergeChoices<T>(own: readonly T[], stored: readonly T[], previous: readonly T[], sent = previous): T[] {
  const isChanged = (option: T) => [previous, sent].some((before) => before.includes(option) !== own.includes(option));
  return [...new Set([...stored, ...own])].filter((option) => (isChanged(option) ? own : stored).includes(option));
}

/** The same for rows, which are compared by a key. */
export const mergeByKey =
  <T>(keyOf: (row: T) => unknown) =>
  (own: readonly T[], stored: readonly T[], previous: readonly T[], sent = previous): T[] => {
    const rows = new Map([...own, ...stored].map((row) => [keyOf(row), row]));
    const keys = (list: readonly T[]) => list.map(keyOf);
    return mergeChoices(keys(own), keys(stored), keys(previous), keys(sent)).map((key) => rows.get(key)!);
  };
