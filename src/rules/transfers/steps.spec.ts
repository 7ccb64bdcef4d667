/*
 * Walks transfers through their statuses and checks which branch may cause each change. The
 * statuses come partly from the functions that calculate the next one, so these are tested against
 * the table of allowed steps. Further cases cover forbidden changes and the status in which both
 * branches can act.
 */
import { expect, test } from 'vitest';
import type { TransferStatus } from '#backend/value-types';
import { statusAfterDispatching, mayBecome, mayStep, statusAfterReceiving, statusAfterReserving, type TransferSide } from './steps';

/** Takes a transfer through several statuses, and checks that each step is allowed for its branch. */
function follow(...way: [TransferSide, TransferStatus][]): void {
  // Each way starts from a draft, and every status reached is the starting point of the next
  // check.
  let status: TransferStatus = 'DRAFT';
  for (const [side, next] of way) {
    expect(mayBecome(side, status, next), `${side}: ${status} to ${next}`).toBe(true);
    status = next;
  }
}

test('a transfer can be sent at once or in several deliveries', () => {
  follow(
    ['asks', 'REQUESTED'],
    ['gives', statusAfterReserving(true)],
    ['gives', statusAfterDispatching(true)],
    ['asks', statusAfterReceiving('TRANSIT', true)],
  );
  // The last step gives PARTIAL_RECEIVED although `isWhole` is true, because a partial transit
  // means that more parts are still to come.
  const firstHalf = [
    ['asks', 'REQUESTED'],
    ['gives', statusAfterReserving(false)],
    ['gives', statusAfterDispatching(false)],
    ['asks', statusAfterReceiving('PARTIAL_TRANSIT', true)],
  ] as [TransferSide, TransferStatus][];
  // From PARTIAL_RECEIVED the sending branch reserves again, which opens a second round for the
  // rest.
  follow(...firstHalf, ['gives', 'RESERVED'], ['gives', 'TRANSIT'], ['asks', 'RECEIVED']);
  follow(...firstHalf, ['gives', 'CANCELLED']);
  follow(...firstHalf, ['gives', 'RESERVED'], ['gives', 'CANCELLED']);
  expect(statusAfterReceiving('DIRECT_DELIVERY_TRANSIT', true)).toBe('DIRECT_DELIVERY_RECEIVED');
  expect(statusAfterReceiving('DIRECT_DELIVERY_TRANSIT', false)).toBe('PARTIAL_RECEIVED');
});

// Parts on their way can't be cancelled. A final status has no steps, so even RECEIVED to RECEIVED
// is refused.
test.each<[TransferSide, TransferStatus, TransferStatus]>([
  ['asks', 'REQUESTED', 'DRAFT'],
  ['asks', 'RESERVED', 'RECEIVED'],
  ['gives', 'REQUESTED', 'TRANSIT'],
  ['gives', 'TRANSIT', 'RECEIVED'],
  ['gives', 'TRANSIT', 'CANCELLED'],
  ['asks', 'RECEIVED', 'RECEIVED'],
  ['gives', 'CANCELLED', 'RESERVED'],
])('the branch that %s can not change %s to %s', (side, status, next) => expect(mayBecome(side, status, next)).toBe(false));

test('after a partial delivery, both branches can take the next step', () => {
  expect([mayStep('asks', 'receive', 'PARTIAL_TRANSIT'), mayStep('gives', 'dispatch', 'PARTIAL_TRANSIT')]).toEqual([true, true]);
});
