import { expect, it } from 'vitest';
import { archiveDays, isTooLong } from './archive-days';

it.each([
  ['yesterday', '2024-03-01', '2024-02-29', '2024-02-29'],
  ['thisWeek', '2024-01-03', '2023-12-31', '2024-01-03'],
  ['lastWeek', '2024-01-03', '2023-12-24', '2023-12-31'],
  ['thisWeek', '2024-01-07', '2024-01-07', '2024-01-07'],
  ['lastWeek', '2024-01-07', '2023-12-31', '2024-01-07'],
  ['thisMonth', '2024-02-10', '2024-02-01', '2024-02-10'],
  ['lastMonth', '2024-03-31', '2024-02-01', '2024-02-29'],
] as const)('%s on %s lasts from %s to %s', (period, today, from, to) => expect(archiveDays(period, today)).toEqual({ from, to }));

it.each([
  ['2024-01-31', false],
  ['2024-02-01', true],
])('from 1 January to %s is too long: %s', (to, tooLong) => expect(isTooLong({ from: '2024-01-01', to })).toBe(tooLong));
