import { garage, type Garage, type GarageUser } from './accounts';
import { Refusal } from './errors';
import { asText, type Audited, type Kind } from './records';
import type { Store } from './store';
import { utcNow } from './times';

export type Texts = Record<string, string | undefined>;

/** One request, as the rules see it. */
export interface Call {
  store: Store;
  params: Texts;
  query: Texts;
  body: unknown;
  /** Who asks; without id in the few requests that need no sign-in. */
  user: GarageUser;
  /** The garages that the request is about. */
  garage_ids: number[];
  /** All garages whose records the request may touch. */
  reach: number[];
  /** The app's screen that sent the request. */
  screen?: string;
  print: (line: string) => void;
}

export function find<T extends Audited>(call: Call, kind: Kind<T>, id: string | number | undefined): T {
  const record = call.store.get(kind, Number(id));
  if (!record || (record.garage_id && !call.reach.includes(record.garage_id))) throw new Refusal(`No ${kind.name} with the id ${id}`, 404);
  return record;
}

/** A new record of the garage that the request is about. */
export function add<T extends Audited>(call: Call, kind: Kind<T>, values: Partial<T>): T {
  const { user } = call;
  // a record without a garage would belong to everybody
  if (!call.garage_ids.length) throw new Refusal('The request names no garage');
  const stamps = { created_at: utcNow(), created_by: user.user_id, created_by_name: user.display_name };
  return call.store.add(kind, { garage_id: call.garage_ids[0], ...stamps, ...values });
}

export function change<T extends Audited>(call: Call, kind: Kind<T>, record: T, changes: Partial<T>): T {
  const { user } = call;
  const changed = { ...record, ...changes, updated_at: utcNow(), updated_by: user.user_id, updated_by_name: user.display_name };
  call.store.save(kind, changed);
  return changed;
}

const lookedUp = new WeakMap<Call, Map<string, unknown>>();
/** Looks a thing up once in a request, however many of the records answered refer to it. */
export function once<R>(call: Call, name: string, look: () => R): R {
  const known = lookedUp.get(call) ?? new Map<string, unknown>();
  if (!known.has(name)) known.set(name, look());
  lookedUp.set(call, known);
  return known.get(name) as R;
}

export function garageOf(call: Call): Garage {
  return find(call, garage, call.garage_ids[0]);
}

export const zoneOf = (call: Call) => garageOf(call).time_zone ?? 'UTC';

/** The ids of a list, joined by commas or not. */
export const idList = (ids: unknown) => (Array.isArray(ids) ? ids : asText(ids).split(',').filter(Boolean)).map(Number);
