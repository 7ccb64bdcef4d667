import type { PageParams } from '#core/pages/page-table';
import { mergeChoices } from '#core/typed/merge-choices';
import type { Appointment, AppointmentChange } from '#backend/appointments';

const SHARED_MEMBERS = ['appointment_status', 'scheduled_date', 'assign_to'] as const;

/**
 * The members that a colleague has changed since the appointment was shown, and that this change would set differently. Confirming or
 * cancelling a visit also refers to the time that was shown. Times are in UTC.
 *
 * `sent` is a change of this user that got no response. It may be stored, so it is no conflict.
 */
export const conflictingMembers = (change: AppointmentChange, shown: Appointment, latest: Appointment, sent: AppointmentChange = {}) =>
  SHARED_MEMBERS.filter((name) => change[name] !== undefined || (name === 'scheduled_date' && change.appointment_status)).filter(
    (name) => ![shown, change, sent].some((item) => item[name] === latest[name]),
  );

/** Sends only changed members, because a colleague may have confirmed, assigned or tagged the appointment since it was shown. */
export const changeRequest = (change: AppointmentChange, shown: Appointment, latest: Appointment): AppointmentChange => ({
  customer_id: latest.customer_id,
  garage_id: latest.garage_id,
  vehicle_id: latest.vehicle_id,
  updated_at: latest.updated_at,
  ...change,
  ...(change.tag_ids && { tag_ids: mergeChoices(change.tag_ids, latest.tag_ids ?? [], shown.tag_ids ?? []) }),
});

/** The parameters for the intake of a new order, when the vehicle has arrived. */
export function intakeOf(appointment: Appointment): PageParams['CreateCustomer'] {
  const { customer, user_vehicle, appointment_id, appointment_status, comment, service_packages } = appointment;
  const { other_services = [], other_parts, other_parts_json } = appointment;
  const hasParts = !!other_parts?.length;
  return {
    customer_data: customer,
    vehicle_data: user_vehicle,
    appointment_id,
    appointment_status,
    comment,
    packages: service_packages,
    extra_services: other_services,
    other_parts: hasParts ? other_parts : null,
    other_parts_json: hasParts ? other_parts_json : null,
  };
}
