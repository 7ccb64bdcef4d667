import type { Branch } from './garages';

export interface Size {
  customers: number;
  orders: number;
  /** Over which the orders are spread. */
  days: number;
  /** Of vehicles; each brings parts and services of its own. */
  makes: number;
}

const BUSY: Size = { customers: 300, orders: 500, days: 200, makes: 10 };
const QUIET: Size = { customers: 30, orders: 50, days: 60, makes: 1 };

/** How much the sample garages have to do. */
export const SIZES: Record<Branch, Size> = { indiranagar: BUSY, whitefield: QUIET, riyadh: QUIET };
/** Made in a moment, for tests that need no long lists. */
const SMALL: Size = { customers: 12, orders: 20, days: 60, makes: 0 };
export const SMALL_SIZES: Record<Branch, Size> = { indiranagar: { ...SMALL, orders: 40 }, whitefield: SMALL, riyadh: SMALL };

/** Of a hundred orders, from the newest to the oldest. */
export const STATUSES = {
  CREATED: 8,
  IN_PROGRESS: 20,
  VEHICLE_READY: 8,
  PAYMENT_DUE: 14,
  CANCELLED: 6,
  PAYMENT_DONE: 8,
  COMPLETED: 36,
};
