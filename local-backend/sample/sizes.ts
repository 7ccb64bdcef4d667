import type { Branch } from './garages';

export interface Size {
  customers: number;
  orders: number;
  /** Days over which the orders are spread. */
  days: number;
  /** Makes of vehicles; each brings parts and services of its own. */
  makes: number;
}

const BUSY: Size = { customers: 300, orders: 500, days: 200, makes: 10 };
const QUIET: Size = { customers: 30, orders: 50, days: 60, makes: 1 };

/** How much the sample garages have to do. */
export const SIZES: Record<Branch, Size> = { indiranagar: BUSY, whitefield: QUIET, riyadh: QUIET, koramangala: { ...QUIET, orders: 15 } };
/** Made in a moment, for tests that need no long lists. */
const SMALL: Size = { customers: 12, orders: 20, days: 60, makes: 0 };
export const SMALL_SIZES: Record<Branch, Size> = {
  indiranagar: { ...SMALL, orders: 40 },
  whitefield: SMALL,
  riyadh: SMALL,
  koramangala: SMALL,
};

/** How many of a hundred orders got so far, and for how many days they stay there. The newest of each are of today. */
export const STATUSES: Record<string, { share: number; days?: number }> = {
  CREATED: { share: 8, days: 4 },
  IN_PROGRESS: { share: 20, days: 14 },
  VEHICLE_READY: { share: 8, days: 7 },
  PAYMENT_DUE: { share: 14, days: 90 },
  PAYMENT_DONE: { share: 8, days: 2 },
  COMPLETED: { share: 36 },
  CANCELLED: { share: 6 },
};
