import { expect, it, test } from 'vitest';
import type { GarageUser } from '../../app/core/records';
import type { Appointment } from '../../backend/appointments';
import type { AppointmentStatus } from '../../backend/words';
import { allowedActions } from './allowed';
import { changeRequest, intakeOf } from './changes';
import { creatorOf } from './creator';
import { visitTime } from './visit-time';

const appointment: Appointment = {
  ...{ appointment_id: 7, garage_id: 1, customer_id: 2, vehicle_id: 3, appointment_status: 'CONFIRMED' },
  ...{ scheduled_date: '2024-03-05T09:00:00', time_slot_id: 4, assign_to: 5, tag_ids: [6], comment: 'Brakes squeal' },
};

it.each<[AppointmentStatus, string, string]>([
  ['SCHEDULED', 'GARAGE_OWNER', 'confirm reschedule cancel'],
  ['CONFIRMED', 'GARAGE_OWNER', 'convert reschedule cancel'],
  ['SCHEDULED', 'EDIT_ORDER', 'confirm reschedule cancel'],
  ['SCHEDULED', 'CREATE_ORDER', 'confirm'],
  ['CONFIRMED', 'CREATE_ORDER,PAYMENT', 'convert'],
  ['CONFIRMED', 'VIEW_ORDER', ''],
  // an account from before there were roles
  ['CONFIRMED', '', 'convert reschedule cancel'],
  ['POSTPONED', 'GARAGE_OWNER', 'cancel'],
  ['CANCELLED', 'GARAGE_OWNER', ''],
  ['CONVERTED', 'GARAGE_OWNER', ''],
])('offers for %s to %s: %s', (appointment_status, roles, actions) =>
  expect(allowedActions({ appointment_status }, { roles } as GarageUser).join(' ')).toBe(actions),
);

test('a change sends nothing that a colleague may have changed meanwhile', () => {
  const known = { garage_id: 1, customer_id: 2, vehicle_id: 3, appointment_status: 'CONFIRMED' };
  expect(changeRequest(appointment, { tag_ids: [] })).toEqual({ ...known, tag_ids: [] });
  expect(changeRequest(appointment, { appointment_status: 'CANCELLED' })).toEqual({ ...known, appointment_status: 'CANCELLED' });
  expect(appointment.appointment_status).toBe('CONFIRMED');
});

test('the intake gets what was booked, and no quantities without their parts', () => {
  const other_parts_json = [{ id: 8, quantity: 2.5 }];
  expect(intakeOf({ ...appointment, other_parts: [], other_parts_json })).toMatchObject({
    ...{ appointment_id: 7, appointment_status: 'CONFIRMED', comment: 'Brakes squeal' },
    ...{ extra_services: [], other_parts: null, other_parts_json: null },
  });
  const other_parts = [{ part_id: 8 }] as Appointment['other_parts'];
  expect(intakeOf({ ...appointment, other_parts, other_parts_json })).toMatchObject({ other_parts, other_parts_json });
});

it.each([
  [{ created_by: '98450', created_by_name: 'Imran' }, 'Created by'],
  [{ created_by: 'anonymousUser', created_by_name: 'Imran' }, 'Created by Booking Portal'],
  [{ created_by: 'anonymousUser', created_by_name: 'Imran', reminder_id: 9 }, 'Created by Reminder Link'],
  [{}, undefined],
])('knows who booked: %j', (created, text) => expect(creatorOf(created)?.text).toBe(text));

test('times are told by the clock of the garage', () => {
  expect(visitTime('2024-03-05T09:00:00', 'Asia/Kolkata')).toBe('March 5th 2024, 2:30 PM');
  expect(visitTime('2024-03-31T22:00:00', 'Asia/Riyadh', 'a')).toBe('April 1st 2024, 1:00 am');
});
