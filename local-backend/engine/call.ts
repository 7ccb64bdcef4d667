import { Garage, GarageUser, reachOf } from './accounts';
import { ACCESS_DENIED, Refusal, UntranslatedRefusal } from './errors';
import { checkLinks } from './links';
import { asText, plain, type Audited, type RecordType } from './records';
import type { Store } from './store';
import { checkTyped } from './strict';
import { timeAfter, utcNow } from './times';

export type Texts = Record<string, string | undefined>;

/** A request, as passed to its handler. */
export interface Call {
  store: Store;
  params: Texts;
  query: Texts;
  body: unknown;
  /** The signed-in user. Without an id if the request needs no sign-in. */
  user: GarageUser;
  token?: string;
  /** The garages that the request refers to. */
  garage_ids: number[];
  /** All garages whose records the request may access. */
  reach: number[];
  /** The record to be changed, with its `updated_at` at the time when the client read it. */
  seen?: Pick<Audited, 'updated_at'> & { id: number };
  /** The response to the previous attempt, if this request is a repeated one. The client may not have received it. */
  previousResponse?: string;
  /** The page of the app that sent the request. */
  screen?: string;
  /** In tests and during development: refuses members that shouldn't be sent, see `strictly`. */
  strict?: boolean;
  print: (line: string) => void;
  /** Only users who already work in a garage can sign in, so nobody else can register a new one. */
  isRegistrationClosed?: boolean;
}

/** A request for work that the service does on its own, without a user. */
export function callIn(store: Store, garage_id: number): Call {
  const reach = store.all(Garage).map((garage) => garage.garage_id);
  return { store, user: { user_id: 0 }, garage_ids: [garage_id], reach, params: {}, query: {}, body: undefined, print: () => undefined };
}

/** A request in the name of the user who created this record. */
export function callBy(store: Store, { created_by = 0, garage_id = 0 }: Audited): Call {
  const user = store.get(GarageUser, created_by)!;
  return { ...callIn(store, garage_id), user, reach: reachOf(store, user) };
}

export function find<T extends Audited>(call: Call, recordType: RecordType<T>, id: string | number | undefined): T {
  const record = call.store.get(recordType, Number(id));
  if (!record || (record.garage_id && !call.reach.includes(record.garage_id)))
    throw new UntranslatedRefusal(`No ${recordType.name} with the id ${id}`, 404);
  return record;
}

/**
 * Refuses a change if somebody else has changed the record since the client read it. Not checked if the client sends no `updated_at`.
 * `previousResponse` is the response to the client's previous attempt, whose change doesn't count as somebody else's.
 */
export function checkSeen(stored: Audited, { updated_at }: Audited, { previousResponse = '' }: Pick<Call, 'previousResponse'> = {}): void {
  if (updated_at && updated_at !== stored.updated_at && !previousResponse.includes(stored.updated_at!))
    throw new UntranslatedRefusal('A colleague has changed this', 412);
}

/** Refuses a record that lacks a required member, such as its name. */
export function checkRequired<T>({ name, required }: RecordType<T>, values: Partial<T>, members = required): void {
  const missingMember = members.find((member) => !asText(values[member]).trim());
  if (missingMember) throw new UntranslatedRefusal(`The ${name} needs its ${missingMember.replaceAll('_', ' ')}`);
}

/** Creates a record in the request's garage. */
export function add<T extends Audited>(call: Call, recordType: RecordType<T>, values: Partial<T>): T {
  const { user } = call;
  // a record without a garage would be visible to all garages
  if (!call.garage_ids.length) throw new UntranslatedRefusal("The request doesn't name a garage");
  checkLinks(call, values);
  checkRequired(recordType, values);
  const stamps = { created_at: utcNow(), created_by: user.user_id, created_by_name: user.display_name };
  return call.store.add(recordType, { garage_id: call.garage_ids[0], ...stamps, ...values });
}

/**
 * The members that differ from the stored record. Only these are checked, because old records may contain ids that are no longer
 * accessible.
 */
export const changedMembers = (record: object, stored: object = {}) => {
  const previous = new Map(Object.entries(stored));
  return Object.fromEntries(Object.entries(record).filter(([name, value]) => asText(value) !== asText(previous.get(name))));
};

export function change<T extends Audited>(call: Call, recordType: RecordType<T>, record: T, changes: Partial<T>): T {
  const { user } = call;
  if (record.garage_id && !call.reach.includes(record.garage_id)) throw new Refusal(ACCESS_DENIED);
  const id = Number(record[recordType.id]);
  const stored = call.store.get(recordType, id);
  if (stored && call.seen?.id === id) {
    checkSeen(stored, call.seen, call);
    // further changes within the same request are its own, so they aren't checked again
    call.seen.updated_at = undefined;
  }
  if (call.strict && stored) checkTyped(call, recordType, stored, changes);
  const updated_at = timeAfter(stored?.updated_at);
  const changed = { ...record, ...changes, updated_at, updated_by: user.user_id, updated_by_name: user.display_name };
  checkLinks(call, changedMembers(changed, stored));
  // members that are already missing in the stored record aren't required
  const existingMembers = recordType.required.filter((member) => asText(stored?.[member]));
  checkRequired(recordType, changed, existingMembers);
  call.store.save(recordType, changed);
  return changed;
}

/**
 * Refuses a duplicate name within a garage, because users couldn't tell the records apart in lists. `among` limits the check to records
 * with these values.
 */
export function checkName<T extends Audited & { active?: boolean }>(
  call: Call,
  recordType: RecordType<T>,
  member: keyof T & string,
  input: Partial<T>,
  stored?: T,
  among: Partial<T> = {},
): void {
  const name = plain(input[member]);
  if (!name || name === plain(stored?.[member])) return;
  const others = call.store.all(recordType, { ...among, garage_id: stored?.garage_id ?? call.garage_ids[0] });
  if (others.some((other) => other.active !== false && plain(other[member]) === name)) throw new Refusal('This name already exists');
}

const caches = new WeakMap<Call, Map<string, unknown>>();
/** Caches a value for the duration of a request. */
export function once<R>(call: Call, name: string, calculate: () => R): R {
  const cache = caches.get(call) ?? new Map<string, unknown>();
  if (!cache.has(name)) cache.set(name, calculate());
  caches.set(call, cache);
  return cache.get(name) as R;
}

export function garageOf(call: Call): Garage {
  return find(call, Garage, call.garage_ids[0]);
}

export const zoneOf = (call: Call) => garageOf(call).time_zone ?? 'UTC';

/** Converts ids from an array or a comma-separated text. */
export const idList = (ids: unknown) => (Array.isArray(ids) ? ids : asText(ids).split(',').filter(Boolean)).map(Number);
