import { text } from '#core/words/text';
import type { OrderStatus } from '#backend/value-types';

/** Work on the vehicle isn't finished. */
export const IN_WORK: readonly OrderStatus[] = ['CREATED', 'IN_PROGRESS'];
/** Neither billed nor cancelled. */
export const OPEN: readonly OrderStatus[] = [...IN_WORK, 'VEHICLE_READY'];
export const SETTLED: readonly OrderStatus[] = ['PAYMENT_DONE', 'COMPLETED'];
/** Has a valid invoice. */
export const BILLED: readonly OrderStatus[] = ['PAYMENT_DUE', ...SETTLED];

const LABELS: Record<OrderStatus, string> = {
  CREATED: text('Created'),
  SCHEDULED: text('Scheduled'),
  IN_PROGRESS: text('In progress'),
  WORK_STARTED: text('Work started'),
  VEHICLE_READY: text('Vehicle ready'),
  PAYMENT_DUE: text('Payment due'),
  PAYMENT_DONE: text('Payment received'),
  COMPLETED: text('Completed'),
  ON_HOLD: text('On hold'),
  ON_THE_WAY: text('On the way'),
  CANCELLED: text('Cancelled'),
  ESCALATED: text('Escalated'),
  RECEIVED: text('Received'),
};
const COLORS: Partial<Record<OrderStatus, string>> = {
  PAYMENT_DUE: 'var(--vm-red)',
  PAYMENT_DONE: 'var(--vm-green)',
  COMPLETED: 'var(--vm-green)',
};

/** The text and colour of a status badge. The text isn't translated yet. */
export const statusLabel = (status: OrderStatus) => LABELS[status];
export const statusColor = (status: OrderStatus) => COLORS[status] ?? 'var(--vm-blue)';

/** Statuses in which the promised delivery time no longer matters. */
const DONE: readonly OrderStatus[] = ['VEHICLE_READY', ...BILLED, 'CANCELLED'];

/** When the work was finished. Orders have an `order_fulfilment_date` from the start, so it only counts in these statuses. */
export const completedAt = ({ order_status, order_fulfilment_date }: { order_status: OrderStatus; order_fulfilment_date?: string }) =>
  [...IN_WORK, 'CANCELLED'].includes(order_status) ? undefined : order_fulfilment_date;

const HOUR = 3_600_000;

/**
 * Whether the vehicle is at least an hour overdue. `listed` are the statuses shown in the list, which decide instead of the order's own.
 */
export const isDelayed = (promised: string | undefined, listed: readonly OrderStatus[], now = Date.now()) =>
  !!promised && !listed.some((status) => DONE.includes(status)) && now - Date.parse(`${promised}Z`) >= HOUR;
