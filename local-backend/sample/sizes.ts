import type { Branch } from './garages';

export interface Size {
  customers: number;
  orders: number;
  /** So many orders on a working day, or one more. */
  daily: number;
  /** Makes of vehicles; each brings parts and services of its own. */
  makes: number;
}

// more than a month of work: reports of the last month have rows on every day of this one
const BUSY: Size = { customers: 300, orders: 285, daily: 9, makes: 10 };
const QUIET: Size = { customers: 30, orders: 70, daily: 2, makes: 1 };

/** How much the sample garages have to do. */
export const SIZES: Record<Branch, Size> = { indiranagar: BUSY, whitefield: QUIET, riyadh: QUIET, koramangala: { ...QUIET, orders: 15 } };
/** Made in a moment, for tests that need no long lists. */
const SMALL: Size = { customers: 12, orders: 20, daily: 2, makes: 0 };
export const SMALL_SIZES: Record<Branch, Size> = {
  indiranagar: { ...SMALL, orders: 40, daily: 9 },
  whitefield: SMALL,
  riyadh: SMALL,
  koramangala: SMALL,
};

/** Where the orders of the last days stand: how many of each day's stay so far, and for how many working days. All others are completed. */
export const STATUSES: Record<string, { share: number; days: number }> = {
  CREATED: { share: 0.3, days: 1 },
  IN_PROGRESS: { share: 0.9, days: 4 },
  VEHICLE_READY: { share: 0.4, days: 3 },
  PAYMENT_DONE: { share: 0.8, days: 2 },
  PAYMENT_DUE: { share: 0.8, days: 25 },
  CANCELLED: { share: 1, days: 28 },
};
