/*
 * Follows a chosen time through the slot rules: what is offered, whether it has passed and what is
 * sent to the backend. The functions take the slots of the chosen day as an argument, and an empty
 * list switches them from slots to plain hours. The current time is passed in as well, so the
 * results don't depend on the clock.
 */
import { expect, it } from 'vitest';
import type { TimeSlot } from '#backend/appointments';
import {
  byStart,
  HOURS,
  hoursWith,
  nextHour,
  isFull,
  isOver,
  isWorkingDay,
  newTime,
  scheduledAt,
  slotsWithout,
  slotTimes,
  slotUse,
} from './slots';

const slot = (changes: Partial<TimeSlot>): TimeSlot => ({
  time_slot_id: 7,
  garage_id: 1,
  day_of_week: 'FRIDAY',
  start_time: '10:30:00',
  end_time: '11:30:00',
  slot_count: 5,
  is_active: true,
  ...changes,
});
/**
 * The hour differs from the slot's start at 10:30, so the results show which of the two was used.
 */
const chosen = { date: '2024-05-10', hour: '09' };

// An hour of "10:30" first gives "2024-05-10T10:30:00:00", which is cut to 19 characters. A slot
// id is ignored while the day has no slots, but must match one of them as soon as it has.
it.each([
  ['the hour if the day has no slots', chosen, [], { scheduled_date: '2024-05-10T09:00:00' }],
  [
    'a time that is not a full hour, if an appointment had it before',
    { ...chosen, hour: '10:30' },
    [],
    { scheduled_date: '2024-05-10T10:30:00' },
  ],
  ['the hour if only another day had slots', { ...chosen, time_slot_id: 7 }, [], { scheduled_date: '2024-05-10T09:00:00' }],
  ['the slot', { ...chosen, time_slot_id: 7 }, [slot({})], { scheduled_date: '2024-05-10T10:30:00', time_slot_id: 7 }],
  ['nothing until a slot is chosen', chosen, [slot({})], undefined],
  ['nothing for a slot of another day', { ...chosen, time_slot_id: 6 }, [slot({})], undefined],
  ['nothing without a day', newTime(), [], undefined],
])('sends %s', (_case, time, slots, sent) => expect(scheduledAt(time, slots)).toEqual(sent));

// A missing booked count is treated as 0: the capacity is shown, and 0 >= 5 is not full.
it.each([
  [{}, { count: '5', of: 'capacity' }, false],
  [{ booked_slot_count: 3 }, { count: '3/5', of: 'appointment booked' }, false],
  [{ booked_slot_count: 3, slot_count: 3 }, { count: '3/3', of: 'appointment booked' }, true],
])('shows how many appointments a slot has: %j', (changes, use, full) => {
  expect(slotUse(slot(changes))).toEqual(use);
  expect(isFull(slot(changes))).toBe(full);
  expect(slotTimes(slot(changes))).toBe('10.30 - 11.30');
});

// Times are compared as texts, which works because hours have two digits. At 14:20, "14" has
// already started and gives "15", yet it isn't over until 14:59:59. At 23:20 there is no later
// hour, so "23" stays.
it.each([
  ['2024-05-10', '12', '2024-05-10T14:20:00', '15', true],
  ['2024-05-10', '14', '2024-05-10T14:20:00', '15', false],
  ['2024-05-10', '23', '2024-05-10T23:20:00', '23', false],
  ['2024-05-10', '14:30', '2024-05-10T14:20:00', '14:30', false],
  ['2024-05-10', '14:30', '2024-05-10T14:40:00', '15', false],
  ['2024-05-11', '12', '2024-05-10T14:20:00', '12', false],
])('choosing %s at %s, when it is %s, offers hour %s; the chosen time has passed: %s', (date, hour, now, offered, over) => {
  expect([nextHour(date, hour, now), isOver({ date, hour }, [], now)]).toEqual([offered, over]);
});

// Both the date and the slot id have to match before the count drops from 5 to 4. The same slot a
// week later is a different booking.
it.each([
  ['its own slot', '2024-05-10', 7, 4],
  ['another slot', '2024-05-10', 8, 5],
  ['the same slot a week later', '2024-05-17', 7, 5],
])('an appointment that is moved does not count as booked in its own slot: %s', (_, date, time_slot_id, booked_slot_count) => {
  const slots = [slot({ time_slot_id, booked_slot_count: 5 }), slot({ time_slot_id: 9 })];
  expect(slotsWithout({ ...chosen, time_slot_id: 7 }, date, slots)).toEqual([{ ...slots[0], booked_slot_count }, slots[1]]);
  expect(slotsWithout(undefined, date, slots)).toEqual(slots);
});

it('sorts the slots of a day by time', () => {
  const slots = ['14:00:00', '09:30:00', '09:00:00'].map((start_time) => slot({ start_time }));
  expect(byStart(slots).map(({ start_time }) => start_time)).toEqual(['09:00:00', '09:30:00', '14:00:00']);
});

// The slot's end at 11:30 decides, not the chosen hour "09", which would have been over at 10:00.
it('accepts bookings for a slot until it ends', () => {
  const time = { ...chosen, time_slot_id: 7 };
  expect(['11:29', '11:31'].map((minute) => isOver(time, [slot({})], `2024-05-10T${minute}:00`))).toEqual([false, true]);
});

// An empty list means that no day is a working day, while undefined means that every day is. The
// hours start at "01", so index 9 is "10", and sorting puts "10:30" right after it.
it('accepts bookings on working days, and on all days if the garage has never chosen any', () => {
  expect(isWorkingDay('2024-05-10', ['FRIDAY'])).toBe(true);
  expect(isWorkingDay('2024-05-11', ['FRIDAY'])).toBe(false);
  expect(isWorkingDay('2024-05-11', [])).toBe(false);
  expect(isWorkingDay('2024-05-11', undefined)).toBe(true);
  expect([HOURS[0], HOURS.at(-1), HOURS.length]).toEqual(['01', '23', 23]);
  expect(hoursWith('10:30').slice(9, 12)).toEqual(['10', '10:30', '11']);
});
