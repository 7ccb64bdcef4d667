import { text } from '#core/words/text';
import type { AppointmentRequest, TimeSlot } from '#backend/appointments';
import type { Weekday } from '#backend/words';
import { weekdayOf } from './working-days';

/** When a vehicle is to come, as it is being chosen: an hour, or a slot where the day has any. All of it is the garage's time. */
export interface ChosenTime {
  /** "2024-03-04", or empty. */
  date: string;
  /** "10", or "10:30" where a visit comes from a slot that begins then. */
  hour: string;
  time_slot_id?: number;
}

export const HOURS = Array.from({ length: 23 }, (_, index) => String(index + 1).padStart(2, '0'));
/** A visit that is moved may keep a time between the hours. */
export const hoursWith = (kept: string | undefined) => (!kept || HOURS.includes(kept) ? HOURS : [...HOURS, kept].sort());
export const newTime = (): ChosenTime => ({ date: '', hour: '12' });

/** A garage that has never chosen working days takes bookings on all of them. */
export const isWorkingDay = (date: string, workingDays: readonly Weekday[] | undefined) =>
  !workingDays || workingDays.includes(weekdayOf(date));

/**
 * The moment that a request carries; `slots` are those of the chosen day, none where the garage books by the hour. Undefined while something is
 * to be chosen: a slot of another day counts for nothing.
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

/** An hour or a slot that has only begun can still be booked. `now` is the garage's time. */
export function isOver({ date, hour, time_slot_id }: ChosenTime, slots: readonly TimeSlot[], now: string): boolean {
  const end = slots.length ? slots.find((slot) => slot.time_slot_id === time_slot_id)?.end_time : `${hour.slice(0, 2)}:59:59`;
  return !!date && !!end && `${date}T${end}` < now;
}

/** Whoever chooses today can't mean an hour that has begun: the next one then, while there is any. */
export function hourToCome(date: string, hour: string, now: string): string {
  const [today, time] = now.split('T') as [string, string];
  return date === today && hour <= time.slice(0, 5) ? (HOURS.find((value) => value > time.slice(0, 2)) ?? hour) : hour;
}

const shortTime = (time: string) => time.slice(0, 5).replace(':', '.');
export const slotTimes = ({ start_time, end_time }: TimeSlot) => `${shortTime(start_time)} - ${shortTime(end_time)}`;

/** As a day goes on, whatever order they were made in. */
export const byStart = (slots: readonly TimeSlot[]): TimeSlot[] =>
  slots.toSorted((slot, other) => slotTimes(slot).localeCompare(slotTimes(other)));

/** "3/5" and "appointment booked", or what the slot is made for while nothing is. */
export const slotUse = ({ booked_slot_count, slot_count }: TimeSlot) =>
  booked_slot_count
    ? { count: `${booked_slot_count}/${slot_count}`, of: text('appointment booked') }
    : { count: `${slot_count}`, of: text('capacity') };

/** It can be booked nevertheless, but the user is warned. */
export const isFull = ({ booked_slot_count = 0, slot_count }: TimeSlot) => booked_slot_count >= slot_count;

/** The slots of a day as they are without a visit that is being moved: it takes no room from itself. */
export const slotsWithout = (moved: ChosenTime | undefined, date: string, slots: readonly TimeSlot[]): TimeSlot[] =>
  slots.map((slot) => {
    const { booked_slot_count, time_slot_id } = slot;
    const isIts = booked_slot_count && moved?.date === date && moved.time_slot_id === time_slot_id;
    return isIts ? { ...slot, booked_slot_count: booked_slot_count - 1 } : slot;
  });
