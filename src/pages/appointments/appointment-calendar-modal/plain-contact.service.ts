import { inject, Injectable } from '@angular/core';
import { chatLink, openLink } from '#core/screen/device';
import { StorageService } from '#core/session/session';
import type { Appointment } from '#backend/appointments';
import type { AppointmentContactService } from '#blocks/appointments/appointment-contact.service';
import { chatText } from './chat-text';

/** Reaches the customer in one tap: without a note, and without an entry in the log. */
@Injectable()
export class PlainContactService implements Pick<AppointmentContactService, 'call' | 'sms' | 'whatsapp'> {
  private readonly storage = inject(StorageService);

  readonly call = ({ customer }: Appointment) => this.open(customer?.mobile_number, (phone) => `tel:+${phone}`);
  readonly sms = ({ customer }: Appointment) => this.open(customer?.mobile_number, (phone) => `sms:+${phone}`);
  readonly whatsapp = (appointment: Appointment) =>
    this.open(appointment.customer?.mobile_number, (phone) => chatLink(phone, chatText(appointment, this.storage.get('GARAGE_INFO')!)));

  private open(phone: string | undefined, link: (phone: string) => string): void {
    if (phone) openLink(link(phone));
  }
}
