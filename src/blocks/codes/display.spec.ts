import { expect, it } from 'vitest';
import { validityText } from './display';

it.each([
  [{ valid_from: '2024-03-31T20:00:00', valid_till: '2024-12-02T19:59:59' }, 'Apr 1st 24 - Dec 2nd 24'],
  [{ valid_from: '2024-03-31T20:00:00', valid_till: '2044-12-02T19:59:59', life_time: true }, 'Apr 1st 24 - Lifetime'],
  [{ valid_from: '2024-03-31T20:00:00', valid_till: 'Invalid date' }, 'Apr 1st 24 - Lifetime'],
])('shows the days in the time zone of the garage: %o', (code, text) => {
  expect(validityText(code, 'Asia/Dubai')).toBe(text);
});
