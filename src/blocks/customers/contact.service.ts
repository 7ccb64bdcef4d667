import { inject, Injectable } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { chatLink, openLink } from '#core/screen/device';
import { OpenerService } from '#core/backend/opener';
import { UtilService } from '#core/messages/util';
import { CustomerService } from '#backend/customer.service';
import type { CustomerData } from '#backend/customers';
import type { LogSubject } from '#backend/order-log';
import type { LoggedAction } from '#backend/value-types';

type Phone = string | undefined;

/**
 * Contacts people by phone, text message or WhatsApp, and logs it with the record that it is about. Phone numbers include the country code.
 */
@Injectable({ providedIn: 'root' })
export class ContactService {
  private readonly backend = inject(CustomerService);
  private readonly opener = inject(OpenerService);
  private readonly util = inject(UtilService);

  readonly call = userAction(async (phone: Phone, subject: LogSubject) => {
    if (!phone) return;
    const note = await this.util.showActionModel('Call');
    if (note === undefined) return;
    openLink(`tel:+${phone}`);
    this.log(subject, 'CALL', note);
  });

  readonly sms = userAction(async (phone: Phone, subject: LogSubject) => {
    if (!phone) return;
    const note = await this.util.showActionModel('SMS');
    if (note === undefined) return;
    this.log(subject, 'SMS', note);
    openLink(`sms:+${phone}`);
  });

  whatsapp(phone: Phone, subject: LogSubject, message = 'Hello'): void {
    if (!phone) return;
    this.log(subject, 'WHATSAPP', message);
    openLink(chatLink(phone, message));
  }

  /** Like `whatsapp`, with a message that has yet to be loaded. Opens nothing if the message is empty. */
  async whatsappWhenLoaded(phone: Phone, subject: LogSubject, loadMessage: () => Promise<string>): Promise<void> {
    if (!phone) return;
    const link = loadMessage().then((message) => {
      if (message) this.log(subject, 'WHATSAPP', message);
      return message && chatLink(phone, message);
    });
    await this.opener.open(link);
  }

  readonly addNote = userAction((subject: LogSubject) => this.writeNote(subject));

  /** Lets the user write a note. If it can't be stored, the dialog opens again with the same text. Returns whether a note was stored. */
  async writeNote(subject: LogSubject): Promise<boolean> {
    for (let note: string | undefined = ''; ;) {
      note = await this.util.enter('Add internal note', { placeholder: 'Add note', value: note }, 'Add');
      if (!note) return false;
      const isStored = await this.backend.logAction(subject, 'NOTE ADDED', note).then(
        () => true,
        () => false,
      );
      if (isStored) return true;
    }
  }

  /** Opens WhatsApp with a greeting that the user can change before sending it. */
  greet({ display_name, mobile_number, user_id }: CustomerData, greeting = `Hii ${display_name}`): void {
    if (!mobile_number) return;
    this.log({ type: 'CUSTOMER', type_id: user_id }, 'WHATSAPP', 'Hello');
    openLink(chatLink(mobile_number, greeting));
  }

  log(subject: LogSubject, action: LoggedAction, note: string): void {
    this.backend.logAction(subject, action, note).catch(() => undefined);
  }
}
