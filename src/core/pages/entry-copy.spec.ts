import { expect, it } from 'vitest';
import { readCopy, writeCopy } from './entry-copy';

it('copies all parameters of a page except pictures', () => {
  const entry = { typed: { name: 'Brake pads', lines: [{ quantity: 1.5 }], note: null }, partMap: new Map([[7, { part_id: 7 }]]) };
  const copy = writeCopy({ pathname: '/a', entry: { ...entry, picture: new Blob(['x']) } });
  expect(readCopy(copy)).toEqual({ pathname: '/a', entry });
});
