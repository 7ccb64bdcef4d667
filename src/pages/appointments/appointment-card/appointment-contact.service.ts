import { inject, Injectable } from '@angular/core';
import { userAction } from '#core/backend/busy';
import type { Appointment } from '#backend/appointments';
import { CustomerService } from '#backend/customer.service';
import type { MessageTemplate } from '#backend/engagement';
import type { LogSubject } from '#backend/order-log';
import type { AppointmentStatus } from '#backend/value-types';
import { ContactService } from '#blocks/customers/contact.service';

const TEMPLATES: Partial<Record<AppointmentStatus, MessageTemplate>> = { SCHEDULED: 'REQUESTED', CANCELLED: 'CANCELLED' };

type Reach = (appointment: Appointment) => unknown;
const phoneOf = ({ customer }: Appointment) => customer?.mobile_number;
export const subjectOf = ({ appointment_id }: Appointment) => ({ type: 'APPOINTMENT', type_id: appointment_id }) satisfies LogSubject;

@Injectable({ providedIn: 'root' })
export class AppointmentContactService {
  private readonly backend = inject(CustomerService);
  private readonly contact = inject(ContactService);

  readonly call: Reach = (appointment: Appointment) => this.contact.call(phoneOf(appointment), subjectOf(appointment));
  readonly sms: Reach = (appointment: Appointment) => this.contact.sms(phoneOf(appointment), subjectOf(appointment));

  /**
   * Opens the chat with a message about the appointment's status, which the user then sends. The status is loaded first, because a
   * colleague may have changed it.
   */
  readonly whatsapp: Reach = userAction((appointment: Appointment) => {
    const { garage_id, customer_id, appointment_id } = appointment;
    const loadText = async () => {
      const { appointment_status } = (await this.backend.getAppointment(garage_id, appointment_id)) ?? appointment;
      return this.backend.getWhatsappMessage(garage_id, TEMPLATES[appointment_status] ?? 'CONFIRMED', { customer_id, appointment_id });
    };
    return this.contact.whatsappWhenLoaded(phoneOf(appointment), subjectOf(appointment), loadText);
  });
}
