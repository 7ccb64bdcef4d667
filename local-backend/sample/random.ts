/** A generator of random values. The same seed gives the same values, so that the sample garages are the same every day. */
export function createRandom(seed: number) {
  let state = seed;
  // the algorithm is called mulberry32
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  const number = (from: number, to: number) => from + Math.floor(next() * (to - from + 1));
  const pick = <T>(list: readonly T[]): T => list[number(0, list.length - 1)]!;
  return {
    number,
    pick,
    /** Returns true in this percentage of cases. */
    percent: (share: number) => next() * 100 < share,
    /** Picks this many different elements of the list. */
    some: <T>(list: readonly T[], count: number): T[] => {
      const rest = [...list];
      return Array.from({ length: Math.min(count, rest.length) }, () => rest.splice(number(0, rest.length - 1), 1)[0]!);
    },
    /** Replaces each "#" by a digit and each "?" by a capital letter. */
    code: (pattern: string) =>
      pattern.replace(/[#?]/g, (symbol) => (symbol === '#' ? String(number(0, 9)) : 'ABCDEFGHJKLMNPRSTUVWXYZ'.charAt(number(0, 22)))),
  };
}
export type Random = ReturnType<typeof createRandom>;
