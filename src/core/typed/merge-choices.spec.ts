import { expect, it } from 'vitest';
import { mergeChoices } from './merge-choices';

it.each([
  ['options that either user has added are kept', 'ab', 'ac', 'a', 'a', 'acb'],
  ['options that either user has removed are removed', 'bc', 'ac', 'abc', 'abc', 'c'],
  ['an option that was stored without a response can be removed again', 'a', 'ab', 'a', 'ab', 'a'],
  ['an option whose request never arrived is sent again', 'abc', 'a', 'a', 'ab', 'abc'],
])('%s', (_, own, stored, previous, sent, merged) =>
  expect(mergeChoices([...own], [...stored], [...previous], [...sent]).join('')).toBe(merged),
);
