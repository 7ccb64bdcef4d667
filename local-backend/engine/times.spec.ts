import { expect, test } from 'vitest';
import { bound, toUtc } from './times';

test.each([
  ['2024-03-05T10:00:00', '2024-03-05T10:00:00'],
  ['2024-03-05T10:00:00.250Z', '2024-03-05T10:00:00'],
  ['2024-03-05T10:00:00+05:30', '2024-03-05T04:30:00'],
  ['2024-03-05', '2024-03-05T00:00:00'],
])('%s is stored as %s', (input, stored) => expect(toUtc(input)).toBe(stored));

test.each(['tomorrow', '2024-13-45', '05/03/2024', 'Invalid date'])('"%s" is refused', (input) =>
  expect(() => toUtc(input)).toThrow('is not a date'),
);

test.each([
  ['Asia/Kolkata', '2024-03-04T18:30:00', '2024-03-05T18:29:59'],
  ['Europe/London', '2024-03-05T00:00:00', '2024-03-05T23:59:59'],
  ['America/New_York', '2024-03-05T05:00:00', '2024-03-06T04:59:59'],
])('a day in %s', (zone, start, end) => {
  expect([bound('2024-03-05', zone, 'start'), bound('2024-03-05', zone, 'end')]).toEqual([start, end]);
});
