import { text } from '#core/words/text';
import type { OrderStatus } from '#backend/words';

/** With two blanks, as the tables of the languages have them. The page shows one. */
const LABELS: Record<OrderStatus, string> = {
  CREATED: text('CREATED'),
  SCHEDULED: text('SCHEDULED'),
  IN_PROGRESS: text('IN  PROGRESS'),
  WORK_STARTED: text('WORK  STARTED'),
  VEHICLE_READY: text('VEHICLE  READY'),
  PAYMENT_DUE: text('PAYMENT  DUE'),
  PAYMENT_DONE: text('PAYMENT RECEIVED'),
  COMPLETED: text('COMPLETED'),
  ON_HOLD: text('ON  HOLD'),
  ON_THE_WAY: text('ON  THE_WAY'),
  CANCELLED: text('CANCELLED'),
  ESCALATED: text('ESCALATED'),
  RECEIVED: text('RECEIVED'),
};
const COLORS: Partial<Record<OrderStatus, string>> = {
  PAYMENT_DUE: 'var(--vm-red)',
  PAYMENT_DONE: 'var(--vm-green)',
  COMPLETED: 'var(--vm-green)',
};

/** The badge of an order's status: its text, still to be translated, and its ground. */
export const statusLabel = (status: OrderStatus) => LABELS[status];
export const statusColor = (status: OrderStatus) => COLORS[status] ?? 'var(--vm-blue)';

/** Statuses in which the promised time no longer matters. */
const DONE: OrderStatus[] = ['VEHICLE_READY', 'PAYMENT_DUE', 'PAYMENT_DONE', 'COMPLETED', 'CANCELLED'];
const HOUR = 3_600_000;

/** The vehicle was promised for at least an hour ago. The statuses that its list shows decide, not the order's own. */
export const isDelayed = (promised: string | undefined, listed: readonly OrderStatus[], now = Date.now()) =>
  !!promised && !listed.some((status) => DONE.includes(status)) && now - Date.parse(`${promised}Z`) >= HOUR;
