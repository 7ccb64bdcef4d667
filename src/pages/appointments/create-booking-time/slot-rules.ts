import { text } from '#core/words/text';
import type { TimeSlot } from '#backend/appointments';

export interface SlotForm {
  /** For example "09:30", or empty. */
  start: string;
  end: string;
  /** How many appointments can be booked in the slot. */
  capacity: number | null;
  isActive: boolean;
}

export const newSlot = (): SlotForm => ({ start: '', end: '', capacity: 1, isActive: true });
export const toSlotForm = ({ start_time, end_time, slot_count, is_active }: TimeSlot): SlotForm => ({
  start: start_time.slice(0, 5),
  end: end_time.slice(0, 5),
  capacity: slot_count,
  isActive: is_active,
});

/** The message to show if the slot can't be stored. */
export function slotError({ start, end, capacity }: SlotForm): string | undefined {
  if (!end) return text('Please enter end time to continue');
  if (!start) return text('Please enter start time to continue');
  if (end < start) return text('Start time cannot be greater than end time');
  return capacityError(capacity);
}

export function capacityError(capacity: number | null): string | undefined {
  if (capacity !== null && capacity > 100) return text('Booking capacity should not be greater than 100');
  if (capacity !== null && capacity < 0) return text('Booking capacity should not be less than zero');
  return capacity ? undefined : text('Booking capacity should be minimum 1 slot');
}

/** Whether the slot begins or ends within another one. Adjacent slots are fine, and so are slots that enclose others. */
export function overlaps({ start, end }: SlotForm, others: readonly TimeSlot[]): boolean {
  const isWithin = (time: string, { start_time, end_time }: TimeSlot) => time > start_time.slice(0, 5) && time < end_time.slice(0, 5);
  return others.some((other) => isWithin(start, other) || isWithin(end, other));
}
