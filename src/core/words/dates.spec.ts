import { expect, it } from 'vitest';
import {
  daysFromTo,
  localTime,
  monthsBetween,
  monthsLater,
  sendUtcDate,
  to24hrTo12HrsFormat,
  toLocalTime,
  toLocalTimeInStandardFormat,
  setDateLanguage,
} from './dates';
import { mediumTime } from './day-forms';

it.each([
  ['2021-03-05T14:30:00', 'Asia/Kolkata', '2021-03-05T09:00:00'],
  ['2021-07-05T00:00:00', 'Europe/London', '2021-07-04T23:00:00'],
  // this hour doesn't exist, because the clocks change
  ['2024-03-31T01:30:00', 'Europe/London', '2024-03-31T01:30:00'],
])('converts %s in %s to %s and back', (local, zone, sent) => {
  expect(sendUtcDate(local, zone)).toBe(sent);
  if (!local.startsWith('2024-03-31')) expect(toLocalTimeInStandardFormat(sent, zone)).toBe(local);
});

it.each(['2021-03-05T14:30:00+03:00', '2021-03-05T14:30:00.000Z'])('reads %s in the garage’s time zone and ignores its offset', (local) =>
  expect(sendUtcDate(local, 'Asia/Kolkata')).toBe('2021-03-05T09:00:00'),
);

it('shows a time from the backend in the garage’s time zone', () => {
  expect(localTime('2021-03-05T09:00:00', 'Asia/Kolkata')).toBe('05 Mar 2021 02:30 PM');
  expect(localTime('2021-03-05T09:00:00Z', 'Asia/Kolkata')).toBe('05 Mar 2021 02:30 PM');
  expect(localTime(null, 'Asia/Kolkata')).toBe('');
  expect(to24hrTo12HrsFormat('14:30:00')).toBe('02:30 PM');
});

it.each([
  ['en', '05 Sep 2021 02:30 PM', 'Sep 5, 2021, 2:30:00 PM', '05 Sep 2021 - 07 Jan 2022'],
  ['es', '05 sept 2021 02:30 PM', '05 sept 2021 2:30:00 PM', '05 sept 2021 - 07 ene 2022'],
  ['ar', '05 سبتمبر 2021 02:30 PM', '05 سبتمبر 2021 2:30:00 PM', '05 سبتمبر 2021 - 07 يناير 2022'],
])('writes months in the language of the app: %s', (language, time, inFull, period) => {
  setDateLanguage(() => language);
  const plain = (text: string) => text.replace(/[\u2066-\u2069]/g, '');
  expect(plain(localTime('2021-09-05T09:00:00', 'Asia/Kolkata'))).toBe(time);
  expect(plain(mediumTime('2021-09-05T14:30:00'))).toBe(inFull);
  expect(plain(daysFromTo('2021-09-05', '2022-01-07'))).toBe(period);
  // the names of saved files don't depend on the language
  expect(toLocalTime('2021-09-05T09:00:00', 'Asia/Kolkata')).toBe('05 Sep 2021 02:30:00 pm');
  setDateLanguage(() => 'en');
});

it.each([
  ['2024-01-15T10:00:00', '2025-01-14T10:00:00', 12],
  ['2024-03-01T00:00:00', '2024-09-01T00:00:00', 6],
  ['2024-03-01T00:00:00', '2024-09-01T00:00:01', 7],
  ['2024-01-31T00:00:00', '2024-02-29T00:00:00', 1],
])('counts the months from %s to %s', (from, to, months) => {
  const [start, end] = [from, to].map((time) => sendUtcDate(time, 'Asia/Kolkata')!);
  expect(monthsBetween(start!, end!, 'Asia/Kolkata')).toBe(months);
});

it('a month after 31 January is the last day of February', () =>
  expect(['2024-01-31T10:00:00', '2023-12-31T10:00:00'].map((time) => monthsLater(time, 1))).toEqual([
    '2024-02-29T10:00:00',
    '2024-01-31T10:00:00',
  ]));
