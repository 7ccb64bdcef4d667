import { expect, it } from 'vitest';
import { mergedChoice } from './joined-choice';

it.each([
  ['what each of them added stays', 'ab', 'ac', 'a', 'a', 'acb'],
  ['what each of them took out is gone', 'bc', 'ac', 'abc', 'abc', 'c'],
  ['a first try that was stored without an answer can be taken back', 'a', 'ab', 'a', 'ab', 'a'],
  ['a first try that never arrived is sent once more', 'abc', 'a', 'a', 'ab', 'abc'],
])('%s', (_, own, stored, previous, sent, merged) =>
  expect(mergedChoice([...own], [...stored], [...previous], [...sent]).join('')).toBe(merged),
);
