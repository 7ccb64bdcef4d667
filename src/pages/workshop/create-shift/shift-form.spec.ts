import { expect, it } from 'vitest';
import type { ShiftMaster } from '#backend/bays';
import { type ShiftForm, shiftError, toggleDay, toShiftForm, toShiftMaster } from './shift-form';

const form: ShiftForm = { name: 'Late', start: '09:00', end: '17:30', days: ['FRIDAY', 'MONDAY'] };

it.each<[string | undefined, Partial<ShiftForm>]>([
  [undefined, {}],
  [undefined, { end: '09:00' }],
  ['Please enter shift name to continue', { name: ' ', end: '', days: [] }],
  ['Please enter end time to continue', { start: '', end: '' }],
  ['Please enter start time to continue', { start: '', days: [] }],
  ['Please select working days to continue', { days: [], end: '06:00' }],
  ['Start time cannot be greater than end time', { start: '22:00', end: '06:00' }],
])('shows "%s" for a shift with %o', (error, changes) => expect(shiftError({ ...form, ...changes })).toBe(error));

it('keeps the days in the order in which they were chosen', () => {
  const stored = { ...toShiftMaster(form, 1), days: form.days } as ShiftMaster;
  expect(toShiftMaster(toShiftForm(stored), 1)).toEqual({
    garage_id: 1,
    shift_name: 'Late',
    start_time: '09:00:00',
    end_time: '17:30:00',
    days: 'FRIDAY,MONDAY',
  });
  expect(toggleDay(toggleDay(form.days, 'FRIDAY'), 'FRIDAY')).toEqual(['MONDAY', 'FRIDAY']);
});
