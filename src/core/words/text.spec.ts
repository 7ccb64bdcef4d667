import { expect, it } from 'vitest';
import { generateRandomString, toCapitalize, wholeNumber } from './text';

it('writes names with capitals', () => {
  expect(toCapitalize('JOHN o’neil-SMITH\tde la cruz')).toBe('John O’neil-smith\tDe La Cruz');
});

it('draws codes from the whole alphabet', () => {
  expect(generateRandomString(6, 'abc')).toMatch(/^[abc]{6}$/);
  expect(new Set(generateRandomString(1000, 'abc')).size).toBe(3);
});

it.each([
  ['1234.56', '1234'],
  ['12,345.6', '12345'],
  ['12.345', '12345'],
  ['1,23,456 km', '123456'],
  ['1234,5', '1234'],
  ['٤٥٦٧٫٨', '4567'],
  ['0', '0'],
  ['km', ''],
])('reads "%s" as the whole number "%s"', (typed, whole) => expect(wholeNumber(typed)).toBe(whole));
