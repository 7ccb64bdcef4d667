import { expect, it } from 'vitest';
import { generateRandomString, toCapitalize } from './text';

it('capitalizes each word of a name', () => {
  expect(toCapitalize('JOHN o’neil-SMITH\tde la cruz')).toBe('John O’neil-smith\tDe La Cruz');
});

it('uses the whole alphabet for random codes', () => {
  expect(generateRandomString(6, 'abc')).toMatch(/^[abc]{6}$/);
  expect(new Set(generateRandomString(1000, 'abc')).size).toBe(3);
});
