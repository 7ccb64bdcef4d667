import { garage, garageUser, reachOf, type Garage, type GarageUser } from './accounts';
import { ACCESS_DENIED, Refusal } from './errors';
import { checkLinks } from './links';
import { asText, plain, type Audited, type Kind } from './records';
import type { Store } from './store';
import { checkTyped } from './strict';
import { timeAfter, utcNow } from './times';

export type Texts = Record<string, string | undefined>;

/** One request, as the rules see it. */
export interface Call {
  store: Store;
  params: Texts;
  query: Texts;
  body: unknown;
  /** Who asks; without id in the few requests that need no sign-in. */
  user: GarageUser;
  /** Of the asking device's session. */
  token?: string;
  /** The garages that the request is about. */
  garage_ids: number[];
  /** All garages whose records the request may touch. */
  reach: number[];
  /** The record that the address names, as the body says that it was read. */
  seen?: Pick<Audited, 'updated_at'> & { id: number };
  /** What the first try of this request answered, which its sender may never have got. */
  own?: string;
  /** The app's screen that sent the request. */
  screen?: string;
  /** In tests: slips of the client are refused. */
  strict?: boolean;
  print: (line: string) => void;
  /** Only people who work in a garage get in, and nobody else can register one. */
  isRegistrationClosed?: boolean;
}

/** A call for what the service does by itself in a garage. */
export function callIn(store: Store, garage_id: number): Call {
  const reach = store.all(garage).map((one) => one.garage_id);
  return { store, user: { user_id: 0 }, garage_ids: [garage_id], reach, params: {}, query: {}, body: undefined, print: () => undefined };
}

/** A call as if whoever stored this record asked now. */
export function callBy(store: Store, { created_by = 0, garage_id = 0 }: Audited): Call {
  const user = store.get(garageUser, created_by)!;
  return { ...callIn(store, garage_id), user, reach: reachOf(store, user) };
}

export function find<T extends Audited>(call: Call, kind: Kind<T>, id: string | number | undefined): T {
  const record = call.store.get(kind, Number(id));
  if (!record || (record.garage_id && !call.reach.includes(record.garage_id))) throw new Refusal(`No ${kind.name} with the id ${id}`, 404);
  return record;
}

/**
 * Refuses to write over what somebody else stored since the sender read the record. Who doesn't say when that was isn't held up. `own`: what
 * the sender's first try has stored counts as read.
 */
export function checkSeen(stored: Audited, { updated_at }: Audited, { own = '' }: Pick<Call, 'own'> = {}): void {
  if (updated_at && updated_at !== stored.updated_at && !own.includes(stored.updated_at!))
    throw new Refusal('Somebody else has changed this meanwhile', 412);
}

/** Refuses a record without what none can do without, such as its name. */
export function checkWhole<T>({ name, required }: Kind<T>, values: Partial<T>, members = required): void {
  const lacking = members.find((member) => !asText(values[member]).trim());
  if (lacking) throw new Refusal(`The ${name} needs its ${lacking.replaceAll('_', ' ')}`);
}

/** A new record of the garage that the request is about. */
export function add<T extends Audited>(call: Call, kind: Kind<T>, values: Partial<T>): T {
  const { user } = call;
  // a record without a garage would belong to everybody
  if (!call.garage_ids.length) throw new Refusal('The request names no garage');
  checkLinks(call, values);
  checkWhole(kind, values);
  const stamps = { created_at: utcNow(), created_by: user.user_id, created_by_name: user.display_name };
  return call.store.add(kind, { garage_id: call.garage_ids[0], ...stamps, ...values });
}

/** The members that differ from the stored ones. Only these are checked: an old record may hold ids that are no longer within reach. */
export const newIn = (record: object, stored: object = {}) => {
  const former = new Map(Object.entries(stored));
  return Object.fromEntries(Object.entries(record).filter(([name, value]) => asText(value) !== asText(former.get(name))));
};

export function change<T extends Audited>(call: Call, kind: Kind<T>, record: T, changes: Partial<T>): T {
  const { user } = call;
  if (record.garage_id && !call.reach.includes(record.garage_id)) throw new Refusal(ACCESS_DENIED);
  const id = Number(record[kind.id]);
  const stored = call.store.get(kind, id);
  if (stored && call.seen?.id === id) {
    checkSeen(stored, call.seen, call);
    // from here on it was the request itself that changed it
    call.seen.updated_at = undefined;
  }
  if (call.strict && stored) checkTyped(call, kind, stored, changes);
  const updated_at = timeAfter(stored?.updated_at);
  const changed = { ...record, ...changes, updated_at, updated_by: user.user_id, updated_by_name: user.display_name };
  checkLinks(call, newIn(changed, stored));
  // what an old record lacks doesn't keep it from being changed
  const had = kind.required.filter((member) => asText(stored?.[member]));
  checkWhole(kind, changed, had);
  call.store.save(kind, changed);
  return changed;
}

/** Refuses a name that another record of the garage has: where one is chosen, nobody could tell the two apart. `among`: only like these. */
export function checkName<T extends Audited & { active?: boolean }>(
  call: Call,
  kind: Kind<T>,
  member: keyof T & string,
  given: Partial<T>,
  own?: T,
  among: Partial<T> = {},
): void {
  const name = plain(given[member]);
  if (!name || name === plain(own?.[member])) return;
  const others = call.store.all(kind, { ...among, garage_id: own?.garage_id ?? call.garage_ids[0] });
  if (others.some((one) => one.active !== false && plain(one[member]) === name)) throw new Refusal('This name exists already');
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
