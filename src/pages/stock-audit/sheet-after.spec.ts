import { expect, test } from 'vitest';
import { sheetAfter } from './sheet-after';

const SIZE = 5;

/** Each sheet has five lines. The second one contained the lines 6 to 10 before the lines in `counted` were counted. */
const next = async (...counted: number[]) => {
  const uncounted = Array.from({ length: 20 }, (_, index) => index + 1).filter((id) => !counted.includes(id));
  const loadSheet = (number: number) => {
    const lines = uncounted.slice(number * SIZE, (number + 1) * SIZE);
    return Promise.resolve({ number, stock_audit_part_maps: lines.map((stock_audit_part_map_id) => ({ stock_audit_part_map_id })) });
  };
  return (await sheetAfter(10, 1, loadSheet)).stock_audit_part_maps.map(({ stock_audit_part_map_id }) => stock_audit_part_map_id);
};

test.each([
  ['no line was counted', [], [11, 12, 13, 14, 15]],
  ['a line of the current sheet was counted', [7], [11, 12, 13, 14, 15, 16]],
  ['as many lines were counted as a sheet contains', [6, 7, 8, 9, 10], [11, 12, 13, 14, 15]],
  ['more lines were counted than a sheet contains', [2, 3, 6, 7, 8, 9, 10], [11, 12, 13, 14, 15, 16, 17]],
])('the list continues after the last line that the user has seen if %s', async (_, counted, shown) => {
  expect(await next(...counted)).toEqual(shown);
});
