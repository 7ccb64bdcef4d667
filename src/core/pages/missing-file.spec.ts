import { describe, expect, test } from 'vitest';
import { isNotFetched, missingFile } from './missing-file';

const FILE = 'https://garage.example/chunk-Bh8ECsoO.js';

describe('code that could not be fetched', () => {
  test.each([
    ['Chromium', `Failed to fetch dynamically imported module: ${FILE}`, FILE],
    ['Firefox', `error loading dynamically imported module: ${FILE}`, FILE],
    ['Safari', 'Importing a module script failed.', undefined],
    ['Safari, with a page in its place', "'text/html' is not a valid JavaScript MIME type.", undefined],
  ])('is known in %s', (_, message, file) => {
    const error = new TypeError(message);
    expect(isNotFetched(error)).toBe(true);
    expect(missingFile(error)).toBe(file);
  });

  test('is no other failure that names an address', () => {
    expect(missingFile(new Error(`Nothing answers ${FILE}`))).toBeUndefined();
  });
});
