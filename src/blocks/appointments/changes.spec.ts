import { expect, test } from 'vitest';
import type { Appointment } from '#backend/appointments';
import { changeRequest, intakeOf } from './changes';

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
  const known = { garage_id: 1, customer_id: 2, vehicle_id: 3, appointment_status: 'CONFIRMED' };
  expect(changeRequest(appointment, { tag_ids: [] })).toEqual({ ...known, tag_ids: [] });
  expect(changeRequest(appointment, { appointment_status: 'CANCELLED' })).toEqual({ ...known, appointment_status: 'CANCELLED' });
  expect(appointment.appointment_status).toBe('CONFIRMED');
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
