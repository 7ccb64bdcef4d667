import { expect, it } from 'vitest';
import { approvedPercent } from './approved';

it.each([
  [250, '1000', '25.000'],
  ['1', 3, '33.333'],
  [2, 3, '66.667'],
  [3, 3, '100.000'],
  ['', 1000, '0'],
  [-5, 1000, '0'],
  [5, 0, '0'],
  [1000, 250, '0'],
])('an approved amount of "%s" out of "%s" is %s percent', (approved, invoice, percent) =>
  expect(approvedPercent(approved, invoice)).toBe(percent),
);
