import { expect, it } from 'vitest';
import { valuePosition } from './value-position';

const chart = { top: 0, bottom: 200 };

it.each([
  ['a high bar', { y: 20, base: 150 }, 60, { side: 'inside', y: 85 }],
  ['a low bar', { y: 140, base: 150 }, 60, { side: 'above', y: 136 }],
  ['a low bar over high negative ones', { y: 20, base: 30 }, 60, { side: 'below', y: 34 }],
  ['a negative bar', { y: 60, base: 30 }, 60, { side: 'below', y: 64 }],
  ['a negative bar right over the labels', { y: 180, base: 150 }, 60, { side: 'above', y: 146 }],
])('positions the value of %s', (_, bar, height, expected) =>
  expect(valuePosition(bar, bar.y > bar.base, height, chart)).toEqual(expected),
);
