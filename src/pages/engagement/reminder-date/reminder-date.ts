import dayjs from 'dayjs';

/** When a service is due: a number of months from today, or on a picked day. */
export interface ReminderDate {
  months?: number;
  day?: string | null;
}

/** In a shorter month, the last day is used: six months after 31 August is the end of February. */
const afterMonths = (today: string, months: number) => dayjs.utc(today).add(months, 'month').format('YYYY-MM-DD');

/** The time of the reminder, 11:00 in the garage's local time. Undefined until a day is picked. */
export function nextSchedule({ months, day }: ReminderDate, today: string): string | undefined {
  const due = months ? afterMonths(today, months) : day?.slice(0, 10);
  return due && `${due}T11:00:00`;
}
