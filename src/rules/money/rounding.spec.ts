import { expect, it } from 'vitest';
import { roundToSum, formatAmount, formatRate, printedRate, round, toNumber } from './rounding';

it.each([
  [1.005, 2, 1.01],
  [360.345, 2, 360.35],
  [360.3425, 2, 360.34],
  [-1.005, 2, -1.01],
  [-0.004, 2, 0],
  [0.1 + 0.2, 2, 0.3],
  [4.35 * 100 * 1.1, 2, 478.5],
  [98765432.105, 2, 98765432.11],
  [999_999_999_999.99, 4, 999_999_999_999.99],
  [0.00005, 4, 0.0001],
  [1e-9, 4, 0],
])('rounds %d to %i decimals: %d', (value, decimals, rounded) => expect(round(value, decimals)).toBe(rounded));

it('reads numbers from a field while the user is typing', () => {
  expect(['', null, undefined, '-', '12.', ' 7.50 ', 3].map(toNumber)).toEqual([0, 0, 0, 0, 12, 7.5, 3]);
});

it('writes amounts with groups and two decimals', () => {
  expect([1234567.005, '12', 0, -0.001, -50.5, '', null, 'x'].map(formatAmount)).toEqual([
    '1,234,567.01',
    '12.00',
    '0.00',
    '0.00',
    '-50.50',
    '',
    '',
    '',
  ]);
  expect([14500, '0.125', 84.74576].map(formatRate)).toEqual(['14,500.00', '0.125', '84.7458']);
  expect([14500, '0.125', 2500 / 1.18, null].map(printedRate)).toEqual(['14,500.00', '0.125', '2,118.64', '']);
});

it.each([
  ['the largest amount is corrected by a cent', 1118.35, [360.535, 757.815], [360.54, 757.81]],
  ['a whole amount stays as it is', 3830.01, [3800, 10.004, 20.004], [3800, 10, 20.01]],
  ['more cents than the largest has', 0.02, [0.005, 0.005, 0.005, 0.005], [0.01, 0, 0.01, 0]],
  ['nothing', 0, [], []],
])('rounds amounts so that they add up to the rounded sum: %s', (_, sum, parts, expected) =>
  expect(roundToSum(sum, parts)).toEqual(expected),
);
