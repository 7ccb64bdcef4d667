import { expect, test } from 'vitest';
import type { TransferStatus } from '#backend/words';
import { dispatched, mayBecome, mayStep, received, reserved, type TransferSide } from './steps';

/** Follows a transfer through its statuses; a step that its branch may not take fails. */
function follow(...way: [TransferSide, TransferStatus][]): void {
  let status: TransferStatus = 'DRAFT';
  for (const [side, next] of way) {
    expect(mayBecome(side, status, next), `${side}: ${status} to ${next}`).toBe(true);
    status = next;
  }
}

test('a transfer goes from branch to branch, in part if need be', () => {
  follow(['asks', 'REQUESTED'], ['gives', reserved(true)], ['gives', dispatched(true)], ['asks', received('TRANSIT', true)]);
  const firstHalf = [
    ['asks', 'REQUESTED'],
    ['gives', reserved(false)],
    ['gives', dispatched(false)],
    ['asks', received('PARTIAL_TRANSIT', true)],
  ] as [TransferSide, TransferStatus][];
  follow(...firstHalf, ['gives', 'RESERVED'], ['gives', 'TRANSIT'], ['asks', 'RECEIVED']);
  follow(...firstHalf, ['gives', 'CANCELLED']);
  follow(...firstHalf, ['gives', 'RESERVED'], ['gives', 'CANCELLED']);
  expect(received('DIRECT_DELIVERY_TRANSIT', true)).toBe('DIRECT_DELIVERY_RECEIVED');
  expect(received('DIRECT_DELIVERY_TRANSIT', false)).toBe('PARTIAL_RECEIVED');
});

test.each<[TransferSide, TransferStatus, TransferStatus]>([
  ['asks', 'REQUESTED', 'DRAFT'],
  ['asks', 'RESERVED', 'RECEIVED'],
  ['gives', 'REQUESTED', 'TRANSIT'],
  ['gives', 'TRANSIT', 'RECEIVED'],
  ['gives', 'TRANSIT', 'CANCELLED'],
  ['asks', 'RECEIVED', 'RECEIVED'],
  ['gives', 'CANCELLED', 'RESERVED'],
])('%s: %s does not become %s', (side, status, next) => expect(mayBecome(side, status, next)).toBe(false));

test('while a part is on the way both branches have something to do', () => {
  expect([mayStep('asks', 'receive', 'PARTIAL_TRANSIT'), mayStep('gives', 'dispatch', 'PARTIAL_TRANSIT')]).toEqual([true, true]);
});
