import { expect, it } from 'vitest';
import '#core/words/dates';
import type { ReminderResponse } from '#backend/engagement';
import { emailError, reminderError, reminderForm, reminderRequest } from './reminder-form';

const today = '2026-03-10';
const owner = { garage_id: 1, customer_id: 7 };
const stored: ReminderResponse = {
  ...owner,
  reminder_id: 42,
  vehicle_id: 5,
  type: 'REMINDER',
  channels: ['SMS'],
  message: 'Come soon',
  next_schedule: '2026-04-01T11:00:00',
  odometer_reading: 12000,
  is_periodic: true,
  service_availed: false,
};

it('reminds by email and SMS in three months by default', () => {
  const request = reminderRequest({ ...reminderForm(), vehicle_id: 5 }, owner, today);
  const sent = { ...owner, vehicle_id: 5, type: 'REMINDER', channels: ['EMAIL', 'SMS'], next_schedule: '2026-06-10T11:00:00' };
  expect(JSON.parse(JSON.stringify(request))).toEqual(sent);
});

it('sends a stored reminder with the changes, but without its message', () => {
  const { reminder_id, message, ...rest } = stored;
  expect(reminderRequest(reminderForm(stored), owner, today, stored)).toEqual(rest);
  const moved = reminderRequest({ ...reminderForm(stored), date: { months: 6 }, odometer_reading: '' }, owner, today, stored);
  expect(moved).toEqual({ ...rest, next_schedule: '2026-09-10T11:00:00', odometer_reading: null });
});

it('creates no request until a day is picked', () =>
  expect(reminderRequest({ ...reminderForm(stored), date: {} }, owner, today, stored)).toBeUndefined());

it.each([
  [{ channels: [] }, 'Please choose how to remind'],
  [{ date: { day: '2026-03-09' } }, 'Please select a future date'],
  [{ date: { day: today } }, undefined],
  [{ date: undefined, next_schedule: '2026-01-01T11:00:00' }, undefined],
])('checks a reminder with %j: %s', (typed, error) => expect(reminderError({ ...reminderForm(stored), ...typed }, today)).toBe(error));

it.each([
  [{ channels: ['EMAIL'] as const }, true],
  [{ channels: ['EMAIL', 'SMS'] as const }, false],
  [{ channels: ['EMAIL', 'SMS'] as const, email: 'nonsense' }, true],
  [{ channels: ['EMAIL'] as const, email: 'asha@mail.example' }, false],
])('if the customer has no email address, finds an error with %j: %s', ({ channels, ...rest }, isFaulty) =>
  expect(!!emailError({ channels: [...channels], ...rest })).toBe(isFaulty),
);
