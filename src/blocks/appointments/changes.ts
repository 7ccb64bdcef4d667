import type { PageParams } from '#core/pages/page-table';
import type { Appointment, AppointmentRequest } from '#backend/appointments';

export type AppointmentChange = Partial<AppointmentRequest & Pick<Appointment, 'appointment_status'>>;

/** What isn't changed stays out, but for the status: a colleague may have assigned or tagged the appointment meanwhile. */
export const changeRequest = (
  { customer_id, garage_id, vehicle_id, appointment_status }: Appointment,
  change: AppointmentChange,
): AppointmentChange & Pick<Appointment, 'appointment_status'> => ({
  customer_id,
  garage_id,
  vehicle_id,
  appointment_status,
  ...change,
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
