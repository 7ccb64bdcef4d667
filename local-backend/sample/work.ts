import type { Call } from '../engine/call';
import type { Part, Service } from '../records/catalogue';
import type { UserCar } from '../records/vehicles';
import { stockOf } from '../shelf';
import { JOBS, type Job } from './jobs';
import type { Masters } from './masters';
import { named } from './named';
import type { Chance } from './random';

export interface Item<T> {
  master: T;
  quantity: number;
}
export interface Work {
  services: Item<Service>[];
  parts: Item<Part>[];
}

const fits = ({ maker_id, model_id }: UserCar) => {
  const isFor = (fitment: { brand_id?: number; model_id?: number }) =>
    fitment.brand_id === maker_id && (!fitment.model_id || fitment.model_id === model_id);
  return ({ vehicles }: Part | Service) => !vehicles || vehicles.some(isFor);
};

/** Parts and services for one model or make end with its name: "Oil filter Swift". */
const isCalled = (name: string, full = '', isGeneric = true) => full === name || (!isGeneric && full.startsWith(`${name} `));

/**
 * Returns a function that finds the services and parts for a job on this vehicle. It returns undefined if the garage doesn't offer the job,
 * or if parts that are needed now aren't in stock.
 */
export function worker(call: Call, { parts, services }: Masters, vehicle: UserCar, isNow: boolean) {
  const [ownParts, ownServices] = [parts.filter(fits(vehicle)), services.filter(fits(vehicle))];
  const isThere = ({ part_id }: Part, quantity: number) => !isNow || (stockOf(call, part_id)?.running_stock ?? 0) >= quantity;
  const serviceOf = (name: string) => ownServices.find((ownService) => isCalled(name, ownService.service_name, ownService.is_generic));
  const partOf = (name: string, quantity: number) =>
    ownParts.find((ownPart) => isCalled(name, ownPart.part_name, ownPart.is_generic) && isThere(ownPart, quantity));
  return (job: Pick<Job, 'services' | 'parts'>): Work | undefined => {
    const needed = { services: named(job.services, serviceOf), parts: named(job.parts, partOf) };
    return [...needed.services, ...needed.parts].every(({ master }) => master) ? (needed as Work) : undefined;
  };
}

const DECK = JOBS.flatMap((job) => Array.from({ length: job.share }, () => job));
/** Jobs that an insurer pays for. */
export const CLAIMS = DECK.filter(({ isDamage }) => isDamage);

/** Picks one of the offered jobs, sometimes with a second job. */
export function someJobs(random: Chance, workOf: ReturnType<typeof worker>, offered = DECK): Work & { jobs: Job[] } {
  const chosen = { jobs: [] as Job[], services: [] as Work['services'], parts: [] as Work['parts'] };
  const count = random.percent(20) ? 2 : 1;
  while (chosen.jobs.length < count) {
    const job = random.pick(chosen.jobs.length ? DECK : offered);
    const more = workOf(job);
    const existing = new Set<unknown>([...chosen.services, ...chosen.parts].map(({ master }) => master));
    if (!more || [...more.services, ...more.parts].some(({ master }) => existing.has(master))) continue;
    chosen.jobs.push(job);
    chosen.services.push(...more.services);
    chosen.parts.push(...more.parts);
  }
  return chosen;
}
