import dayjs from 'dayjs';
import advancedFormat from 'dayjs/plugin/advancedFormat';
import { toLocalTimeInStandardFormat, writtenTime } from './dates';

dayjs.extend(advancedFormat);

type Zone = string | undefined;

/** "Dec 23, 2025" */
export const mediumDay = (day: string) => writtenTime(day, '', 'MMM D, YYYY');
/** "Dec 23, 2025, 3:15:42 PM", by the device's clock when the time names its zone. */
export const mediumTime = (time: string) => writtenTime(dayjs(time).format('YYYY-MM-DDTHH:mm:ss'), 'h:mm:ss A', 'MMM D, YYYY,');
export const localMediumTime = (time: string, zone: Zone) => mediumTime(toLocalTimeInStandardFormat(time, zone)!);

/** The day of a time as tight places show it: "3/5/21", "" for nothing. */
export const shortDay = (time: string | null | undefined, zone: Zone) =>
  time ? writtenTime(toLocalTimeInStandardFormat(time, zone)!, '', 'M/D/YY') : '';

/** The day of a time as codes and points show it: "Apr 1st 24". */
export const ordinalDay = (time: string, zone: Zone) => writtenTime(toLocalTimeInStandardFormat(time, zone)!, '', 'MMM Do YY');

/** An instant by the device's clock, unless a zone is given: "13 Sep 17:56". */
export const shortTime = (instant: number, zone?: string) =>
  writtenTime(toLocalTimeInStandardFormat(new Date(instant).toISOString(), zone)!, 'HH:mm', 'DD MMM');
