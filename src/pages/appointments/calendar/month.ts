import { dayEnd, dayStart, monthsLater, toLocalTimeInStandardFormat } from '#core/words/dates';
import type { Appointment } from '#backend/appointments';

export interface ShownMonth {
  /** The day that the calendar shows, with its month, its week or alone. */
  day: string;
  from: string;
  to: string;
}

/** So many months before or after that of today. A day that the month lacks becomes its last one. */
export function monthFrom(today: string, offset: number): ShownMonth {
  const day = monthsLater(dayStart(today), offset).slice(0, 10);
  const first = `${day.slice(0, 7)}-01`;
  const next = monthsLater(dayStart(first), 1);
  const last = new Date(Date.parse(`${next}Z`) - 1).toISOString();
  return { day, from: dayStart(first), to: dayEnd(last) };
}

const CANCELLED = { color: '#FAE3E3', contrastColor: '#ad2121', borderColor: '#ad2121' };
const EXPECTED = { color: '#D1E8FF', contrastColor: '#104a80', borderColor: '#1e90ff' };

/** As the calendar takes it: at the garage's time, wherever the device is. */
export const toEvent = (appointment: Appointment, zone: string | undefined) => ({
  id: String(appointment.appointment_id),
  title: appointment.customer?.display_name ?? '',
  start: toLocalTimeInStandardFormat(appointment.scheduled_date, zone) ?? undefined,
  extendedProps: { appointment },
  ...(appointment.appointment_status === 'CANCELLED' ? CANCELLED : EXPECTED),
});
