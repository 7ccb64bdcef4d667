import { text } from '#core/words/text';
import type { AppointmentRequest, TimeSlot } from '#backend/appointments';
import type { Weekday } from '#backend/value-types';
import { weekdayOf } from './working-days';

/**
 * The time of an appointment that the user is choosing: an hour, or a slot if the day has slots. All times are in the garage's time zone.
 */
export interface ChosenTime {
  /** "2024-03-04", or empty. */
  date: string;
  /** "10", or "10:30" if the appointment was in a slot that starts then. */
  hour: string;
  time_slot_id?: number;
}

export const HOURS = Array.from({ length: 23 }, (_, index) => String(index + 1).padStart(2, '0'));
/** The hours to choose from. If an appointment is moved, its previous time is offered, too, even if it isn't a full hour. */
export const hoursWith = (kept: string | undefined) => (!kept || HOURS.includes(kept) ? HOURS : [...HOURS, kept].sort());
export const newTime = (): ChosenTime => ({ date: '', hour: '12' });

/** Without a choice of working days, every day is one. */
export const isWorkingDay = (date: string, workingDays: readonly Weekday[] | undefined) =>
  !workingDays || workingDays.includes(weekdayOf(date));

/**
 * The time as it is sent to the backend. `slots` are those of the chosen day, and empty if the garage has none on that day. Undefined if
 * the user still has to choose something. A slot of another day doesn't count.
 */
export function scheduledAt(
  { date, hour, time_slot_id }: ChosenTime,
  slots: readonly TimeSlot[],
): Pick<AppointmentRequest, 'scheduled_date' | 'time_slot_id'> | undefined {
  if (!date) return undefined;
  if (!slots.length) return { scheduled_date: `${date}T${hour}:00:00`.slice(0, 19) };
  const slot = slots.find((timeSlot) => timeSlot.time_slot_id === time_slot_id);
  return slot && time_slot_id ? { scheduled_date: `${date}T${slot.start_time}`, time_slot_id } : undefined;
}

/** Whether the time has passed. An hour or slot that has just started can still be booked. `now` is in the garage's time zone. */
export function isOver({ date, hour, time_slot_id }: ChosenTime, slots: readonly TimeSlot[], now: string): boolean {
  const end = slots.length ? slots.find((slot) => slot.time_slot_id === time_slot_id)?.end_time : `${hour.slice(0, 2)}:59:59`;
  return !!date && !!end && `${date}T${end}` < now;
}

/** If the user chooses today and the hour has already started, returns the next one, if there is one. */
export function nextHour(date: string, hour: string, now: string): string {
  const [today, time] = now.split('T') as [string, string];
  return date === today && hour <= time.slice(0, 5) ? (HOURS.find((value) => value > time.slice(0, 2)) ?? hour) : hour;
}

const shortTime = (time: string) => time.slice(0, 5).replace(':', '.');
export const slotTimes = ({ start_time, end_time }: TimeSlot) => `${shortTime(start_time)} - ${shortTime(end_time)}`;

/** Sorted by time. */
export const byStart = (slots: readonly TimeSlot[]): TimeSlot[] =>
  slots.toSorted((slot, other) => slotTimes(slot).localeCompare(slotTimes(other)));

/** "3/5" and "appointment booked", or the capacity if nothing is booked yet. */
export const slotUse = ({ booked_slot_count, slot_count }: TimeSlot) =>
  booked_slot_count
    ? { count: `${booked_slot_count}/${slot_count}`, of: text('appointment booked') }
    : { count: `${slot_count}`, of: text('capacity') };

/** A full slot can still be booked, but the user is warned. */
export const isFull = ({ booked_slot_count = 0, slot_count }: TimeSlot) => booked_slot_count >= slot_count;

/** The slots of a day without the appointment that is being moved, so that it doesn't count as booked in its own slot. */
export const slotsWithout = (moved: ChosenTime | undefined, date: string, slots: readonly TimeSlot[]): TimeSlot[] =>
  slots.map((slot) => {
    const { booked_slot_count, time_slot_id } = slot;
    const isOwnSlot = booked_slot_count && moved?.date === date && moved.time_slot_id === time_slot_id;
    return isOwnSlot ? { ...slot, booked_slot_count: booked_slot_count - 1 } : slot;
  });
