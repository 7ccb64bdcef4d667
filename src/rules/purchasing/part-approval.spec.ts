import { expect, it, test } from 'vitest';
import type { PartBreakupItem } from '#backend/orders';
import type { StockMaster } from '#backend/stock';
import type { PartStockStatus } from '#backend/value-types';
import {
  approvalLines,
  approvalOf,
  isCovered,
  issuerOf,
  mayChoose,
  partsToBuy,
  quantityError,
  stepsOf,
  stocksFor,
  tickedAll,
  withChange,
  withIssuer,
  type LineChange,
} from './part-approval';

const part = (part_stock_status: PartStockStatus, quantity = 2, part_id = 12): PartBreakupItem => ({
  part_id,
  part_name: `Part ${part_id}`,
  part_stock_status,
  quantity,
  unit_price: 50,
  price: 59 * quantity,
});
const stock = (running_stock: number): StockMaster => ({ stock_master_id: 1, part_id: 12, garage_id: 2, running_stock, part: {} as never });
const line = (status: PartStockStatus, quantity = 2, change: LineChange = {}) => {
  const parts = [part(status, quantity)];
  return approvalLines(parts, withChange({}, approvalLines(parts)[0]!, change))[0]!;
};

it.each<[PartStockStatus, number | undefined, string]>([
  ['REQUESTED', undefined, 'IN_PROCESS'],
  ['REQUESTED', 0, 'IN_PROCESS'],
  ['REQUESTED', 5, 'IN_PROCESS'],
  ['REQUESTED', 6, 'IN_PROCESS,PROCURED'],
  ['IN_PROCESS', 0, 'PROCURED'],
  ['PROCURED', 0, 'ISSUED'],
  ['RESERVED', 0, 'ISSUED'],
  ['ISSUED', 9, 'RETURNED'],
  ['RETURNED', 9, ''],
])('five pieces in status %s, with %j in stock, can change to "%s"', (status, running, steps) =>
  expect(stepsOf(line(status, 5), running === undefined ? undefined : stock(running)).join()).toBe(steps),
);

it.each<[string, PartStockStatus, number | undefined, LineChange['quantity'], string | undefined]>([
  ['more than there are', 'PROCURED', 2, '5', "You can't procure more parts than are available."],
  ['all that are in stock', 'PROCURED', 2, '4', undefined],
  ['a lower quantity', 'PROCURED', 0, '1', undefined],
  ['more than there are', 'ISSUED', 2, '5', "You can't issue more parts than are available."],
  ['parts without stock', 'ISSUED', undefined, '5', undefined],
  ['a requested part', 'REQUESTED', 0, '5', undefined],
  ['an emptied field', 'REQUESTED', 9, '', 'Requested quantity cannot be empty.'],
  ['a negative quantity', 'REQUESTED', 9, '-1', 'Requested quantity cannot be negative.'],
  ['a quantity of 0', 'ISSUED', 9, '0', undefined],
])('checks a changed quantity (%s): from 2 in status %s, with %j in stock, to %j', (_, status, running, quantity, error) =>
  expect(quantityError(line(status, 2, { quantity }), running === undefined ? undefined : stock(running))).toBe(error),
);

test('a returned part can be issued again only if it is on a bill', () => {
  const parts = [part('RETURNED'), part('RETURNED', 2, 13)];
  expect(approvalLines(parts, {}, [part('ISSUED', 2, 13)]).map((approvalLine) => stepsOf(approvalLine).join())).toEqual(['', 'ISSUED']);
});

test('all parts that are ready can be issued together', () => {
  const parts = [part('RESERVED'), part('PROCURED', 2, 13), part('REQUESTED', 2, 14)];
  const changes = tickedAll({}, approvalLines(parts));
  const lines = approvalLines(parts, changes);
  expect(lines.map(mayChoose)).toEqual([false, true, true]);
  expect(approvalOf(lines).parts_break_up.map(({ part_stock_status }) => part_stock_status)).toEqual(['ISSUED', 'ISSUED', 'REQUESTED']);
  expect(approvalOf(approvalLines(parts, tickedAll(changes, lines))).parts_break_up).toEqual(parts);
});

test('a change applies to one line only, and is dropped if the stored line has changed', () => {
  const parts = [part('RESERVED'), part('RESERVED')];
  const changes = withChange({}, approvalLines(parts)[1]!, { isTicked: true, quantity: '3' });
  expect(approvalOf(approvalLines(parts, changes)).parts_break_up).toEqual([part('RESERVED'), { ...part('ISSUED', 3), price: 177 }]);
  const [first, second] = [part('RESERVED'), part('ISSUED')];
  expect(approvalOf(approvalLines([first, second], changes)).parts_break_up).toEqual([first, second]);
});

it.each([
  [{ issuer_id: 7, issuer_name: 'Nandini Shenoy' }, { 12: { issuer_id: 7, issuer_name: 'Nandini Shenoy' } }],
  [{ comment: '' }, { 12: { comment: '' } }],
  [undefined, {}],
])('sends who received a part, or why it was returned: %j', (reason, detail) =>
  expect(approvalOf([line('ISSUED', 2, reason && { reason })]).issuer_detail).toEqual(detail),
);

test('lines with the same part have the same receiver, and comments on other lines of the part are kept', () => {
  const parts = [part('RESERVED'), part('PROCURED'), part('ISSUED', 1), part('ISSUED', 3), part('RESERVED', 2, 13)];
  let changes = {};
  const lines = () => approvalLines(parts, changes);
  const change = (index: number, edit: LineChange) => (changes = withChange(changes, lines()[index]!, edit));
  const issuer = (issuer_id: number) => ({ issuer_id, issuer_name: `User ${issuer_id}` });
  const choose = (index: number, id: number) => (changes = withIssuer(changes, lines(), lines()[index]!, issuer(id)));
  change(0, { status: 'ISSUED' });
  choose(0, 7);
  change(1, { status: 'ISSUED' });
  change(4, { status: 'ISSUED' });
  expect([0, 1, 4].map((index) => issuerOf(lines(), lines()[index]!))).toEqual([issuer(7), issuer(7), undefined]);
  choose(1, 8);
  expect(issuerOf(lines(), lines()[0]!)).toEqual(issuer(8));
  for (const [index, comment] of [[2, 'Too small'] as const, [3, 'Scratched'] as const])
    change(index, { status: 'RETURNED', reason: { comment } });
  expect(approvalOf(lines()).issuer_detail).toEqual({ 12: { ...issuer(8), comment: 'Too small, Scratched' } });
});

it.each<[PartStockStatus, number | undefined, boolean, number[]]>([
  ['REQUESTED', 5, true, []],
  ['REQUESTED', 3, false, [2]],
  ['REQUESTED', 0, false, [5]],
  ['REQUESTED', -1, false, [5]],
  ['REQUESTED', undefined, false, [5]],
  ['ISSUED', 0, false, []],
])('five pieces in status %s, with %j in stock, are covered: %s; to purchase: %j', (status, running, covered, bought) => {
  const stocks = new Map(running === undefined ? [] : [[12, stock(running)]]);
  expect(isCovered(line(status, 5), stocks.get(12))).toBe(covered);
  expect(partsToBuy([line(status, 5)], stocks, 2).map(({ quantity }) => quantity)).toEqual(bought);
});

it.each([
  ['RESERVED 1, REQUESTED 2', 2, [2, 1], [1]],
  // parts that are reserved for one line aren't available for another
  ['REQUESTED 4, RESERVED 3', 5, [2, 5], [2]],
  ['REQUESTED 2, REQUESTED 3', 0, [0, 0], [5]],
  // the parts are already in the vehicle
  ['ISSUED 3, REQUESTED 3', 2, [2, 2], [1]],
])('two lines with the same part (%s) share its stock of %j', (input, running, shares, bought) => {
  const lines = approvalLines(
    input.split(', ').map((line) => {
      const [status, quantity] = line.split(' ');
      return part(status as PartStockStatus, Number(quantity));
    }),
  );
  const stocks = new Map([[12, stock(running)]]);
  expect(lines.map(({ index }) => stocksFor(lines, stocks).get(index)!.running_stock)).toEqual(shares);
  expect(partsToBuy(lines, stocks, 2).map(({ quantity }) => quantity)).toEqual(bought);
});
