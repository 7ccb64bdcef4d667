import type { Branch } from './garages';

export interface Size {
  customers: number;
  orders: number;
  /** The number of orders on a working day. On some days there is one more. */
  daily: number;
  /** The number of vehicle makes that have parts and services of their own. */
  makes: number;
}

// more than a month of work, so that reports on the last month have rows for every day
const BUSY: Size = { customers: 300, orders: 285, daily: 9, makes: 10 };
const QUIET: Size = { customers: 30, orders: 70, daily: 2, makes: 1 };

/** How much data each sample garage has. */
export const SIZES: Record<Branch, Size> = { indiranagar: BUSY, whitefield: QUIET, riyadh: QUIET, koramangala: { ...QUIET, orders: 15 } };
/** For tests without long lists, because it is created in a moment. */
const SMALL: Size = { customers: 12, orders: 20, daily: 2, makes: 0 };
export const SMALL_SIZES: Record<Branch, Size> = {
  indiranagar: { ...SMALL, orders: 40, daily: 9 },
  whitefield: SMALL,
  riyadh: SMALL,
  koramangala: SMALL,
};

/**
 * `share`: how many orders have this status, as a share of a day's orders. `days`: over how many working days they are spread. All other
 * orders are completed.
 */
export const STATUSES: Record<string, { share: number; days: number }> = {
  CREATED: { share: 0.3, days: 1 },
  IN_PROGRESS: { share: 0.9, days: 4 },
  VEHICLE_READY: { share: 0.4, days: 3 },
  PAYMENT_DONE: { share: 0.8, days: 2 },
  PAYMENT_DUE: { share: 0.8, days: 25 },
  CANCELLED: { share: 1, days: 28 },
};
