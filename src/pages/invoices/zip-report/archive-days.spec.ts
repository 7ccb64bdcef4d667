import { expect, it } from 'vitest';
import { archiveDays, isTooLong } from './archive-days';

it('last week includes the Sunday on which the current week starts', () =>
  expect(archiveDays('LAST_WEEK', '2024-01-03')).toEqual({ from: '2023-12-24', to: '2023-12-31' }));

it.each([
  ['2024-01-31', false],
  ['2024-02-01', true],
])('a period from 1 January to %s is too long: %s', (to, tooLong) => expect(isTooLong({ from: '2024-01-01', to })).toBe(tooLong));
