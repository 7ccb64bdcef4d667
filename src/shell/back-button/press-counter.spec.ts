import { expect, it } from 'vitest';
import { pressCounter } from './press-counter';

it.each([
  [[0, 500, 1500], true],
  [[0, 1500, 2500], false],
  [[0, 1500, 2500, 3000], true],
  [[0, 2100, 4200, 6300], false],
])('presses after %j ms close the app: %s', (times, leaves) => {
  const isThird = pressCounter();
  expect(times.map(isThird).at(-1)).toBe(leaves);
});
