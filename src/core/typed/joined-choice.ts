/**
 * Several that were chosen of a list, such as tags, while somebody else chose, too: as they are stored by now, but for what was added or taken
 * out here since `former`. `sent`: what may be stored of this choice itself, since no answer came.
 */
export function joinedChoice<T>(own: readonly T[], stored: readonly T[], former: readonly T[], sent = former): T[] {
  const isChanged = (one: T) => [former, sent].some((before) => before.includes(one) !== own.includes(one));
  return [...new Set([...stored, ...own])].filter((one) => (isChanged(one) ? own : stored).includes(one));
}

/** The same for rows that are told apart by something in them. */
export const joinedBy =
  <T>(keyOf: (row: T) => unknown) =>
  (own: readonly T[], stored: readonly T[], former: readonly T[], sent = former): T[] => {
    const rows = new Map([...own, ...stored].map((row) => [keyOf(row), row]));
    const keys = (list: readonly T[]) => list.map(keyOf);
    return joinedChoice(keys(own), keys(stored), keys(former), keys(sent)).map((key) => rows.get(key)!);
  };
