import type { TransferStatus } from '#backend/value-types';

/**
 * `asks` is the branch that receives the parts, even if it hasn't requested them. `gives` is the branch that sends them. Both see the same
 * status.
 */
export type TransferSide = 'asks' | 'gives';
export type TransferStep = 'write' | 'reserve' | 'reject' | 'dispatch' | 'receive';

/** Which branch can take which steps. A status without steps is final. */
const STEPS: Record<TransferStatus, Partial<Record<TransferSide, readonly TransferStep[]>>> = {
  DRAFT: { asks: ['write'] },
  REQUESTED: { gives: ['reserve', 'reject'] },
  // reserved parts may be missing when they should be sent, so the sending branch can still reject
  RESERVED: { gives: ['dispatch', 'reject'] },
  PARTIAL_RESERVED: { gives: ['dispatch', 'reject'] },
  TRANSIT: { asks: ['receive'] },
  DIRECT_DELIVERY_TRANSIT: { asks: ['receive'] },
  PARTIAL_TRANSIT: { asks: ['receive'], gives: ['dispatch'] },
  PARTIAL_RECEIVED: { gives: ['reserve', 'reject'] },
  RECEIVED: {},
  DIRECT_DELIVERY_RECEIVED: {},
  CANCELLED: {},
};

/** The statuses that a step can lead to. The partial one applies if some parts are still missing. */
const OUTCOMES: Record<TransferStep, readonly TransferStatus[]> = {
  write: ['DRAFT', 'REQUESTED'],
  reserve: ['RESERVED', 'PARTIAL_RESERVED'],
  reject: ['CANCELLED'],
  dispatch: ['TRANSIT', 'PARTIAL_TRANSIT'],
  receive: ['RECEIVED', 'PARTIAL_RECEIVED', 'DIRECT_DELIVERY_RECEIVED'],
};

export const mayStep = (side: TransferSide, step: TransferStep, status: TransferStatus): boolean => !!STEPS[status][side]?.includes(step);

export const mayBecome = (side: TransferSide, status: TransferStatus, next: TransferStatus): boolean =>
  !!STEPS[status][side]?.some((step) => OUTCOMES[step].includes(next));

/** The status as it is shown to the requesting branch. If some parts had arrived before the rest was rejected, they count as received. */
export const statusForRequester = (status: TransferStatus, parts: readonly { is_received?: boolean }[]): TransferStatus =>
  status === 'CANCELLED' && parts.some(({ is_received }) => is_received) ? 'PARTIAL_RECEIVED' : status;

/** `isWhole`: all lines are complete, so no later delivery is needed. */
export const statusAfterReserving = (isWhole: boolean): TransferStatus => (isWhole ? 'RESERVED' : 'PARTIAL_RESERVED');
export const statusAfterDispatching = (isWhole: boolean): TransferStatus => (isWhole ? 'TRANSIT' : 'PARTIAL_TRANSIT');
export function statusAfterReceiving(status: TransferStatus, isWhole: boolean): TransferStatus {
  if (!isWhole || status === 'PARTIAL_TRANSIT') return 'PARTIAL_RECEIVED';
  return status === 'DIRECT_DELIVERY_TRANSIT' ? 'DIRECT_DELIVERY_RECEIVED' : 'RECEIVED';
}
