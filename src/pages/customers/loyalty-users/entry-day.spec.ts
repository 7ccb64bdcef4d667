import { expect, it } from 'vitest';
import { entryDay } from './entry-day';

it.each([
  ['2024-03-04T21:00:00', 'Mar 5th 24'],
  ['2024-03-31T20:00:00', 'Apr 1st 24'],
  ['2024-12-21T10:00:00', 'Dec 21st 24'],
  ['2024-12-12T10:00:00', 'Dec 12th 24'],
  ['2024-12-23T10:00:00', 'Dec 23rd 24'],
  ['', ''],
  ['Invalid date', ''],
])('formats %j as %j in a time zone four hours ahead of UTC', (time, day) => expect(entryDay(time, 'Asia/Dubai')).toBe(day));
