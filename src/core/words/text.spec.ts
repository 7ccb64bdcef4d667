import { expect, it } from 'vitest';
import { generateRandomString, toCapitalize } from './text';

it('writes names with capitals', () => {
  expect(toCapitalize('JOHN o’neil-SMITH\tde la cruz')).toBe('John O’neil-smith\tDe La Cruz');
});

it('draws codes from the whole alphabet', () => {
  expect(generateRandomString(6, 'abc')).toMatch(/^[abc]{6}$/);
  expect(new Set(generateRandomString(1000, 'abc')).size).toBe(3);
});
