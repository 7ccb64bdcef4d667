import { ordinalDay } from '#core/words/day-forms';

/** Returns an empty string for entries without a time, for which some backends send "Invalid date". */
export const entryDay = (time: string | undefined, zone: string | undefined) =>
  time && time !== 'Invalid date' ? ordinalDay(time, zone) : '';
