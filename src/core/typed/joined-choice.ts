/**
 * Several that were chosen of a list, such as tags, while somebody else chose, too: as they are stored by now, but for what was added or taken
 * out here since `former`. `sent`: what may be stored of this choice itself, since no answer came.
 */
export function joinedChoice<T>(own: readonly T[], stored: readonly T[], former: readonly T[], sent = former): T[] {
  const isChanged = (one: T) => [former, sent].some((before) => before.includes(one) !== own.includes(one));
  return [...new Set([...stored, ...own])].filter((one) => (isChanged(one) ? own : stored).includes(one));
}
