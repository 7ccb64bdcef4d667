import { expect, test } from 'vitest';
import type { StockOutRequestPart, StoredStockOutRequest } from '#backend/transfers';
import type { TransferStatus } from '#backend/words';
import { answeredDelivery, type Answers, answerError, askedLines } from './delivery-lines';

const STOCK = new Map([
  [1, 10],
  [2, 0],
]);

/** Ten of the first part are asked for, two of the second one, of which there is none. */
function linesOf(status: TransferStatus, stored: Partial<StockOutRequestPart>[] = [], answers: Answers = {}) {
  const parts_list = [10, 2].map((requested_quantity, index) => {
    const part_id = index + 1;
    const line = { part_id, requested_quantity, dispatched_quantity: null, status: 'UNCHECKED' as const };
    return { ...line, parts_stock_out_request_map_id: part_id * 100, part: { part_id }, ...stored[index] };
  });
  return askedLines({ status, parts_list } as unknown as StoredStockOutRequest, answers);
}

test('what is given starts at what was asked for, until somebody has answered', () => {
  expect(linesOf('REQUESTED').map(({ released }) => released)).toEqual([10, 2]);
  expect(linesOf('PARTIAL_RECEIVED', [{ dispatched_quantity: 4, status: 'DONE' }]).map(({ released }) => released)).toEqual([4, null]);
  // parts that were put aside before the cancellation never left
  expect(linesOf('CANCELLED').map(({ released }) => released)).toEqual([0, 0]);
  const [come, aside] = (['DONE', 'CHECKED'] as const).map((status) => ({ dispatched_quantity: 2, status }));
  expect(linesOf('CANCELLED', [come!, aside!]).map(({ released }) => released)).toEqual([2, 0]);
});

test.each<[string, Answers, string | undefined]>([
  ['a part that is missing keeps none back', { 100: { isTicked: true } }, undefined],
  ['nothing ticked', { 100: { released: 4 } }, 'Please select at least one item'],
  ['no quantity', { 100: { isTicked: true, released: '' } }, 'Please enter quantity'],
  ['less than nothing', { 100: { isTicked: true, released: -3 } }, 'Please enter quantity'],
  ['more than asked for', { 100: { isTicked: true, released: 11 } }, "You can't release more than was requested."],
  ['more than there is', { 200: { isTicked: true } }, 'Part released is greater than available quantity in stock'],
])('%s', (_, answers, error) => expect(answerError('reserve', linesOf('REQUESTED', [], answers), STOCK)).toBe(error));

test('each delivery takes what is ticked, and what is on its way stays so', () => {
  const first = answeredDelivery('reserve', linesOf('REQUESTED', [], { 100: { isTicked: true, released: '4' } }));
  expect(first).toMatchObject({
    status: 'PARTIAL_RESERVED',
    parts_list: [{ dispatched_quantity: 4, status: 'CHECKED' }, { status: 'UNCHECKED' }],
  });
  expect(answeredDelivery('dispatch', linesOf('PARTIAL_RESERVED', first.parts_list)).status).toBe('PARTIAL_TRANSIT');
  // the second part is there after all, and the first one stays
  const swapped = { 100: { isTicked: false }, 200: { isTicked: true, released: 1 } };
  expect(answeredDelivery('dispatch', linesOf('PARTIAL_RESERVED', first.parts_list, swapped)).parts_list).toMatchObject([
    { status: 'UNCHECKED' },
    { dispatched_quantity: 1, status: 'CHECKED' },
  ]);

  const sent = linesOf('PARTIAL_TRANSIT', first.parts_list, { 100: { released: 9 } });
  expect(answerError('dispatch', sent, STOCK)).toBe('Please select at least one item');
  expect(answeredDelivery('dispatch', sent).parts_list[0]).toMatchObject({ dispatched_quantity: 4 });

  const rest = linesOf('PARTIAL_RECEIVED', [{ ...first.parts_list[0], status: 'DONE' }], { 200: { isTicked: true } });
  expect(answeredDelivery('reserve', rest)).toMatchObject({ status: 'RESERVED', parts_list: [{ status: 'DONE' }, { status: 'CHECKED' }] });
  expect(answeredDelivery('reject', linesOf('REQUESTED')).status).toBe('CANCELLED');
});
