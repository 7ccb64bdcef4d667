import { text } from '#core/words/text';
import type { Appointment } from '#backend/appointments';

type Created = Pick<Appointment, 'created_by' | 'created_by_name' | 'reminder_id'>;

/** Who booked the appointment: a user of the garage, or the customer by a reminder or the booking portal. */
export function creatorOf({ created_by, created_by_name, reminder_id }: Created): { text: string; name?: string } | undefined {
  if (created_by === 'anonymousUser') return { text: reminder_id ? text('Created by reminder link') : text('Created by booking portal') };
  return created_by_name ? { text: text('Created by'), name: created_by_name } : undefined;
}
