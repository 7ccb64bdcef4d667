import { expect, test } from 'vitest';
import { sheetBehind } from './sheet-behind';

const SIZE = 5;

/** Sheets of five lines; the second showed the lines 6 to 10 before these were counted. */
const next = async (...counted: number[]) => {
  const left = Array.from({ length: 20 }, (_, index) => index + 1).filter((id) => !counted.includes(id));
  const ask = (number: number) => {
    const lines = left.slice(number * SIZE, (number + 1) * SIZE);
    return Promise.resolve({ number, stock_audit_part_maps: lines.map((stock_audit_part_map_id) => ({ stock_audit_part_map_id })) });
  };
  return (await sheetBehind(10, 1, ask)).stock_audit_part_maps.map(({ stock_audit_part_map_id }) => stock_audit_part_map_id);
};

test.each([
  ['nothing', [], [11, 12, 13, 14, 15]],
  ['a line of the sheet itself', [7], [11, 12, 13, 14, 15, 16]],
  ['as many as a sheet holds', [6, 7, 8, 9, 10], [11, 12, 13, 14, 15]],
  ['more than that', [2, 3, 6, 7, 8, 9, 10], [11, 12, 13, 14, 15, 16, 17]],
])('the list goes on behind the last line that was seen when %s was counted', async (_, counted, shown) => {
  expect(await next(...counted)).toEqual(shown);
});
