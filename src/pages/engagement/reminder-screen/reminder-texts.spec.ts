import { expect, it } from 'vitest';
import type { ReminderResponse } from '#backend/engagement';
import { bookingLink, invitation, reminderText } from './reminder-texts';

const garage = { garage_name: 'Rao & Sons', mobile_number: '9845011223', website: 'https://rao.example' };
const reminder = {
  reminder_id: 42,
  customer_id: 7,
  customer: { display_name: 'Meera #1' },
  user_vehicle: { display_name: 'Hyundai i20' },
} as ReminderResponse;
const withoutVehicle = { ...reminder, user_vehicle: undefined };

it('contains the vehicle and the phone number, if there are any', () => {
  expect(reminderText(reminder, garage)).toMatch(
    /your vehicle Hyundai i20 is due for service\. Please contact 9845011223\. If .* Sons 9845011223$/,
  );
  const plain = reminderText(withoutVehicle, { garage_name: 'Rao & Sons' });
  expect(plain).toMatch(/your vehicle is due for service\. If already serviced please ignore Rao & Sons$/);
});

it('invites the customer to book', () => {
  const link = bookingLink('https://book.example/', reminder);
  expect(link).toBe('https://book.example/?param=NDI=&customer_id=7');
  expect(invitation(reminder, 'OVER_DUE', garage, link)).toContain(
    `Hyundai i20 is overdue for service. To book an appointment, click here: ${link} or`,
  );
  expect(invitation(withoutVehicle, 'DONE', garage, link)).toContain('your vehicle is done for service.');
});
