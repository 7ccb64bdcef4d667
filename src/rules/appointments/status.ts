import { text } from '#core/words/text';
import type { AppointmentStatus } from '#backend/words';

const LABELS: Record<AppointmentStatus, string> = {
  // it waits for the garage's answer
  SCHEDULED: text('Requested'),
  CONFIRMED: text('Confirmed'),
  POSTPONED: text('Postponed'),
  CONVERTED: text('Converted'),
  CANCELLED: text('Cancelled'),
};
/** The badge's text, still to be translated. */
export const appointmentLabel = (status: AppointmentStatus) => LABELS[status];

/** Nobody comes any more, or the vehicle has its order: nothing of the appointment is changed then. */
export const isClosed = (status: string | undefined) => status === 'CANCELLED' || status === 'CONVERTED';

const COLORS: Partial<Record<AppointmentStatus, string>> = { CANCELLED: 'var(--vm-red)', CONFIRMED: 'var(--vm-ink)' };
export const appointmentColor = (status: AppointmentStatus) => COLORS[status] ?? 'var(--vm-orange)';
