import dayjs from 'dayjs';
import type { Amount } from '#rules/money/rounding';

/** What the next service follows from, as typed. */
export interface Usage {
  /** What the vehicle may still run until then. */
  distance: Amount;
  months: Amount;
  /** What it runs in a day. */
  daily: Amount;
}

const DAYS_PER_MONTH = 30;
const isFilled = (value: Amount) => value !== '' && value !== null && value !== undefined && Number.isFinite(Number(value));

/** The day on which the first of both limits is reached, tomorrow at the earliest; and the reading at which the distance is run. */
export function nextService({ distance, months, daily }: Usage, today: string, odometer = 0): { day: string; reading?: number } {
  const byDistance = isFilled(distance) && isFilled(daily) ? Math.trunc(Number(distance) / (Number(daily) || 1)) : 0;
  const byMonths = isFilled(months) ? Number(months) * DAYS_PER_MONTH : 0;
  const limits = [byDistance, byMonths].filter((days) => days > 0);
  const days = limits.length ? Math.max(1, Math.round(Math.min(...limits))) : 1;
  return {
    day: dayjs.utc(today).add(days, 'day').format('YYYY-MM-DD'),
    reading: byDistance > 0 ? odometer + Number(distance) : undefined,
  };
}
