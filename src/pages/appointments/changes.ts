import type { PageParams } from '#core/pages/page-table';
import { mergedChoice } from '#core/typed/joined-choice';
import type { Appointment, AppointmentChange } from '#backend/appointments';

const DECIDED = ['appointment_status', 'scheduled_date', 'assign_to'] as const;

/**
 * What a colleague has decided since the appointment was shown, and this change would decide otherwise. Whoever confirms or cancels a visit
 * means the time that was shown. Times are in UTC. `sent` got no answer: it may be stored, and is no colleague's.
 */
export const overruled = (change: AppointmentChange, shown: Appointment, latest: Appointment, sent: AppointmentChange = {}) =>
  DECIDED.filter((name) => change[name] !== undefined || (name === 'scheduled_date' && change.appointment_status)).filter(
    (name) => ![shown, change, sent].some((item) => item[name] === latest[name]),
  );

/** What isn't changed stays out: a colleague may have confirmed, assigned or tagged the appointment since it was shown. */
export const changeRequest = (change: AppointmentChange, shown: Appointment, latest: Appointment): AppointmentChange => ({
  customer_id: latest.customer_id,
  garage_id: latest.garage_id,
  vehicle_id: latest.vehicle_id,
  updated_at: latest.updated_at,
  ...change,
  ...(change.tag_ids && { tag_ids: mergedChoice(change.tag_ids, latest.tag_ids ?? [], shown.tag_ids ?? []) }),
});

/** How the order intake is opened for the vehicle that has come. */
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
