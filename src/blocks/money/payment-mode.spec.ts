import { expect, it } from 'vitest';
import { readsAsCash } from './payment-mode';

it.each([
  ['CASH', true],
  [' cash ', true],
  ['C.a.s.h.', true],
  ['Cash on delivery', false],
  ['Cash 2', false],
  ['UPI', false],
])('"%s" is another name for cash: %s', (name, isCash) => expect(readsAsCash(name)).toBe(isCash));
