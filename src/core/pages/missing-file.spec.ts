import { describe, expect, test } from 'vitest';
import { isLoadError, missingFile } from './missing-file';

const FILE = 'https://garage.example/chunk-Bh8ECsoO.js';

describe("the error when code can't be loaded", () => {
  test.each([
    ['Chromium', `Failed to fetch dynamically imported module: ${FILE}`, FILE],
    ['Firefox', `error loading dynamically imported module: ${FILE}`, FILE],
    ['Safari', 'Importing a module script failed.', undefined],
    ['Safari, if the server sends an HTML page', "'text/html' is not a valid JavaScript MIME type.", undefined],
  ])('is recognized in %s', (_, message, file) => {
    const error = new TypeError(message);
    expect(isLoadError(error)).toBe(true);
    expect(missingFile(error)).toBe(file);
  });

  test('is different from other errors that contain a URL', () => {
    expect(missingFile(new Error(`Nothing answers ${FILE}`))).toBeUndefined();
  });
});
