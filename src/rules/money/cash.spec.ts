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
])('"%s" is another name for cash: %s', (name, isCash) => expect(readsAsCash(name)).toBe(isCash));
