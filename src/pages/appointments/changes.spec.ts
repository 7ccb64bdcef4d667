import { expect, it, test } from 'vitest';
import type { Appointment, AppointmentChange } from '#backend/appointments';
import { changeRequest, intakeOf, overruled } from './changes';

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

test('a change sends nothing that a colleague may have changed meanwhile', () => {
  const latest: Appointment = { ...appointment, appointment_status: 'SCHEDULED', tag_ids: [6, 7], updated_at: '2024-03-01T10:00:00' };
  const existing = { garage_id: 1, customer_id: 2, vehicle_id: 3, updated_at: '2024-03-01T10:00:00' };
  expect(changeRequest({ assign_to: 8 }, appointment, latest)).toEqual({ ...existing, assign_to: 8 });
  expect(changeRequest({ tag_ids: [8] }, appointment, latest)).toEqual({ ...existing, tag_ids: [7, 8] });
});

it.each<[string, Partial<Appointment>, AppointmentChange, AppointmentChange, string]>([
  ['another time than a colleague has chosen meanwhile', { scheduled_date: '2024-03-06T09:00:00' }, {}, {}, 'scheduled_date'],
  ['the same time as a colleague', { scheduled_date: '2024-03-07T09:00:00' }, {}, {}, ''],
  [
    'a time after a first one whose answer got lost',
    { scheduled_date: '2024-03-06T09:00:00' },
    {},
    { scheduled_date: '2024-03-06T09:00:00' },
    '',
  ],
  ['a time for what a colleague has confirmed and assigned', { appointment_status: 'CONFIRMED', assign_to: 9 }, {}, {}, ''],
  [
    'what a colleague has confirmed is cancelled',
    { appointment_status: 'CONFIRMED' },
    { appointment_status: 'CANCELLED' },
    {},
    'appointment_status',
  ],
  [
    'what a colleague has moved is cancelled',
    { scheduled_date: '2024-03-06T09:00:00' },
    { scheduled_date: undefined, appointment_status: 'CANCELLED' },
    {},
    'scheduled_date',
  ],
  [
    'what a colleague has moved is assigned',
    { scheduled_date: '2024-03-06T09:00:00' },
    { scheduled_date: undefined, assign_to: 9 },
    {},
    '',
  ],
])('%s', (_, stored, change, sent, names) => {
  const shown: Appointment = { ...appointment, appointment_status: 'SCHEDULED' };
  const wanted = { scheduled_date: '2024-03-07T09:00:00', ...change };
  expect(overruled(wanted, shown, { ...shown, ...stored }, sent).join()).toBe(names);
});

test('the intake gets what was booked, and no quantities without their parts', () => {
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
