import { inject, Injectable } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { CustomerService } from '#backend/customer.service';
import type { ReminderResponse } from '#backend/engagement';
import type { ReminderStatus } from '#backend/value-types';
import { ContactService } from '#blocks/customers/contact.service';
import { bookingLink, invitation, reminderText } from './reminder-texts';

@Injectable({ providedIn: 'root' })
export class ReminderContactService {
  private readonly backend = inject(CustomerService);
  private readonly contact = inject(ContactService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);

  readonly call = ({ customer, reminder_id }: ReminderResponse) =>
    this.contact.call(customer?.mobile_number, { type: 'REMINDER', type_id: reminder_id });

  /** Garages with a website invite the customer to book an appointment. The others send the backend's text. */
  readonly whatsapp = userAction((reminder: ReminderResponse, status: ReminderStatus) => {
    const { garage_id, vehicle_id, customer_id, reminder_id, customer } = reminder;
    const garage = this.storage.garage;
    const page = settings.IS_DEV ? settings.REMINDER_LINK_DEV : settings.REMINDER_LINK_PROD;
    const loadText = async () => {
      const template = await this.backend.getWhatsappMessage(garage_id, 'SERVICE_REMINDER', { vehicle_id, customer_id });
      return garage.website && page ? invitation(reminder, status, garage, bookingLink(page, reminder)) : template;
    };
    return this.contact.whatsappWhenLoaded(customer?.mobile_number, { type: 'REMINDER', type_id: reminder_id }, loadText);
  });

  readonly resend = userAction(async (reminder: ReminderResponse) => {
    const question = 'Do you want to resend the reminder to this customer?';
    if (!(await this.util.confirm('Are you sure?', question, 'Yes', 'No'))) return;
    const { customer_id, garage_id, customer } = reminder;
    const channels = reminder.channels.filter((channel) => channel !== 'EMAIL' || customer?.email);
    if (!channels.length) return this.util.presentToast('This customer has no email address');
    const response = await this.backend.sendNotification({
      channels,
      customer_id,
      garage_id,
      type: 'REMINDER',
      email: customer?.email,
      phone_number: customer?.mobile_number,
      message: reminderText(reminder, this.storage.garage),
    });
    if (response?.unsent)
      return this.util.presentToast("Text messages can't be sent. Please remind the customer by email, phone or WhatsApp.");
    await this.util.presentToast(t('Reminder sent successfully to {{name}}', { name: customer?.display_name ?? '' }), 'done');
  });
}
