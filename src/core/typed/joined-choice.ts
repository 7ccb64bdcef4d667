/**
 * Several that were chosen of a list, such as tags, while somebody else chose, too: as they are stored by now, but for what was added or taken
 * out here since `previous`. `sent`: what may be stored of this choice itself, since no answer came.
 */
export function mergedChoice<T>(own: readonly T[], stored: readonly T[], previous: readonly T[], sent = previous): T[] {
  const isChanged = (one: T) => [previous, sent].some((before) => before.includes(one) !== own.includes(one));
  return [...new Set([...stored, ...own])].filter((item) => (isChanged(item) ? own : stored).includes(item));
}

/** The same for rows that are told apart by something in them. */
export const mergedBy =
  <T>(keyOf: (row: T) => unknown) =>
  (own: readonly T[], stored: readonly T[], previous: readonly T[], sent = previous): T[] => {
    const rows = new Map([...own, ...stored].map((row) => [keyOf(row), row]));
    const keys = (list: readonly T[]) => list.map(keyOf);
    return mergedChoice(keys(own), keys(stored), keys(previous), keys(sent)).map((key) => rows.get(key)!);
  };
