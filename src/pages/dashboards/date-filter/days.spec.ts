import { expect, it } from 'vitest';
import { hasTooManyDays } from './days';

it.each([
  ['2024-03-01', '2024-04-01', false],
  ['2024-03-01', '2024-04-02', true],
  ['2024-04-02', '2024-03-01', false],
])('from %s to %s are too many days: %s', (from, to, tooMany) =>
  expect(hasTooManyDays(`${from}T00:00:00`, `${to}T23:59:59`)).toBe(tooMany),
);
