import { weekdayOf } from '#rules/appointments/working-days';
import { garageOf, type Call } from '../engine/call';
import { at, hoursBetween, addHours, utcNow, utcToLocal } from '../engine/times';

/** Something that happens at this time. */
export type Event = [time: string, work: () => unknown];
/** Runs the events one after the other, each with the clock set to its time. */
export function runEvents(events: Event[]): void {
  for (const [time, work] of events.toSorted(([a], [b]) => hoursBetween(b, a))) at(time, work);
}

/** From the first to the last arrival of a vehicle. */
const [OPENS, CLOSES] = ['09:05:00', '18:20:00'];
export const earlier = (time: string, other: string) => (time < other ? time : other);
const between = (from: string, to: string, share: number) => addHours(from, share * hoursBetween(from, to));

/** The working hours of a garage, in its time zone. Days are written "2026-01-31". */
export function workingHours(call: Call) {
  const { time_zone, country_code } = garageOf(call);
  const dayOff = country_code === 'SA' ? 'FRIDAY' : 'SUNDAY';
  const now = utcNow();
  // neither country has summer time
  const offset = hoursBetween(now, utcToLocal(now, time_zone!));
  const dayOf = (time: string) => addHours(time, offset).slice(0, 10);
  const today = dayOf(now);
  const utcOf = (day: string, time: string) => addHours(`${day}T${time}`, -offset);
  const nextWorkingDay = (day: string, direction: 1 | -1): string => {
    const other = addHours(`${day}T12:00:00`, direction * 24).slice(0, 10);
    return weekdayOf(other) === dayOff ? nextWorkingDay(other, direction) : other;
  };

  // today the garage is open, whatever day and hour it is, so that users see it at work
  const midnight = utcOf(today, '00:00:00');
  const days = [{ day: today, from: earlier(utcOf(today, OPENS), between(midnight, now, 0.5)), to: earlier(utcOf(today, CLOSES), now) }];
  return {
    /** How much of today's work is over, from 0 to 1. */
    todaysProgress: hoursBetween(days[0]!.from, days[0]!.to) / hoursBetween(utcOf(today, OPENS), utcOf(today, CLOSES)),
    /** The time this many working days ago: 0.5 is the middle of today's work so far, 1.5 is the middle of the previous working day. */
    ago: (count: number) => {
      while (days.length <= count) {
        const day = nextWorkingDay(days.at(-1)!.day, -1);
        days.push({ day, from: utcOf(day, OPENS), to: utcOf(day, CLOSES) });
      }
      const { from, to } = days[Math.floor(count)]!;
      return between(to, from, count % 1);
    },
    /** This hour on the same day, or `count` working days later. */
    ahead: (time: string, count: number, hour: string) => {
      let day = dayOf(time);
      for (let passed = 0; passed < count; passed++) day = nextWorkingDay(day, 1);
      return utcOf(day, hour);
    },
  };
}
export type WorkingHours = ReturnType<typeof workingHours>;
