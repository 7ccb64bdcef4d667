import dayjs from 'dayjs';
import advancedFormat from 'dayjs/plugin/advancedFormat';
import { toLocalTimeInStandardFormat, formatTime } from '#core/words/dates';

dayjs.extend(advancedFormat);

/** In the garage's time zone, in words: "March 5th 2024, 2:30 PM". */
export const visitTime = (time: string, zone: string | undefined, meridiem: 'A' | 'a' = 'A') =>
  formatTime(toLocalTimeInStandardFormat(time, zone)!, `h:mm ${meridiem}`, 'MMMM Do YYYY,');

/** The same for messages to customers, which are always in English: "March 5th 2024, 2:30 pm". */
export const visitTimeInMessages = (time: string, zone: string | undefined) =>
  dayjs.utc(toLocalTimeInStandardFormat(time, zone)).format('MMMM Do YYYY, h:mm a');
