import { expect, it } from 'vitest';
import { isDescriptionDiffer } from './differs';

it.each([
  ['Wash by hand  ', 'Wash by hand', false],
  ['Wash by  hand', 'Wash by hand', true],
  ['wash by hand', 'Wash by hand', true],
  ['Wash by hand\n', 'Wash by hand', true],
  ['', 'Wash by hand', true],
  ['', '', true],
  ['Wash', undefined, true],
])('the text "%s" differs from the description "%s": %s', (typed, own, differs) => expect(isDescriptionDiffer(typed, own)).toBe(differs));
