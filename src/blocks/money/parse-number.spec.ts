import { expect, it } from 'vitest';
import { MARGIN, type NumberKind, ODOMETER, PERCENT, parseNumber, TAX, WHOLE } from './parse-number';

it.each<[typed: string, kind: NumberKind, taken: number | string | undefined, hasCommas?: boolean]>([
  ['', {}, undefined],
  ['1,180.50', {}, 1180.5],
  ['12 pcs', {}, 'This is not a number'],
  ['1,180', {}, 'Please write 1180 or 1.18', true],
  ['-5', {}, 'At least 0'],
  ['-5', { min: -10 }, -5],
  ['8901234567894', {}, 'At most 99,999,999,999.99'],
  ['12.5', { max: 10 }, 'At most 10'],
  ['12.5', { max: 10, limitText: 'Too much' }, 'Too much'],
  ['12.5 %', PERCENT, 12.5],
  ['-10', MARGIN, -10],
  ['100', MARGIN, 'Margin cannot have more than 2 digits'],
  ['101', TAX, 'Tax should be a number from 0 to 100'],
  ['7.5', WHOLE, 'Please enter a whole number'],
  ['45.200', ODOMETER, 45200],
  ['45200.9', ODOMETER, 45200],
])('reads "%s" with the rules %j as: %s', (typed, kind, expected, hasCommas = false) => {
  const { number, error } = parseNumber(typed, kind, hasCommas);
  expect(error ?? number).toBe(expected);
});
