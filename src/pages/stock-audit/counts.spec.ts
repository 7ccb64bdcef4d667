import { describe, expect, test } from 'vitest';
import type { StockAuditPart } from '../../backend/audits';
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
const sent = (counts: Counts) => linesToSend(counts, 1).map(({ part_id, actual_stock }) => [part_id, actual_stock]);

test('a stored count is taken back, one that was never stored is dropped', () => {
  let counts = enter({}, line(1, 7), { actual_stock: '' });
  counts = enter(enter(counts, line(2), { actual_stock: '3' }), line(2), { actual_stock: '' });
  counts = enter(counts, line(3), { actual_stock: '-' });
  expect(sent(counts)).toEqual([[1, null]]);
});

test('what may have been stored is sent again, even if it reads as it did before', () => {
  const counts = markSent(enter({}, line(1, 5), { actual_stock: '7' }));
  expect(sent(enter(counts, line(1, 5), { actual_stock: '5' }))).toEqual([[1, 5]]);
});

test('what was entered while the rest was being stored stays', () => {
  const before = enter(enter({}, line(1), { actual_stock: '4' }), line(2), { actual_stock: '5' });
  const after = enter(enter(before, line(2), { actual_stock: '6' }), line(3), { actual_stock: '0' });
  expect(sent(withoutStored(after, linesToSend(before, 1)))).toEqual([
    [2, 6],
    [3, 0],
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
] as const)('from "%s", a step of %i leads to "%s"', (typed, by, result) => expect(step(typed, by)).toBe(result));

describe('the difference to the books', () => {
  test.each([
    [{ current_stock: 10, purchase_price: 12.5 }, 7, { stock: -3, amount: -37.5 }],
    [{ current_stock: 10, purchase_price: 0.333 }, 12, { stock: 2, amount: 0.67 }],
    [{ current_stock: 0.2, purchase_price: 10 }, 0.3, { stock: 0.1, amount: 1 }],
  ])('%o, counted %d', (books, actual, expected) => expect(difference(books, actual)).toEqual(expected));
});
