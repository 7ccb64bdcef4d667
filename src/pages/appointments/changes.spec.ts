import { expect, it, test } from 'vitest';
import type { Appointment, AppointmentChange } from '#backend/appointments';
import { changeRequest, intakeOf, conflictingMembers } from './changes';

const appointment: Appointment = {
  appointment_id: 7,
  garage_id: 1,
  customer_id: 2,
  vehicle_id: 3,
  appointment_status: 'CONFIRMED',
  scheduled_date: '2024-03-05T09:00:00',
  time_slot_id: 4,
  assign_to: 5,
  tag_ids: [6],
  comment: 'Brakes squeal',
};

test('a request contains only what the user has changed, so that it doesn’t undo the changes of colleagues', () => {
  const latest: Appointment = { ...appointment, appointment_status: 'SCHEDULED', tag_ids: [6, 7], updated_at: '2024-03-01T10:00:00' };
  const alwaysSent = { garage_id: 1, customer_id: 2, vehicle_id: 3, updated_at: '2024-03-01T10:00:00' };
  expect(changeRequest({ assign_to: 8 }, appointment, latest)).toEqual({ ...alwaysSent, assign_to: 8 });
  expect(changeRequest({ tag_ids: [8] }, appointment, latest)).toEqual({ ...alwaysSent, tag_ids: [7, 8] });
});

it.each<[string, Partial<Appointment>, AppointmentChange, AppointmentChange, string]>([
  [
    'a new time conflicts with another time that a colleague has chosen',
    { scheduled_date: '2024-03-06T09:00:00' },
    {},
    {},
    'scheduled_date',
  ],
  ['a new time is no conflict if a colleague has chosen the same', { scheduled_date: '2024-03-07T09:00:00' }, {}, {}, ''],
  [
    'a new time is no conflict with the user’s own previous one, whose response was lost',
    { scheduled_date: '2024-03-06T09:00:00' },
    {},
    { scheduled_date: '2024-03-06T09:00:00' },
    '',
  ],
  [
    'a new time is no conflict if a colleague has confirmed and assigned the appointment',
    { appointment_status: 'CONFIRMED', assign_to: 9 },
    {},
    {},
    '',
  ],
  [
    'a cancellation conflicts with the confirmation of a colleague',
    { appointment_status: 'CONFIRMED' },
    { appointment_status: 'CANCELLED' },
    {},
    'appointment_status',
  ],
  [
    'a cancellation conflicts with a new time that a colleague has chosen',
    { scheduled_date: '2024-03-06T09:00:00' },
    { scheduled_date: undefined, appointment_status: 'CANCELLED' },
    {},
    'scheduled_date',
  ],
  [
    'an assignment is no conflict with a new time that a colleague has chosen',
    { scheduled_date: '2024-03-06T09:00:00' },
    { scheduled_date: undefined, assign_to: 9 },
    {},
    '',
  ],
])('%s', (_, stored, change, sent, names) => {
  const shown: Appointment = { ...appointment, appointment_status: 'SCHEDULED' };
  const requested = { scheduled_date: '2024-03-07T09:00:00', ...change };
  expect(conflictingMembers(requested, shown, { ...shown, ...stored }, sent).join()).toBe(names);
});

test('the intake receives what was booked, and no quantities if there are no parts', () => {
  const other_parts_json = [{ id: 8, quantity: 2.5 }];
  expect(intakeOf({ ...appointment, other_parts: [], other_parts_json })).toMatchObject({
    appointment_id: 7,
    appointment_status: 'CONFIRMED',
    comment: 'Brakes squeal',
    extra_services: [],
    other_parts: null,
    other_parts_json: null,
  });
  const other_parts = [{ part_id: 8 }] as Appointment['other_parts'];
  expect(intakeOf({ ...appointment, other_parts, other_parts_json })).toMatchObject({ other_parts, other_parts_json });
});
