import dayjs from 'dayjs';
import { text } from '#core/words/text';

/** A warning for reports over a long period. The user can continue. */
export const getReportGenerateDelayWarning = (from: string, to: string): string | undefined =>
  dayjs(to.slice(0, 10)).isAfter(dayjs(from.slice(0, 10)).add(3, 'month'))
    ? text('Reports of three months or more take 45 to 60 minutes.')
    : undefined;
