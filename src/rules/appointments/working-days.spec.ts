/*
 * Checks how working days are written to and read from one text, and which weekday a date has.
 */
import { expect, it } from 'vitest';
import { readWorkingDays, weekdayOf, writeWorkingDays } from './working-days';

it('stores working days as one text, sorted by weekday', () => {
  expect(writeWorkingDays(['SATURDAY', 'MONDAY'])).toBe('[MONDAY,SATURDAY]');
  expect(writeWorkingDays([])).toBe('[]');
});

// Only the last stored value counts. Names must match exactly, so " TUESDAY" with its space and
// "friday" are dropped.
it.each([
  [['[MONDAY,SATURDAY]'], ['MONDAY', 'SATURDAY']],
  [['[SUNDAY]', '[FRIDAY]'], ['FRIDAY']],
  [['MONDAY,TUESDAY'], ['MONDAY', 'TUESDAY']],
  [['[MONDAY, TUESDAY,friday]'], ['MONDAY']],
  [['[]'], []],
  [[''], []],
  [[], undefined],
])('reads the stored working days %j', (values, days) =>
  expect(readWorkingDays(values.map((property_value) => ({ property_value })))).toEqual(days),
);

it.each([
  ['2024-03-04', 'MONDAY'],
  ['2024-03-10T23:59:59', 'SUNDAY'],
])('%s is a %s', (day, name) => expect(weekdayOf(day)).toBe(name));
