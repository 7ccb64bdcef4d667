import type { Call } from '../engine/call';
import { hasCredit } from '../records/customers';
import type { UserCar } from '../records/vehicles';
import type { WorkingHours } from './hours';
import { createRandom, type Random } from './random';
import { STATUSES, type Size } from './sizes';

/** A vehicle that comes for an order. */
export interface Arrival {
  /** The current status of the order. */
  status: string;
  /** How many working days ago the vehicle came. */
  ago: number;
  vehicle: UserCar;
  random: Random;
}

function statusesOf({ orders, daily }: Size): string[] {
  const statuses = Array.from<string | undefined>({ length: orders });
  for (const [status, { share, days }] of Object.entries(STATUSES)) {
    const count = Math.max(1, Math.round(share * daily));
    for (let index = 0; index < count; index++) {
      const first = Math.floor((index * Math.min(orders, days * daily)) / count);
      statuses[statuses.findIndex((existing, position) => position >= first && !existing)] = status;
    }
  }
  return statuses.map((status = 'COMPLETED') => status);
}

function timesOf({ orders, daily }: Size, todaysProgress: number, random: Random): number[] {
  const times: number[] = [];
  for (let day = 0; times.length < orders; day++) {
    const count = day ? daily + (day % 2) : Math.max(Math.min(3, daily), Math.round(daily * todaysProgress));
    for (let index = 0; index < count; index++) times.push(day + (index + random.number(2, 98) / 100) / count);
  }
  return times.slice(0, orders);
}

/**
 * The latest orders are those of the newest customers, and customers don't come again soon. The fleets of companies come more often, and
 * pay later.
 */
function createVehiclePicker(call: Call, random: Random, vehicles: UserCar[]) {
  const waiting = vehicles.toReversed();
  const fleets = new Set(vehicles.filter(({ user_id }) => hasCredit(call, user_id!)));
  return (status: string): UserCar => {
    const fleet = waiting.findIndex((vehicle) => fleets.has(vehicle));
    const isFleet = fleet >= 0 && random.percent(status === 'PAYMENT_DUE' ? 60 : 10);
    const [vehicle] = waiting.splice(isFleet ? fleet : random.number(0, Math.floor(waiting.length / 10)), 1);
    waiting.push(vehicle!);
    return vehicle!;
  };
}

/** The vehicles that came in the last weeks, the latest first. They will be the same tomorrow, because the seed is fixed. */
export function arrivals(call: Call, hours: WorkingHours, vehicles: UserCar[], size: Size): Arrival[] {
  const seed = call.garage_ids[0]! * 10_000;
  const random = createRandom(seed);
  const pickVehicle = createVehiclePicker(call, random, vehicles);
  const statuses = statusesOf(size);
  return timesOf(size, hours.todaysProgress, random).map((ago, index) => {
    const status = statuses[index]!;
    return { status, ago, vehicle: pickVehicle(status), random: createRandom(seed + index + 1) };
  });
}
