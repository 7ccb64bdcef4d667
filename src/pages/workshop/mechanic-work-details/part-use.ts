import type { PartAssignment } from '#backend/technicians';

/** Whether the part was used before. An entered quantity is then added to the previous one. */
export const isUsed = ({ status }: PartAssignment) => status === 'COMPLETED';

/** The initial value of the quantity input. */
export const startQuantity = (part: PartAssignment) => (isUsed(part) ? 0 : part.quantity);

export interface PartUse {
  /** The total quantity used on the order, including the entered quantity. */
  total: number;
  /** Why the part can't be used. `MORE_THAN_ORDERED` only needs a confirmation. */
  obstacle?: 'NOT_ISSUED' | 'NEGATIVE' | 'MORE_THAN_ORDERED';
}

export function useOf(part: PartAssignment, entered: number, mustBeIssued = false): PartUse {
  const total = isUsed(part) ? part.quantity + entered : entered;
  if (mustBeIssued && part.part_stock_status !== 'ISSUED') return { total, obstacle: 'NOT_ISSUED' };
  if (total < 0) return { total, obstacle: 'NEGATIVE' };
  return { total, obstacle: total > part.quantity ? 'MORE_THAN_ORDERED' : undefined };
}
