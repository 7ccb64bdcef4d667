/*
 * Runs the rules about who may do what, who booked and when the visit is with fixed inputs. The
 * allowed actions are joined with spaces before they are compared, so their order is tested along
 * with their presence.
 */
import { expect, it, test } from 'vitest';
import type { GarageUser } from '#core/session/records';
import type { AppointmentStatus } from '#backend/value-types';
import { allowedActions } from './allowed';
import { creatorOf } from './creator';
import { visitTime } from './visit-time';

it.each<[AppointmentStatus, string, string]>([
  ['SCHEDULED', 'GARAGE_OWNER', 'confirm reschedule cancel'],
  ['CONFIRMED', 'GARAGE_OWNER', 'convert reschedule cancel'],
  ['SCHEDULED', 'EDIT_ORDER', 'confirm reschedule cancel'],
  ['SCHEDULED', 'CREATE_ORDER', 'confirm'],
  ['CONFIRMED', 'CREATE_ORDER,PAYMENT', 'convert'],
  ['CONFIRMED', 'VIEW_ORDER', ''],
  // an account that was created before there were roles
  ['CONFIRMED', '', 'convert reschedule cancel'],
  ['POSTPONED', 'GARAGE_OWNER', 'cancel'],
  ['CANCELLED', 'GARAGE_OWNER', ''],
  ['CONVERTED', 'GARAGE_OWNER', ''],
])('an appointment in status %s offers to users with the roles "%s": %s', (appointment_status, roles, actions) =>
  expect(allowedActions({ appointment_status }, { roles } as GarageUser).join(' ')).toBe(actions),
);

// The name in the anonymous rows doesn't reach the result, because `created_by` is compared first.
// `reminder_id` then only chooses between the two texts.
it.each([
  [{ created_by: '98450', created_by_name: 'Imran' }, 'Created by'],
  [{ created_by: 'anonymousUser', created_by_name: 'Imran' }, 'Created by booking portal'],
  [{ created_by: 'anonymousUser', created_by_name: 'Imran', reminder_id: 9 }, 'Created by reminder link'],
  [{}, undefined],
])('shows who booked the appointment: %j', (created, text) => expect(creatorOf(created)?.text).toBe(text));

test('times are shown in the time zone of the garage', () => {
  // India is 5:30 hours ahead of UTC, so 09:00 becomes 14:30.
  expect(visitTime('2024-03-05T09:00:00', 'Asia/Kolkata')).toBe('March 5th 2024, 2:30 PM');
  // Three hours are added here, which moves 22:00 into the next day and month.
  expect(visitTime('2024-03-31T22:00:00', 'Asia/Riyadh', 'a')).toBe('April 1st 2024, 1:00 am');
});
