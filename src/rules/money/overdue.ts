/** The terms on which a customer buys on credit. */
export interface Terms {
  enabled?: boolean;
  /** In days. */
  duration?: number;
}

/** Whether the invoice is older than the customer's payment term, in whole days. */
export function isPastTerm(billedAt: string | undefined, now: string, { enabled, duration = 0 }: Terms): boolean {
  if (!enabled || duration <= 0 || !billedAt) return false;
  return Math.floor((Date.parse(`${now}Z`) - Date.parse(`${billedAt}Z`)) / 86_400_000) > duration;
}
