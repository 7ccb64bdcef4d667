import { round } from '#rules/money/rounding';

/** A service or part that was proposed to a customer. */
interface Proposal {
  quantity?: number;
  /** The price of one unit. */
  cost?: number;
  isRejected: boolean;
}

/** The total of the proposals that the customer hasn't rejected, without tax. Undefined if there are no proposals, or one has no price. */
export function proposedTotal(proposals: readonly Proposal[]): number | undefined {
  if (!proposals.length || proposals.some(({ cost }) => cost === undefined)) return undefined;
  const accepted = proposals.filter(({ isRejected }) => !isRejected);
  return round(accepted.reduce((sum, { cost = 0, quantity = 0 }) => sum + cost * quantity, 0));
}
