import { expect, it } from 'vitest';
import { hasCommaDecimals, readNumber, readings } from './read-number';

type Read = ReturnType<typeof readNumber>;

it.each<[typed: string, read: Read, inGermany?: Read]>([
  ['118', 118],
  ['', null],
  [' ', null],
  ['0', 0],
  ['.5', 0.5],
  ['12.', 12],
  ['0,125', 0.125],
  ['7,5', 7.5],
  ['٧،٥', 7.5],
  ['٧٫٥', 7.5],
  ['1,180', 1180, 'UNCLEAR_NUMBER'],
  ['١,١٨٠', 1180, 'UNCLEAR_NUMBER'],
  ['1.180', 1.18, 'UNCLEAR_NUMBER'],
  ['١٫١٨٠', 1.18],
  ['1,180.50', 1180.5],
  ['1.180,50', 1180.5],
  ['1 180,50', 1180.5],
  ['١٬١٨٠٫٥٠', 1180.5],
  ["1'234", 1234],
  ['1,20,000', 120000],
  ['1,234,567.50', 1234567.5],
  ['۳۵', 35],
  ['-5', -5],
  ['−5', -5],
  ['₹ 1,180.00', 1180],
  ['Rs.1180', 1180],
  ['1180 Rs', 1180],
  ['Rs. -5', -5],
  ['-$5', -5],
  ['20,00 €', 20],
  ['١٠٠ ر.س', 100],
  ['1180/-', 1180],
  ['\u2066₹1,180.00\u2069', 1180],
  ['-', 'NOT_A_NUMBER'],
  ['.', 'NOT_A_NUMBER'],
  ['12,34,5', 'NOT_A_NUMBER'],
  ['1.2.3', 'NOT_A_NUMBER'],
  ['12-5', 'NOT_A_NUMBER'],
  ['1e5', 'NOT_A_NUMBER'],
  ['12 pcs', 'NOT_A_NUMBER'],
  ['I50', 'NOT_A_NUMBER'],
  ['KA01', 'NOT_A_NUMBER'],
  ['5 Cr', 'NOT_A_NUMBER'],
  ['5 %', 'NOT_A_NUMBER'],
])('reads "%s" as %s', (typed, read, inGermany = read) => {
  expect(readNumber(typed)).toBe(read);
  expect(readNumber(typed, { hasCommas: true })).toBe(inGermany);
});

it('reads percents and odometer readings in their usual formats', () => {
  expect(['12.5 %', '٥٪', '1.180'].map((typed) => readNumber(typed, { isPercent: true }))).toEqual([12.5, 5, 1.18]);
  expect(['45.200', '45,200', '45200.9', '1,20,500 km'].map((typed) => readNumber(typed, { isOdometer: true, hasCommas: true }))).toEqual([
    45200, 45200, 45200.9, 120500,
  ]);
});

it('knows which countries use a decimal comma', () => {
  expect(['IN', 'SA', 'AE', 'USA', 'GB', ''].map(hasCommaDecimals)).toEqual(Array(6).fill(false));
  expect(['DE', 'ES', 'BR', 'TR', 'ID'].map(hasCommaDecimals)).toEqual(Array(5).fill(true));
});

it.each([
  ['€ 1,180', '1180', '1.18'],
  ['-1.234', '-1234', '-1.2340'],
  ['١،٠٠٠', '1000', '1'],
  ['Rs.1,180', '1180', '1.18'],
])('suggests to write "%s" as %s or %s, and reads both', (typed, whole, fraction) => {
  expect(readings(typed)).toEqual({ whole, fraction });
  expect([whole, fraction].map((text) => readNumber(text, { hasCommas: true }))).toEqual([Number(whole), Number(fraction)]);
});
