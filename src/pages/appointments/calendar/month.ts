import dayjs from 'dayjs';
import { dayEnd, dayStart, monthsLater, toLocalTimeInStandardFormat } from '#core/words/dates';
import type { Appointment } from '#backend/appointments';

export interface ShownMonth {
  /** The day that the calendar shows, with its month, its week or alone. */
  day: string;
  /** All days that may be seen with it: a month stands in six weeks, which begin with another day in each language. */
  from: string;
  to: string;
}

/** So many months before or after that of today. A day that the month lacks becomes its last one. */
export function monthFrom(today: string, offset: number): ShownMonth {
  const day = monthsLater(dayStart(today), offset).slice(0, 10);
  const first = dayjs.utc(day).startOf('month');
  const daysFromFirst = (days: number) => first.add(days, 'day').format('YYYY-MM-DD');
  return { day, from: dayStart(daysFromFirst(-6)), to: dayEnd(daysFromFirst(41)) };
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
