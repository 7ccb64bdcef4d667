import type { Branch } from './garages';

/** How much the sample garages have to do; for work on long lists, raise the numbers. */
export const SIZES: Record<Branch, { customers: number; orders: number; days: number }> = {
  indiranagar: { customers: 40, orders: 64, days: 75 },
  whitefield: { customers: 12, orders: 20, days: 60 },
  riyadh: { customers: 12, orders: 20, days: 60 },
};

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
