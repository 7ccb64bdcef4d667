import dayjs from 'dayjs';
import advancedFormat from 'dayjs/plugin/advancedFormat';
import { toLocalTimeInStandardFormat, formatTime } from './dates';

dayjs.extend(advancedFormat);

type Zone = string | undefined;

/** "Dec 23, 2025" */
export const mediumDay = (day: string) => formatTime(day, '', 'MMM D, YYYY');
/** "Dec 23, 2025, 3:15:42 PM". If the time contains a time zone, it is converted to the device's. */
export const mediumTime = (time: string) => formatTime(dayjs(time).format('YYYY-MM-DDTHH:mm:ss'), 'h:mm:ss A', 'MMM D, YYYY,');
export const localMediumTime = (time: string, zone: Zone) => mediumTime(toLocalTimeInStandardFormat(time, zone)!);

/** The day of a time in a short form: "3/5/21", or "" if there is no time. */
export const shortDay = (time: string | null | undefined, zone: Zone) =>
  time ? formatTime(toLocalTimeInStandardFormat(time, zone)!, '', 'M/D/YY') : '';

/** The day of a time in the form used for discount codes and loyalty points: "Apr 1st 24". */
export const ordinalDay = (time: string, zone: Zone) => formatTime(toLocalTimeInStandardFormat(time, zone)!, '', 'MMM Do YY');

/** "13 Sep 17:56" in the given time zone, or else in the device's. */
export const shortTime = (instant: number, zone?: string) =>
  formatTime(toLocalTimeInStandardFormat(new Date(instant).toISOString(), zone)!, 'HH:mm', 'DD MMM');
