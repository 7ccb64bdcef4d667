import { expect, test } from 'vitest';
import type { StockOutRequestPart, StoredStockOutRequest } from '#backend/transfers';
import type { TransferStatus } from '#backend/value-types';
import { deliveryUpdate, type Answers, answerError, requestedLines } from './delivery-lines';

const STOCK = new Map([
  [1, 10],
  [2, 0],
]);

/** The other branch requests 10 of the first part and 2 of the second, which is out of stock. */
function linesOf(status: TransferStatus, stored: Partial<StockOutRequestPart>[] = [], answers: Answers = {}) {
  const parts_list = [10, 2].map((requested_quantity, index) => {
    const part_id = index + 1;
    const line = { part_id, requested_quantity, dispatched_quantity: null, status: 'UNCHECKED' as const };
    return { ...line, parts_stock_out_request_map_id: part_id * 100, part: { part_id }, ...stored[index] };
  });
  return requestedLines({ status, parts_list } as unknown as StoredStockOutRequest, answers);
}

test('suggests the requested quantities until this branch has saved its own', () => {
  expect(linesOf('REQUESTED').map(({ released }) => released)).toEqual([10, 2]);
  expect(linesOf('PARTIAL_RECEIVED', [{ dispatched_quantity: 4, status: 'DONE' }]).map(({ released }) => released)).toEqual([4, null]);
  // parts that were reserved before the cancellation were never sent
  expect(linesOf('CANCELLED').map(({ released }) => released)).toEqual([0, 0]);
  const [received, reservedOnly] = (['DONE', 'CHECKED'] as const).map((status) => ({ dispatched_quantity: 2, status }));
  expect(linesOf('CANCELLED', [received!, reservedOnly!]).map(({ released }) => released)).toEqual([2, 0]);
});

test.each<[string, Answers, string | undefined]>([
  ['a part is in stock, although another one is missing', { 100: { isTicked: true } }, undefined],
  ['no part is ticked', { 100: { released: 4 } }, 'Please select at least one item'],
  ['the quantity is empty', { 100: { isTicked: true, released: '' } }, 'Please enter quantity'],
  ['the quantity is negative', { 100: { isTicked: true, released: -3 } }, 'Please enter quantity'],
  ['the quantity exceeds the request', { 100: { isTicked: true, released: 11 } }, "You can't release more than was requested."],
  ['the quantity exceeds the stock', { 200: { isTicked: true } }, 'Part released is greater than available quantity in stock'],
])('checks a reservation when %s', (_, answers, error) =>
  expect(answerError('reserve', linesOf('REQUESTED', [], answers), STOCK)).toBe(error),
);

test('each step applies to the ticked parts and leaves parts that were already sent unchanged', () => {
  const first = deliveryUpdate('reserve', linesOf('REQUESTED', [], { 100: { isTicked: true, released: '4' } }));
  expect(first).toMatchObject({
    status: 'PARTIAL_RESERVED',
    parts_list: [{ dispatched_quantity: 4, status: 'CHECKED' }, { status: 'UNCHECKED' }],
  });
  expect(deliveryUpdate('dispatch', linesOf('PARTIAL_RESERVED', first.parts_list)).status).toBe('PARTIAL_TRANSIT');
  // the second part is available after all, and the first one isn't sent
  const swapped = { 100: { isTicked: false }, 200: { isTicked: true, released: 1 } };
  expect(deliveryUpdate('dispatch', linesOf('PARTIAL_RESERVED', first.parts_list, swapped)).parts_list).toMatchObject([
    { status: 'UNCHECKED' },
    { dispatched_quantity: 1, status: 'CHECKED' },
  ]);

  const sent = linesOf('PARTIAL_TRANSIT', first.parts_list, { 100: { released: 9 } });
  expect(answerError('dispatch', sent, STOCK)).toBe('Please select at least one item');
  expect(deliveryUpdate('dispatch', sent).parts_list[0]).toMatchObject({ dispatched_quantity: 4 });

  const rest = linesOf('PARTIAL_RECEIVED', [{ ...first.parts_list[0], status: 'DONE' }], { 200: { isTicked: true } });
  expect(deliveryUpdate('reserve', rest)).toMatchObject({ status: 'RESERVED', parts_list: [{ status: 'DONE' }, { status: 'CHECKED' }] });
  expect(deliveryUpdate('reject', linesOf('REQUESTED')).status).toBe('CANCELLED');
});
