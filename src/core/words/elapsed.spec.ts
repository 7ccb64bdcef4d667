import { expect, it } from 'vitest';
import { elapsed } from './elapsed';

const now = Date.parse('2025-12-23T12:00:00Z');

it.each([
  ['2025-12-23T11:59:48', 12, 'second'],
  ['2025-12-23T11:00:01', 59, 'minute'],
  ['2025-12-23T11:00:00', 1, 'hour'],
  ['2025-12-20T12:30:00', 2, 'day'],
  ['2025-10-20T12:00:00', 2, 'month'],
  ['2023-12-01T12:00:00', 2, 'year'],
  ['2025-12-23T12:03:00', 0, 'second'],
])('%s is %i %s ago', (time, count, unit) => expect(elapsed(time, now)).toEqual([count, unit]));
