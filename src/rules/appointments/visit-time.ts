import dayjs from 'dayjs';
import advancedFormat from 'dayjs/plugin/advancedFormat';
import { toLocalTimeInStandardFormat } from '#core/words/dates';

dayjs.extend(advancedFormat);

/** As it is said on the phone, by the garage's clock: "March 5th 2024, 2:30 PM". */
export const visitTime = (time: string, zone: string | undefined, meridiem: 'A' | 'a' = 'A') =>
  dayjs.utc(toLocalTimeInStandardFormat(time, zone)).format(`MMMM Do YYYY, h:mm ${meridiem}`);
