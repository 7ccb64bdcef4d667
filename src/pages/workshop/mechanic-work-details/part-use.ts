import type { PartAssignment } from '#backend/technicians';

/** The part was used before: what is entered comes on top. */
export const isUsed = ({ status }: PartAssignment) => status === 'COMPLETED';

/** What the quantity begins with. */
export const startQuantity = (part: PartAssignment) => (isUsed(part) ? 0 : part.quantity);

export interface PartUse {
  /** All that was used on the order, with what is entered now. */
  total: number;
  /** What speaks against it; more than the order has may be used all the same. */
  obstacle?: 'NOT_ISSUED' | 'NEGATIVE' | 'MORE_THAN_ORDERED';
}

export function useOf(part: PartAssignment, entered: number, isIssuedFirst = false): PartUse {
  const total = isUsed(part) ? part.quantity + entered : entered;
  if (isIssuedFirst && part.part_stock_status !== 'ISSUED') return { total, obstacle: 'NOT_ISSUED' };
  if (total < 0) return { total, obstacle: 'NEGATIVE' };
  return { total, obstacle: total > part.quantity ? 'MORE_THAN_ORDERED' : undefined };
}
