import { expect, it } from 'vitest';
import { readsAsCash } from './cash';

it.each([
  ['CASH', true],
  [' cash ', true],
  ['C.a.s.h.', true],
  ['Cash on delivery', false],
  ['Cash 2', false],
  ['Ｃ a\u200bsh', true],
  ['UPI', false],
])('"%s" can be mistaken for "Cash": %s', (name, isCash) => expect(readsAsCash(name)).toBe(isCash));
