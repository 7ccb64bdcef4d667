import { expect, it } from 'vitest';
import type { Appointment } from '#backend/appointments';
import { monthFrom, toEvent } from './month';

it.each([
  ['2024-03-15', 0, '2024-03-15', '2024-02-24T00:00:00', '2024-04-11T23:59:59'],
  ['2024-12-10', 1, '2025-01-10', '2024-12-26T00:00:00', '2025-02-11T23:59:59'],
  ['2024-01-31', 1, '2024-02-29', '2024-01-26T00:00:00', '2024-03-13T23:59:59'],
  ['2024-03-31', -1, '2024-02-29', '2024-01-26T00:00:00', '2024-03-13T23:59:59'],
])('on %s, the month at offset %i includes the visible days of the months next to it', (today, offset, day, from, to) =>
  expect(monthFrom(today, offset)).toEqual({ day, from, to }),
);

it.each([
  ['2024-03-31T20:30:00', '2024-03-31T23:30:00'],
  ['2024-03-31T22:00:00', '2024-04-01T01:00:00'],
])('shows an appointment at %s UTC as %s in a garage three hours ahead', (scheduled_date, start) =>
  expect(toEvent({ scheduled_date } as Appointment, 'Asia/Riyadh').start).toBe(start),
);
