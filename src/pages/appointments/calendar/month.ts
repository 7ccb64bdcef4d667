import dayjs from 'dayjs';
import { dayEnd, dayStart, monthsLater, toLocalTimeInStandardFormat } from '#core/words/dates';
import type { Appointment } from '#backend/appointments';

export interface ShownMonth {
  /** The selected day. The calendar shows its month, its week or only this day. */
  day: string;
  /** The first and last day that may be visible. A month is shown in six weeks, and the first day of the week depends on the language. */
  from: string;
  to: string;
}

/** The month that is `offset` months from today's month. If it doesn't have today's day, its last day is selected. */
export function monthFrom(today: string, offset: number): ShownMonth {
  const day = monthsLater(dayStart(today), offset).slice(0, 10);
  const first = dayjs.utc(day).startOf('month');
  const daysFromFirst = (days: number) => first.add(days, 'day').format('YYYY-MM-DD');
  return { day, from: dayStart(daysFromFirst(-6)), to: dayEnd(daysFromFirst(41)) };
}

const CANCELLED = { color: '#FAE3E3', contrastColor: '#ad2121', borderColor: '#ad2121' };
const EXPECTED = { color: '#D1E8FF', contrastColor: '#104a80', borderColor: '#1e90ff' };

/** Converts an appointment to an event of the calendar library. Its time is the garage's local time, whatever the device's time zone is. */
export const toEvent = (appointment: Appointment, zone: string | undefined) => ({
  id: String(appointment.appointment_id),
  title: appointment.customer?.display_name ?? '',
  start: toLocalTimeInStandardFormat(appointment.scheduled_date, zone) ?? undefined,
  extendedProps: { appointment },
  ...(appointment.appointment_status === 'CANCELLED' ? CANCELLED : EXPECTED),
});
