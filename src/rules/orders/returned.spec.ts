import { expect, it } from 'vitest';
import { exceedsSold, splitReturnedLines, returnedQuantities } from './returned';

const part = (part_id: number, quantity: number, unit_price = 100) => ({ part_id, quantity, unit_price });
/** Two filters at full price, and three more at half price. */
const sold = [part(1, 2), part(2, 1), part(1, 3, 50), { service_id: 1, quantity: 1.1, unit_price: 100 }];

it('counts returned pieces for each line, even if two lines have the same item', () => {
  expect(returnedQuantities(sold, [part(1, 1, 50), part(1, 1), part(1, 1, 50)])).toEqual([1, 0, 2, 0]);
  // the price was changed after the sale
  expect(returnedQuantities(sold, [part(1, 3, 80)])).toEqual([2, 0, 1, 0]);
});

it.each([
  ['between them', [2, 4, 3], [2, 4, 3]],
  ['before them', [3, 2, 3], [3, 2, 3]],
  ['on the first', [4, 3], [2, 2, 3]],
  ['on the last', [2, 4], [2, 3, 1]],
])('separates added pieces from the billed ones of a part on two lines: %s', (_, quantities, expected) => {
  const rows = (counts: number[]) => counts.map((quantity) => ({ ...part(1, quantity), discount: 10 }));
  expect(splitReturnedLines(rows(quantities), rows([2, 3])).map(({ quantity }) => quantity)).toEqual(expected);
});

it.each([
  ['all of a line', [part(1, 3, 50)], [], false],
  ['both lines of an item', [part(1, 2), part(1, 3, 50)], [], false],
  ['one more than the line had', [part(1, 3)], [], true],
  ['one more than the line had, in two returns', [part(1, 2), part(1, 1)], [], true],
  ['the last one', [part(1, 1)], [part(1, 1)], false],
  ['one that was returned already', [part(1, 1)], [part(1, 2)], true],
  ['tenths of an hour', [{ service_id: 1, quantity: 0.8, unit_price: 100 }], [{ service_id: 1, quantity: 0.3, unit_price: 100 }], false],
  ['a part at a higher price than it was sold for', [part(2, 1, 500)], [], true],
  ['nothing', [part(2, 0)], [], true],
  ['a negative quantity', [part(2, -1)], [], true],
])('checks that returned items were sold: %s', (_, lines, before, isTooMuch) => {
  expect(exceedsSold(lines, sold, before)).toBe(isTooMuch);
});
