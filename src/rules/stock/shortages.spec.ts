import { expect, it } from 'vitest';
import type { StockMaster } from '#backend/stock';
import { shortages } from './shortages';

const entry = (part_id: number, running_stock?: number) =>
  ({ part_id, running_stock, part: { part_display_name: `Part ${part_id}` } }) as StockMaster;

it.each([
  ['as many as there are', 3, [-3], undefined],
  ['more than there are', 3, [-4], -1],
  ['parts of a litre', 0.3, [-0.1, -0.2], undefined],
  ['a part on two lines', 3, [-2, -2], -1],
  ['more goes than comes instead', 1, [-5, 3], -1],
  ['more comes than goes', -4, [-1, 2], undefined],
  ['nothing changes below 0', -4, [-2, 2], undefined],
  ['nothing was there', undefined, [-1], -1],
])('%s', (_case, stock, quantities, left) => {
  const changes = quantities.map((quantity) => ({ part_id: 7, quantity }));
  const found = shortages([...changes, { part_id: 9, quantity: -99 }], [entry(7, stock), entry(8, -1)]);
  expect(found).toEqual(left === undefined ? [] : [{ name: 'Part 7', left }]);
});
