import dayjs from 'dayjs';

/** When a service is due: so many months from today, or on a picked day. */
export interface ReminderDate {
  months?: number;
  day?: string | null;
}

/** The last day of a shorter month: half a year after 31 August it is the end of February. */
const afterMonths = (today: string, months: number) => dayjs.utc(today).add(months, 'month').format('YYYY-MM-DD');

/** As the backend keeps it: an hour of the garage's own clock. Undefined while no day is picked. */
export function nextSchedule({ months, day }: ReminderDate, today: string): string | undefined {
  const due = months ? afterMonths(today, months) : day?.slice(0, 10);
  return due && `${due}T11:00:00`;
}
