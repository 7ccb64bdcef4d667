import type { Garage } from '#core/session/records';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { ReminderResponse } from '#backend/engagement';
import type { ReminderStatus } from '#backend/value-types';

/** The status of the reminder, as it is worded in an invitation. */
const STATUS_TEXTS: Record<ReminderStatus, string> = { DUE: text('due'), OVER_DUE: text('overdue'), DONE: text('done') };

type Sender = Pick<Garage, 'garage_name' | 'mobile_number' | 'website'>;

const namesIn = ({ customer, user_vehicle }: ReminderResponse, { garage_name, mobile_number = '' }: Sender) => ({
  name: customer?.display_name ?? '',
  vehicle: user_vehicle?.display_name ?? '',
  garage: garage_name,
  phone: mobile_number,
});

/** The message that the garage sends to remind a customer again. */
export function reminderText(reminder: ReminderResponse, garage: Sender): string {
  const names = namesIn(reminder, garage);
  const due = t('Dear {{name}}, as per our records your vehicle {{vehicle}} is due for service.', names);
  const ignore = names.phone
    ? t('Please contact {{phone}}. If already serviced please ignore {{garage}} {{phone}}', names)
    : t('If already serviced please ignore {{garage}}', names);
  // without a vehicle, there are two spaces
  return `${due} ${ignore}`.replace('  ', ' ');
}

/** The address where the customer books an appointment. The page isn't part of this app. */
export const bookingLink = (page: string, { reminder_id, customer_id }: ReminderResponse) =>
  `${page}?param=${btoa(String(reminder_id))}&customer_id=${customer_id}`;

/** The message that the user sends to the customer, with a link to book an appointment and the garage's website. */
export function invitation(reminder: ReminderResponse, status: ReminderStatus, garage: Sender, link: string): string {
  const names = { ...namesIn(reminder, garage), standing: t(STATUS_TEXTS[status]), link };
  const greeting = t('Hi {{name}}, Thank you for choosing {{garage}}!', names);
  const due = t('We would like to remind you that our records show your {{vehicle}} is {{standing}} for service.', {
    ...names,
    vehicle: names.vehicle || t('vehicle'),
  });
  const booking = names.phone
    ? t('To book an appointment, click here: {{link}} or contact us on {{phone}}.', names)
    : t('To book an appointment, click here: {{link}}', names);
  const ignore = t('If you already have serviced your vehicle, please ignore this reminder.');
  return [`${greeting} ${due} ${booking}`, '', ignore, garage.garage_name, garage.website].join('\n');
}
