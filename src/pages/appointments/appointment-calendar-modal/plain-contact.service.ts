import { inject, Injectable } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { OpenerService } from '#core/backend/opener';
import { chatLink, openLink } from '#core/screen/device';
import { StorageService } from '#core/session/session';
import { type Appointment, AppointmentService } from '#backend/appointments';
import type { AppointmentContactService } from '../appointment-card/appointment-contact.service';
import { chatText } from './chat-text';

/** Contacts the customer with one tap, without asking for a note and without a log entry. */
@Injectable()
export class PlainContactService implements Pick<AppointmentContactService, 'call' | 'sms' | 'whatsapp'> {
  private readonly backend = inject(AppointmentService);
  private readonly opener = inject(OpenerService);
  private readonly storage = inject(StorageService);

  readonly call = ({ customer }: Appointment) => this.open(customer?.mobile_number, (phone) => `tel:+${phone}`);
  readonly sms = ({ customer }: Appointment) => this.open(customer?.mobile_number, (phone) => `sms:+${phone}`);
  /** Loads the appointment first, because a colleague may have confirmed or moved it. */
  readonly whatsapp = userAction(async (appointment: Appointment) => {
    const { garage_id, appointment_id, customer } = appointment;
    const phone = customer?.mobile_number;
    if (!phone) return;
    const latest = this.backend.getAppointment(garage_id, appointment_id);
    await this.opener.open(latest.then((item) => chatLink(phone, chatText(item ?? appointment, this.storage.garage))));
  });

  private open(phone: string | undefined, link: (phone: string) => string): void {
    if (phone) openLink(link(phone));
  }
}
