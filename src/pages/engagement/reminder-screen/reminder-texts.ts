import type { Garage } from '#core/session/records';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { ReminderResponse } from '#backend/engagement';
import type { ReminderStatus } from '#backend/words';

/** How an invitation says where the reminder stands. */
const STANDING: Record<ReminderStatus, string> = { DUE: text('due'), OVER_DUE: text('sent'), DONE: text('done') };

type Sender = Pick<Garage, 'garage_name' | 'mobile_number' | 'website'>;

const namesIn = ({ customer, user_vehicle }: ReminderResponse, { garage_name, mobile_number = '' }: Sender) => ({
  name: customer?.display_name ?? '',
  vehicle: user_vehicle?.display_name ?? '',
  garage: garage_name,
  phone: mobile_number,
});

/** What the garage sends when it reminds a customer once more. */
export function reminderText(reminder: ReminderResponse, garage: Sender): string {
  const names = namesIn(reminder, garage);
  const due = t('Dear {{name}}, as per our records your vehicle {{vehicle}} is due for service.', names);
  const ignore = names.phone
    ? t('Please contact {{phone}}. If already serviced please ignore {{garage}} {{phone}}', names)
    : t('If already serviced please ignore {{garage}}', names);
  // a reminder may be about no vehicle
  return `${due} ${ignore}`.replace('  ', ' ');
}

/** Where the customer books an appointment; the page stands outside the app. */
export const bookingLink = (page: string, { reminder_id, customer_id }: ReminderResponse) =>
  `${page}?param=${btoa(String(reminder_id))}&customer_id=${customer_id}`;

/** What the user writes to the customer: with a way to book, and the garage's website. */
export function invitation(reminder: ReminderResponse, status: ReminderStatus, garage: Sender, link: string): string {
  const names = { ...namesIn(reminder, garage), standing: t(STANDING[status]), link };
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
