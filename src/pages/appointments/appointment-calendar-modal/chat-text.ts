import type { Garage } from '#core/session/records';
import type { Appointment } from '#backend/appointments';
import { visitTimeInMessages } from '#rules/appointments/visit-time';
import { capitalizeName } from '#rules/customers/customer-form';

/** The message to the customer, according to the appointment's current status. */
export function chatText({ appointment_status, scheduled_date, customer }: Appointment, garage: Garage): string {
  const { garage_name, mobile_number, time_zone } = garage;
  const name = capitalizeName((customer?.display_name ?? '').toLowerCase());
  const time = visitTimeInMessages(scheduled_date, time_zone);
  const changes = `For any changes please contact ${mobile_number}.`;
  if (appointment_status === 'SCHEDULED')
    return `REQUESTED: Dear ${name}, you have an appointment at ${garage_name} on ${time}. ${changes}`;
  if (appointment_status === 'CANCELLED') return `CANCELLED: Dear ${name}, your appointment has been cancelled at ${garage_name}.`;
  return `CONFIRMED: Dear ${name}, your appointment is confirmed on ${time} at ${garage_name}. ${changes}`;
}
