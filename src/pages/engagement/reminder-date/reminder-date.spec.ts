import { expect, it } from 'vitest';
import '#core/words/dates';
import { nextSchedule, type ReminderDate } from './reminder-date';

it.each<[ReminderDate, string, string | undefined]>([
  [{ months: 6 }, '2026-08-31', '2027-02-28T11:00:00'],
  [{ months: 3 }, '2027-11-30', '2028-02-29T11:00:00'],
  [{ months: 12, day: '2026-01-01' }, '2026-03-10', '2027-03-10T11:00:00'],
  [{ day: '2025-07-05T00:00:00' }, '2025-03-10', '2025-07-05T11:00:00'],
  [{ day: null }, '2025-03-10', undefined],
])('a reminder with %j that is set on %s is due at %s', (date, today, due) => expect(nextSchedule(date, today)).toBe(due));
