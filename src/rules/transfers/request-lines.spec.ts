/*
 * Checks how the lines of a transfer request are built from a stored request, edited through the
 * dialog or part by part, merged with a colleague's version and turned back into a request. The
 * tests share a few parts and one stored line. That line's part id is the one of the sending
 * branch, while its part record is the requesting branch's own, so a rule that compared the wrong
 * id would fail here.
 */
import { expect, test } from 'vitest';
import type { PartRecord } from '#backend/catalogue';
import {
  isSameRequest,
  isComplete,
  exceedsStock,
  linesOf,
  mergeLines,
  newLine,
  quantityOf,
  requestFor,
  stockFor,
  withChosen,
  withPart,
} from './request-lines';

const part = (part_id: number, part_name: string, part_number?: string) => ({ part_id, part_name, part_number }) as PartRecord;
// the sending branch has the same filter with another id
const [ours, theirs, horn, belt] = [part(1, 'Filter', 'F-1'), part(91, 'Oil filter', 'f-1'), part(92, 'Horn'), part(93, 'Belt', 'B-1')];
/**
 * Matching works with 91, the line's own `part_id`. The record in `part` has id 1 and supplies the
 * name "Filter".
 */
const stored = linesOf({
  parts_list: [{ part_id: 91, part: ours, requested_quantity: 2, parts_stock_in_request_map_id: 7 }],
});
const stockOf = (record: PartRecord, running_stock = 5) => ({ part_id: record.part_id, part: record, running_stock });

test('adding parts keeps typed quantities and stored lines', () => {
  const typed = stored.map((line) => ({ ...line, quantity: '4' }));
  // Part 91 is in both lists, so its line stays with the typed "4". The horn has no line yet and
  // gets one with an empty quantity.
  const lines = withChosen(typed, [stockOf(theirs)], [stockOf(theirs), stockOf(horn)]);
  expect(lines.map(({ part: { part_name }, quantity }) => [part_name, quantity])).toEqual([
    ['Filter', '4'],
    ['Horn', ''],
  ]);
  // The horn's empty quantity doesn't count as more than zero, so one unfinished line makes the
  // whole request incomplete.
  expect(isComplete(lines)).toBe(false);
  // Typed strings become numbers, and only the stored line sends a map id.
  expect(requestFor(9, 'DRAFT', [lines[0]!, { ...lines[1]!, quantity: '1.5' }]).parts_list).toEqual([
    { part_id: 91, requested_quantity: 4, parts_stock_in_request_map_id: 7 },
    { part_id: 92, requested_quantity: 1.5 },
  ]);
});

test('the dialog removes only parts that it has shown', () => {
  expect(withChosen(stored, [stockOf(theirs)], [stockOf(belt)]).map((line) => line.part)).toEqual([belt]);
  // the dialog didn't know the other branch's stock of the filter, so it couldn't show it
  expect(withChosen(stored, [], [stockOf(belt)]).map((line) => line.part)).toEqual([ours, belt]);
  expect(withChosen(stored, [], [stockOf(theirs)])).toEqual(stored);
});

test('adding a part to a draft keeps its other lines', () => {
  expect(quantityOf(stored, theirs)).toBe(2);
  // The replaced line keeps its map id 7, so it still refers to the stored line.
  expect(withPart(stored, theirs, '5')).toEqual([{ ...stored[0], quantity: '5' }]);
  expect(quantityOf(stored, horn)).toBeUndefined();
  expect(withPart(stored, horn, '1').map(({ quantity }) => quantity)).toEqual([2, '1']);
});

test('parts with the same name have separate lines', () => {
  const [polish, numbered] = [part(97, 'Polish'), part(98, 'Polish', 'P-1')];
  const [some, more] = [stockOf(polish, 5), stockOf(numbered, 9)];
  // The line of part 98 is kept and 97 is appended after it, so the index gives them quantities 2
  // and 3.
  const both = withChosen([newLine(numbered, 2)], [more], [more, some]).map((line, index) => ({ ...line, quantity: index + 2 }));
  expect(both.map((line) => [line.partId, stockFor(line, [some, more])?.running_stock])).toEqual([
    [98, 9],
    [97, 5],
  ]);
  // Lines are paired by part id, so their order doesn't matter.
  expect(isSameRequest(both, [...both].reverse())).toBe(true);
  expect(withChosen(both, [some, more], [some])).toEqual([both[1]]);
  expect(withPart(both, polish, 7).map(({ quantity }) => quantity)).toEqual([2, 7]);
});

test('changes of two users to the same draft are merged', () => {
  const line = (record: PartRecord, quantity: number | string, mapId?: number) => ({ ...newLine(record, quantity), mapId });
  const filter = (quantity: number) => ({ ...line(ours, quantity, 7), partId: theirs.part_id });
  const before = [filter(2), line(horn, 1, 8), line(belt, 1, 9)];
  const [seal, hose, bulb] = [part(94, 'Seal'), part(95, 'Hose'), part(96, 'Bulb')];
  // this user has removed the horn, and a colleague the belt; the seal was stored by a request without a response, so it must not be added
  // twice
  const here = [line(theirs, '5'), line(belt, 1, 9), line(seal, 3), line(hose, 1)];
  // The colleague has raised the filter from 2 to 4, dropped the belt and added the bulb.
  const there = [filter(4), line(horn, 1, 8), line(seal, 3, 10), line(bulb, 6, 11)];
  // The filter's quantity differs from the earlier 2, so the user's "5" beats the stored 4 but
  // takes over map id 7. The belt is unchanged here and no longer stored, so it goes. The horn was
  // in `before`, so it isn't taken for a colleague's addition.
  const both = mergeLines(here, before, there);
  expect(both.map(({ part: { part_name }, quantity, mapId }) => [part_name, quantity, mapId])).toEqual([
    ['Filter', '5', 7],
    ['Seal', 3, 10],
    ['Hose', 1, undefined],
    ['Bulb', 6, 11],
  ]);
  // Both lists have four lines, but the bulb has no partner in `here`. Merging with a stored
  // version equal to the user's own changes nothing.
  expect([isSameRequest(both, here), isSameRequest(mergeLines(here, before, here), here)]).toEqual([false, true]);
});

// Requesting exactly the stock is allowed, as 2 > 2 is false. A stock of 0 counts as known and
// isn't treated like a missing one.
test.each([
  [2, false],
  [1, true],
  [0, true],
])('requesting 2 pieces of %s exceeds the stock: %s', (there, isMore) =>
  expect(exceedsStock(stored, [stockOf(theirs, there)])).toBe(isMore),
);
