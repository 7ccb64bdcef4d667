import { expect, it } from 'vitest';
import type { Garage } from '#core/session/records';
import type { Appointment } from '#backend/appointments';
import { chatText } from './chat-text';

const garage = { garage_name: 'Anita & Co', mobile_number: '9845022334', time_zone: 'Asia/Kolkata' } as Garage;
const appointment = { scheduled_date: '2024-03-05T09:00:00', customer: { user_id: 1, display_name: 'aLpHa bEta' } } as Appointment;

it.each([
  [
    'SCHEDULED',
    'REQUESTED: Dear Alpha Beta, you have an appointment at Anita & Co on March 5th 2024, 2:30 pm. For any changes please contact 9845022334.',
  ],
  [
    'CONFIRMED',
    'CONFIRMED: Dear Alpha Beta, your appointment is confirmed on March 5th 2024, 2:30 pm at Anita & Co. For any changes please contact 9845022334.',
  ],
  ['CANCELLED', 'CANCELLED: Dear Alpha Beta, your appointment has been cancelled at Anita & Co.'],
] as const)('tells the customer of a %s appointment', (appointment_status, text) =>
  expect(chatText({ ...appointment, appointment_status }, garage)).toBe(text),
);
