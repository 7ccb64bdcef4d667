import { expect, it } from 'vitest';
import {
  convertMinutesToPrettyPrintTime,
  diffDateInMinutes,
  formatTimeFromDateTime,
  hoursAndMinutes,
  prettyPrintHours,
  prettyPrintTimeDiff,
  timer,
} from './durations';

const start_time = '2024-03-31T23:30:00';
const later = (seconds: number) => new Date(Date.parse(`${start_time}Z`) + seconds * 1000).toISOString().slice(0, 19);

it.each([
  // seconds, work log, total for an item, table, bay, running clock
  [-60, '00 Mins', '00 hrs 00 mins', '00:00', '0 mins', '00:00:00'],
  [59, '00 Mins', '00 hrs 00 mins', '00:00', '0 mins', '00:00:59'],
  [90, '01 Mins', '00 hrs 01 mins', '00:01', '1 mins', '00:01:30'],
  [3600, '01 Hours 00 Mins', '01 hrs 00 mins', '01:00', '1 hours', '01:00:00'],
  [3900, '01 Hours 05 Mins', '01 hrs 05 mins', '01:05', '1 hours 5 mins', '01:05:00'],
  [8000, '02 Hours 13 Mins', '02 hrs 13 mins', '02:13', '2 hours 13 mins', '02:13:20'],
  // more than a day, including the night in which Europe's clocks change to summer time
  [26.5 * 3600, '26 Hours 30 Mins', '26 hrs 30 mins', '26:30', '26 hours 30 mins', '26:30:00'],
])('formats %i seconds for each of its uses', (seconds, ofLog, ofWork, inTable, inBay, running) => {
  const minutes = diffDateInMinutes({ start_time, end_time: later(seconds) });
  expect([
    prettyPrintHours(hoursAndMinutes(minutes)),
    convertMinutesToPrettyPrintTime(minutes),
    hoursAndMinutes(minutes),
    prettyPrintTimeDiff(start_time, later(seconds)),
    timer(start_time, later(seconds)),
  ]).toEqual([ofLog, ofWork, inTable, inBay, running]);
});

it('shows no duration for unfinished work, and formats the totals of the backend', () => {
  expect(diffDateInMinutes({ start_time })).toBe(0);
  expect(convertMinutesToPrettyPrintTime()).toBe('00 hrs 00 mins');
  expect(['0:45', '00:45', '3:05', '03:05', undefined].map(prettyPrintHours)).toEqual([
    '45 Mins',
    '45 Mins',
    '3 Hours 05 Mins',
    '03 Hours 05 Mins',
    '',
  ]);
});

it('shows times in the time zone of the garage', () => {
  expect(formatTimeFromDateTime('2021-03-05T09:00:00', 'Asia/Kolkata')).toBe('02.30 PM');
  expect(formatTimeFromDateTime('2021-03-05T18:30:00', 'Asia/Kolkata')).toBe('12.00 AM');
  expect(formatTimeFromDateTime(undefined, 'Asia/Kolkata')).toBe('');
});
