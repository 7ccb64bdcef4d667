import type { TransferStatus } from '#backend/words';

/** One branch asks for the parts, or is sent them unasked; the other one gives them. Both see the same status. */
export type TransferSide = 'asks' | 'gives';
export type TransferStep = 'write' | 'reserve' | 'reject' | 'dispatch' | 'receive';

/** Who may do what when. A status without steps is final. */
const STEPS: Record<TransferStatus, Partial<Record<TransferSide, readonly TransferStep[]>>> = {
  DRAFT: { asks: ['write'] },
  REQUESTED: { gives: ['reserve', 'reject'] },
  // parts that were put aside may be gone when they should leave: the giver can still reject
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

/** What a step makes of a transfer; the partial one while parts of it are still to come. */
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

/** How the branch that asked reads the status: what arrived before the rest was rejected stays received. */
export const readByAsker = (status: TransferStatus, parts: readonly { is_received?: boolean }[]): TransferStatus =>
  status === 'CANCELLED' && parts.some(({ is_received }) => is_received) ? 'PARTIAL_RECEIVED' : status;

/** `isWhole`: no line waits for a later delivery. */
export const reserved = (isWhole: boolean): TransferStatus => (isWhole ? 'RESERVED' : 'PARTIAL_RESERVED');
export const dispatched = (isWhole: boolean): TransferStatus => (isWhole ? 'TRANSIT' : 'PARTIAL_TRANSIT');
export function received(status: TransferStatus, isWhole: boolean): TransferStatus {
  if (!isWhole || status === 'PARTIAL_TRANSIT') return 'PARTIAL_RECEIVED';
  return status === 'DIRECT_DELIVERY_TRANSIT' ? 'DIRECT_DELIVERY_RECEIVED' : 'RECEIVED';
}
