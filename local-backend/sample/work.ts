import type { Call } from '../engine/call';
import type { Part, Service } from '../records/catalogue';
import type { UserCar } from '../records/vehicles';
import { stockOf } from '../stock-entries';
import { JOBS, type Job } from './jobs';
import type { Masters } from './masters';
import { findItems } from './find-items';
import type { Random } from './random';

export interface Item<T> {
  master: T;
  quantity: number;
}
export interface Work {
  services: Item<Service>[];
  parts: Item<Part>[];
}

const fitsVehicle = ({ maker_id, model_id }: UserCar) => {
  const isFor = (fitment: { brand_id?: number; model_id?: number }) =>
    fitment.brand_id === maker_id && (!fitment.model_id || fitment.model_id === model_id);
  return ({ vehicles }: Part | Service) => !vehicles || vehicles.some(isFor);
};

/** Whether a part or service has this name. Those for one model or make end with the model's or make's name: "Oil filter Swift". */
const hasName = (name: string, full = '', isGeneric = true) => full === name || (!isGeneric && full.startsWith(`${name} `));

/**
 * Returns a function that finds the services and parts for a job on this vehicle. It returns undefined if the garage doesn't offer the job,
 * or if parts that are needed now aren't in stock.
 */
export function workFinder(call: Call, { parts, services }: Masters, vehicle: UserCar, isStarted: boolean) {
  const [ownParts, ownServices] = [parts.filter(fitsVehicle(vehicle)), services.filter(fitsVehicle(vehicle))];
  const isInStock = ({ part_id }: Part, quantity: number) => !isStarted || (stockOf(call, part_id)?.running_stock ?? 0) >= quantity;
  const serviceOf = (name: string) => ownServices.find((ownService) => hasName(name, ownService.service_name, ownService.is_generic));
  const partOf = (name: string, quantity: number) =>
    ownParts.find((ownPart) => hasName(name, ownPart.part_name, ownPart.is_generic) && isInStock(ownPart, quantity));
  return (job: Pick<Job, 'services' | 'parts'>): Work | undefined => {
    const needed = { services: findItems(job.services, serviceOf), parts: findItems(job.parts, partOf) };
    return [...needed.services, ...needed.parts].every(({ master }) => master) ? (needed as Work) : undefined;
  };
}

/** Each job as often as it occurs among a hundred orders. */
const WEIGHTED_JOBS = JOBS.flatMap((job) => Array.from({ length: job.share }, () => job));
/** Jobs that an insurer pays for. */
export const CLAIMS = WEIGHTED_JOBS.filter(({ isDamage }) => isDamage);

/** Picks one of the offered jobs, sometimes with a second job. */
export function pickJobs(random: Random, workOf: ReturnType<typeof workFinder>, offered = WEIGHTED_JOBS): Work & { jobs: Job[] } {
  const chosen = { jobs: [] as Job[], services: [] as Work['services'], parts: [] as Work['parts'] };
  const count = random.percent(20) ? 2 : 1;
  while (chosen.jobs.length < count) {
    const job = random.pick(chosen.jobs.length ? WEIGHTED_JOBS : offered);
    const more = workOf(job);
    const existing = new Set<unknown>([...chosen.services, ...chosen.parts].map(({ master }) => master));
    if (!more || [...more.services, ...more.parts].some(({ master }) => existing.has(master))) continue;
    chosen.jobs.push(job);
    chosen.services.push(...more.services);
    chosen.parts.push(...more.parts);
  }
  return chosen;
}
