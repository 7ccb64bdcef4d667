import { describe, expect, test } from 'vitest';
import type { StockAuditPart } from '#backend/audits';
import { type Counts, difference, enter, linesToSend, markSent, step, withoutStored } from './counts';

const line = (part_id: number, actual_stock: number | null = null): StockAuditPart => ({
  stock_audit_part_map_id: part_id + 100,
  stock_audit_id: 1,
  part_id,
  current_stock: 10,
  actual_stock,
  purchase_price: 12.5,
  comment: null,
  stock_master: null,
});
const NOON = 1_000_000;
const typed = (counts: Counts, on: StockAuditPart, actual_stock: string, now = NOON) => enter(counts, on, { actual_stock }, now);
const sent = (counts: Counts) => linesToSend(counts, 1, NOON).map(({ part_id, actual_stock }) => [part_id, actual_stock]);

test("clearing a stored count is sent to the backend, clearing a new one isn't", () => {
  let counts = typed({}, line(1, 7), '');
  counts = typed(typed(counts, line(2), '3'), line(2), '');
  counts = typed(counts, line(3), '-');
  expect(sent(counts)).toEqual([[1, null]]);
});

test('clearing a count that may have been stored is sent to the backend', () => {
  const counts = markSent(typed({}, line(1), '7'));
  expect(sent(typed(counts, line(1), ''))).toEqual([[1, null]]);
});

test('a count is sent with its age, even if it equals the previous one; a comment can be sent alone', () => {
  let counts = enter(typed({}, line(1, 7), '7'), line(1, 7), { comment: 'Rusty' }, NOON + 60_000);
  counts = enter(counts, line(2, 5), { comment: 'Opened' }, NOON);
  const [both, remark] = linesToSend(counts, 1, NOON + 90_000);
  expect(both).toMatchObject({ actual_stock: 7, counted_ago: 90, comment: 'Rusty' });
  expect(remark).toMatchObject({ part_id: 2, comment: 'Opened' });
  expect(remark).not.toHaveProperty('actual_stock');
});

test('keeps what was entered while the other counts were being saved', () => {
  const before = typed(typed(typed({}, line(1), '4'), line(2), '5'), line(4), '8');
  const after = typed(typed(typed(before, line(2), '6'), line(3), '0'), line(4), '8', NOON + 1000);
  expect(sent(withoutStored(after, before))).toEqual([
    [2, 6],
    [3, 0],
    [4, 8],
  ]);
});

test.each([
  ['', 1, '1'],
  ['0', 1, '1'],
  ['2.5', 1, '3.5'],
  ['', -1, ''],
  ['0', -1, '0'],
  ['0.5', -1, '0'],
  ['-3', 1, '-3'],
  ['-3', -1, '-3'],
] as const)('changes "%s" by %i to "%s"', (typed, by, result) => expect(step(typed, by)).toBe(result));

describe('the difference between the count and the recorded stock', () => {
  test.each([
    [{ current_stock: 10, purchase_price: 12.5 }, 7, { stock: -3, amount: -37.5 }],
    [{ current_stock: 10, purchase_price: 0.333 }, 12, { stock: 2, amount: 0.67 }],
    [{ current_stock: 0.2, purchase_price: 10 }, 0.3, { stock: 0.1, amount: 1 }],
  ])('%o, counted %d', (recorded, actual, expected) => expect(difference(recorded, actual)).toEqual(expected));
});
