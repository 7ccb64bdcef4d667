import { expect, it } from 'vitest';
import type { TimeSlot } from '#backend/appointments';
import { newSlot, overlaps, slotError } from './slot-rules';

const slot = (times: string) => {
  const [start = '', end = ''] = times.split('-');
  return { ...newSlot(), start, end };
};

it.each([
  ['10:00-11:00', false],
  ['09:30-10:30', true],
  ['08:00-09:30', true],
  ['08:00-12:00', false],
  ['09:00-10:00', false],
])('with an existing slot from 9 to 10, warns about a slot at %s: %s', (times, warns) => {
  const other = { start_time: '09:00:00', end_time: '10:00:00' } as TimeSlot;
  expect(overlaps(slot(times), [other])).toBe(warns);
});

it.each([
  [slot('09:00-'), 'Please enter end time to continue'],
  [slot('-09:00'), 'Please enter start time to continue'],
  [slot('10:00-09:00'), 'Start time cannot be greater than end time'],
  [slot('09:00-09:00'), undefined],
  [{ ...slot('09:00-10:00'), capacity: 150 }, 'Booking capacity should not be greater than 100'],
  [{ ...slot('09:00-10:00'), capacity: -5 }, 'Booking capacity should not be less than zero'],
  [{ ...slot('09:00-10:00'), capacity: null }, 'Booking capacity should be minimum 1 slot'],
])('checks the slot %o: %s', (form, error) => expect(slotError(form)).toBe(error));
