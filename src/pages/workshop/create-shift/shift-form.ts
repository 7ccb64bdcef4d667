import { text } from '#core/words/text';
import type { ShiftMaster, ShiftMasterRequest } from '#backend/bays';
import type { Weekday } from '#backend/value-types';

export interface ShiftForm {
  name: string;
  /** For example "09:30", or empty. */
  start: string;
  end: string;
  /** In the order in which they were chosen. */
  days: readonly Weekday[];
}

export const toShiftForm = ({ shift_name = '', start_time = '', end_time = '', days = [] }: Partial<ShiftMaster> = {}): ShiftForm => ({
  name: shift_name,
  start: start_time.slice(0, 5),
  end: end_time.slice(0, 5),
  days,
});

export const toggleDay = (days: readonly Weekday[], day: Weekday) =>
  days.includes(day) ? days.filter((weekday) => weekday !== day) : [...days, day];

/** The message to show if the shift can't be stored. */
export function shiftError({ name, start, end, days }: ShiftForm): string | undefined {
  if (!name.trim()) return text('Please enter shift name to continue');
  if (!end) return text('Please enter end time to continue');
  if (!start) return text('Please enter start time to continue');
  if (!days.length) return text('Please select working days to continue');
  return end < start ? text('Start time cannot be greater than end time') : undefined;
}

export const toShiftMaster = ({ name, start, end, days }: ShiftForm, garage_id: number): ShiftMasterRequest => ({
  shift_name: name.trim(),
  garage_id,
  start_time: `${start}:00`,
  end_time: `${end}:00`,
  days: days.join(','),
});
