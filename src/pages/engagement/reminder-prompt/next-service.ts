import dayjs from 'dayjs';
import type { Amount } from '#rules/money/rounding';

/** What the date of the next service is calculated from. The numbers are kept as the user typed them. */
export interface Usage {
  /** The distance until the next service. */
  distance: Amount;
  months: Amount;
  /** The distance per day. */
  daily: Amount;
}

const DAYS_PER_MONTH = 30;
const isFilled = (value: Amount) => value !== '' && value !== null && value !== undefined && Number.isFinite(Number(value));

/**
 * Returns the day on which the distance or the number of months is reached, whichever comes first, but not before tomorrow. `reading` is
 * the odometer reading when the distance is reached.
 */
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
