/** Chance that repeats itself: the same seed makes the same garage every day. */
export function chance(seed: number) {
  let state = seed;
  // mulberry32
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
    /** True in so many of a hundred cases. */
    percent: (share: number) => next() * 100 < share,
    /** So many different ones. */
    some: <T>(list: readonly T[], count: number): T[] => {
      const left = [...list];
      return Array.from({ length: Math.min(count, left.length) }, () => left.splice(number(0, left.length - 1), 1)[0]!);
    },
    /** Each "#" becomes a digit, each "?" a capital letter. */
    code: (pattern: string) =>
      pattern.replace(/[#?]/g, (sign) => (sign === '#' ? String(number(0, 9)) : 'ABCDEFGHJKLMNPRSTUVWXYZ'.charAt(number(0, 22)))),
  };
}
export type Chance = ReturnType<typeof chance>;
