/*
 * Checks the date arithmetic of `daysOf` and `rangeError` with tables of fixed days, so the
 * results don't depend on the clock.
 */
import { expect, it } from 'vitest';
import { daysOf, rangeError, type RangeBounds } from './period';

// 3 January 2024 is a Wednesday, so its Sunday is day 3 - 3 = 0, which is 31 December. Last week
// then runs from day -7 to day -1, 24 to 30 December.
it.each([
  ['TODAY', '2023-03-02', '2023-03-02', '2023-03-02'],
  ['THIS_WEEK', '2023-03-02', '2023-02-27', '2023-03-05'],
  ['THIS_MONTH', '2024-02-10', '2024-02-01', '2024-02-29'],
  ['LAST_MONTH', '2024-01-15', '2023-12-01', '2023-12-31'],
  ['YESTERDAY', '2024-03-01', '2024-02-29', '2024-02-29'],
  ['WEEK_SO_FAR', '2024-01-03', '2023-12-31', '2024-01-03'],
  ['LAST_WEEK', '2024-01-03', '2023-12-24', '2023-12-30'],
  // a Sunday
  ['WEEK_SO_FAR', '2024-01-07', '2024-01-07', '2024-01-07'],
  ['LAST_WEEK', '2024-01-07', '2023-12-31', '2024-01-06'],
  ['MONTH_SO_FAR', '2024-02-10', '2024-02-01', '2024-02-10'],
] as const)('%s on %s lasts from %s to %s', (period, today, from, to) => expect(daysOf(period, today)).toEqual({ from, to }));

const bounds = { pastOnly: true, months: 3 };
// Today is 15 June 2023 in each case, so only ranges that end on 16 June count as future. The last
// two rows differ only in `limitsFuture`, without which the length of such a range isn't checked.
it.each<[string, string, RangeBounds, string | undefined]>([
  ['2023-01-01', '2023-04-01', bounds, undefined],
  ['2023-01-01', '2023-04-02', bounds, 'tooLong'],
  // three months later is 30 February, which counts as 2 March
  ['2022-11-30', '2023-03-02', bounds, undefined],
  ['2022-11-30', '2023-03-03', bounds, 'tooLong'],
  ['2023-06-01', '2023-06-16', bounds, 'future'],
  ['2023-01-01', '2023-06-16', { months: 3 }, undefined],
  ['2023-01-01', '2023-06-16', { months: 3, limitsFuture: true }, 'tooLong'],
])('a range from %s to %s within %j: %s', (from, to, input, refusal) =>
  expect(rangeError({ from, to }, '2023-06-15', input)).toBe(refusal),
);
