import type { FormNames } from '#core/typed/both-changed';
import { text } from '#core/words/text';
import { validateEmail } from '#core/words/validation';
import type { ReminderChannel, ReminderRequest, ReminderResponse } from '#backend/engagement';
import { nextSchedule, type ReminderDate } from '../reminder-date/reminder-date';

export interface ReminderForm {
  vehicle_id?: number;
  channels: ReminderChannel[];
  /** Undefined while the stored date stays. */
  date?: ReminderDate;
  /** The stored date. */
  next_schedule?: string;
  /** The reading at which the next service is due, as typed. */
  odometer_reading: string;
  /** Of a customer who has none yet, for reminders by mail. */
  email?: string;
}

export const REMINDER_NAMES: FormNames<ReminderForm> = {
  written: { date: text('Reminder date'), odometer_reading: text('Next service at') },
};

export const reminderForm = (stored?: ReminderResponse): ReminderForm => ({
  vehicle_id: stored?.vehicle_id,
  channels: stored?.channels ?? ['EMAIL', 'SMS'],
  date: stored ? undefined : { months: 3 },
  next_schedule: stored?.next_schedule,
  odometer_reading: String(stored?.odometer_reading ?? ''),
});

/** What keeps a reminder from being sent on its day. One that is due already stays as it was set. */
export function reminderError({ channels, date }: ReminderForm, today: string): string | undefined {
  if (!channels.length) return text('Please choose how to remind');
  return date && !date.months && date.day && date.day.slice(0, 10) < today ? text('Please select a day to come') : undefined;
}

/** A customer without an address is reminded by message alone, where that was chosen, too. */
export const emailError = ({ channels, email }: Pick<ReminderForm, 'channels' | 'email'>): string | undefined =>
  (email ? validateEmail(email) : channels.length > 1) ? undefined : text('Please enter a valid email');

type Owner = Pick<ReminderRequest, 'garage_id' | 'customer_id'>;

/** Undefined while a day is to be picked. A stored reminder keeps what the form doesn't show. */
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
    // a stored reading that was emptied is taken out
    odometer_reading: form.odometer_reading ? Number(form.odometer_reading) : stored && null,
  };
}
