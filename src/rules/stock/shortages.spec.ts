import { expect, it } from 'vitest';
import type { StockMaster } from '#backend/stock';
import { shortages } from './shortages';

const entry = (part_id: number, running_stock?: number) =>
  ({ part_id, running_stock, part: { part_display_name: `Part ${part_id}` } }) as StockMaster;

it.each([
  ['all pieces leave the stock', 3, [-3], undefined],
  ['more pieces leave than are in stock', 3, [-4], -1],
  ['fractions of a litre', 0.3, [-0.1, -0.2], undefined],
  ['a part on two lines', 3, [-2, -2], -1],
  ['more pieces leave than arrive', 1, [-5, 3], -1],
  ['more pieces arrive than leave', -4, [-1, 2], undefined],
  ['a negative stock does not change', -4, [-2, 2], undefined],
  ['the stock is unknown', undefined, [-1], -1],
])('finds parts whose stock would drop below 0: %s', (_case, stock, quantities, remaining) => {
  const changes = quantities.map((quantity) => ({ part_id: 7, quantity }));
  const found = shortages([...changes, { part_id: 9, quantity: -99 }], [entry(7, stock), entry(8, -1)]);
  expect(found).toEqual(remaining === undefined ? [] : [{ name: 'Part 7', remaining }]);
});
