/** On what terms a customer buys on credit. */
export interface Terms {
  enabled?: boolean;
  /** Days. */
  duration?: number;
}

/** Whether more whole days went by since the invoice than the customer has to pay it. */
export function isPastTerm(billedAt: string | undefined, now: string, { enabled, duration = 0 }: Terms): boolean {
  if (!enabled || duration <= 0 || !billedAt) return false;
  return Math.floor((Date.parse(`${now}Z`) - Date.parse(`${billedAt}Z`)) / 86_400_000) > duration;
}
