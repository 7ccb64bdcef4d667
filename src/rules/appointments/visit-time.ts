import dayjs from 'dayjs';
import advancedFormat from 'dayjs/plugin/advancedFormat';
import { toLocalTimeInStandardFormat, writtenTime } from '#core/words/dates';

dayjs.extend(advancedFormat);

/** As it is said on the phone, by the garage's clock: "March 5th 2024, 2:30 PM". */
export const visitTime = (time: string, zone: string | undefined, meridiem: 'A' | 'a' = 'A') =>
  writtenTime(toLocalTimeInStandardFormat(time, zone)!, `h:mm ${meridiem}`, 'MMMM Do YYYY,');

/** The same for messages to customers, which are English whatever the user reads: "March 5th 2024, 2:30 pm". */
export const visitTimeInMessages = (time: string, zone: string | undefined) =>
  dayjs.utc(toLocalTimeInStandardFormat(time, zone)).format('MMMM Do YYYY, h:mm a');
