import { text } from '#core/words/text';
import type { AppointmentStatus } from '#backend/value-types';

const LABELS: Record<AppointmentStatus, string> = {
  // the garage still has to confirm it
  SCHEDULED: text('Requested'),
  CONFIRMED: text('Confirmed'),
  POSTPONED: text('Postponed'),
  CONVERTED: text('Converted'),
  CANCELLED: text('Cancelled'),
};
/** The text of the status, not translated yet. */
export const appointmentLabel = (status: AppointmentStatus) => LABELS[status];

/** Cancelled appointments and those that have become an order can't be changed any more. */
export const isClosed = (status: string | undefined) => status === 'CANCELLED' || status === 'CONVERTED';

const COLORS: Partial<Record<AppointmentStatus, string>> = { CANCELLED: 'var(--vm-red)', CONFIRMED: 'var(--vm-ink)' };
export const appointmentColor = (status: AppointmentStatus) => COLORS[status] ?? 'var(--vm-orange)';
