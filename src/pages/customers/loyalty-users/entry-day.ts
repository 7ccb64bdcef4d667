import { ordinalDay } from '#core/words/day-forms';

/** Empty for entries without a time, which some backends say in words. */
export const entryDay = (time: string | undefined, zone: string | undefined) =>
  time && time !== 'Invalid date' ? ordinalDay(time, zone) : '';
