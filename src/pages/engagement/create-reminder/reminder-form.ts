import type { FieldLabels } from '#core/typed/describe-conflicts';
import { text } from '#core/words/text';
import { validateEmail } from '#core/words/validation';
import type { ReminderChannel, ReminderRequest, ReminderResponse } from '#backend/engagement';
import { nextSchedule, type ReminderDate } from '../reminder-date/reminder-date';

export interface ReminderForm {
  vehicle_id?: number;
  channels: ReminderChannel[];
  /** Undefined as long as the stored date is unchanged. */
  date?: ReminderDate;
  /** The stored date. */
  next_schedule?: string;
  /** The odometer reading at which the next service is due, as the user typed it. */
  odometer_reading: string;
  /** The email address that the user enters for a customer without one. */
  email?: string;
}

export const REMINDER_NAMES: FieldLabels<ReminderForm> = {
  withValue: { date: text('Reminder date'), odometer_reading: text('Next service at') },
};

export const reminderForm = (stored?: ReminderResponse): ReminderForm => ({
  vehicle_id: stored?.vehicle_id,
  channels: stored?.channels ?? ['EMAIL', 'SMS'],
  date: stored ? undefined : { months: 3 },
  next_schedule: stored?.next_schedule,
  odometer_reading: String(stored?.odometer_reading ?? ''),
});

/** The first error that prevents the reminder. An unchanged date isn't checked, because a stored reminder may already be due. */
export function reminderError({ channels, date }: ReminderForm, today: string): string | undefined {
  if (!channels.length) return text('Please choose how to remind');
  return date && !date.months && date.day && date.day.slice(0, 10) < today ? text('Please select a future date') : undefined;
}

/** For a customer without an email address. If SMS is chosen, too, the address may stay empty. */
export const emailError = ({ channels, email }: Pick<ReminderForm, 'channels' | 'email'>): string | undefined =>
  (email ? validateEmail(email) : channels.length > 1) ? undefined : text('Please enter a valid email');

type Owner = Pick<ReminderRequest, 'garage_id' | 'customer_id'>;

/** Returns undefined if the user still has to pick a day. Stored values that the form doesn't show are kept. */
export function reminderRequest(form: ReminderForm, owner: Owner, today: string, stored?: ReminderResponse): ReminderRequest | undefined {
  const next_schedule = form.date ? nextSchedule(form.date, today) : form.next_schedule;
  if (!next_schedule) return undefined;
  const { is_periodic, service_availed } = stored ?? {};
  return {
    ...owner,
    updated_at: stored?.updated_at,
    is_periodic,
    service_availed,
    next_schedule,
    type: 'REMINDER',
    vehicle_id: form.vehicle_id,
    channels: form.channels,
    // null removes a stored reading
    odometer_reading: form.odometer_reading ? Number(form.odometer_reading) : stored && null,
  };
}
