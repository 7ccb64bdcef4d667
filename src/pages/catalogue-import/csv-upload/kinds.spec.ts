import { expect, it } from 'vitest';
import { errorOf, kindOf } from './kinds';

const LARGEST = 3 * 1024 * 1024;
const UNSUPPORTED = 'Unsupported file format. Please upload CSV file';

it.each([
  ['parts.csv', LARGEST, undefined],
  ['parts.csv', LARGEST + 1, 'File size cannot be greater than 3MB'],
  ['parts.2026.csv', 1, undefined],
  ['', 1, undefined],
  ['csv', 1, UNSUPPORTED],
  ['.csv', 1, UNSUPPORTED],
  ['parts.CSV', 1, UNSUPPORTED],
  ['parts.csv.txt', 1, UNSUPPORTED],
])('checks the name and size of a file: "%s", %i bytes', (name, size, error) => expect(errorOf({ name, size })).toBe(error));

it('a file is required, the default kind is "parts", and unknown kinds are undefined', () => {
  expect(errorOf(undefined)).toBe('Please choose file to upload');
  expect([kindOf(undefined), kindOf('Services'), kindOf('wheels')]).toEqual(['parts', 'services', undefined]);
});
