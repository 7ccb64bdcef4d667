import { round } from '#rules/money/rounding';

/** A service or part that was proposed to a customer. */
interface Proposal {
  quantity?: number;
  /** Of one unit. */
  cost?: number;
  isRejected: boolean;
}

/** What all that isn't rejected comes to; tax isn't reckoned. Undefined while there is nothing, or something without a price. */
export function proposedTotal(proposals: readonly Proposal[]): number | undefined {
  if (!proposals.length || proposals.some(({ cost }) => cost === undefined)) return undefined;
  const wanted = proposals.filter(({ isRejected }) => !isRejected);
  return round(wanted.reduce((sum, { cost = 0, quantity = 0 }) => sum + cost * quantity, 0));
}
