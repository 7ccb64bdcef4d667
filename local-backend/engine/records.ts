import { Refusal } from './errors';
import { toUtc } from './times';

/** Reads one member of a request's body. Missing members and null never reach it. */
export type Reader<T> = (value: unknown, name: string) => T | undefined;
export type Members = Record<string, Reader<unknown>>;
export type Values<M extends Members> = { -readonly [K in keyof M]?: NonNullable<ReturnType<M[K]>> };

/** What a value reads like; nothing reads like an empty text. */
export const asText = (value: unknown): string => (value == null ? '' : typeof value === 'string' ? value : JSON.stringify(value));

/** Blanks around a name and capitals in it don't make another one. */
export const plain = (value: unknown) => asText(value).trim().toLowerCase();

export const digits = (value: unknown) => asText(value).replace(/\D/g, '');
/** The digits by which a phone number is known, whether it was written with zeros in front or not. */
export const phoneDigits = (value: unknown) => digits(value).replace(/^0+/, '');

export const text: Reader<string> = asText;
export const flag: Reader<boolean> = (value) => value === true || value === 1 || value === '1' || value === 'true';
export const time: Reader<string> = (value) => (value === '' ? undefined : toUtc(String(value)));
/** A member without rules of its own, kept as sent. */
export const anything: Reader<unknown> = (value) => value;

export const number: Reader<number> = (value, name) => {
  if (value === '') return undefined;
  const read = Number(value);
  if (!Number.isFinite(read)) throw new Refusal(`${name} must be a number`);
  return read;
};

/** Money that nobody can owe the other way round. */
export const amount: Reader<number> = (value, name) => {
  const read = number(value, name);
  if (read !== undefined && read < 0) throw new Refusal(`${name} must not be negative`);
  return read;
};

type Words<Names extends string> = Names extends `${infer First} ${infer Rest}` ? First | Words<Rest> : Names;
const allOf =
  <T>(reader: Reader<T>) =>
  <Names extends string>(names: Names) =>
    Object.fromEntries(names.split(' ').map((name) => [name, reader])) as Record<Words<Names>, Reader<T>>;
// several members of one type, their names in one text
export const texts = allOf(text);
export const numbers = allOf(number);
export const amounts = allOf(amount);
export const flags = allOf(flag);
export const times = allOf(time);
/** Accepted and forgotten. */
export const ignored = allOf(() => undefined);

export const record =
  <M extends Members>(members: M): Reader<Values<M>> =>
  (value) =>
    read(members, value);

export const listOf =
  <T>(reader: Reader<T>): Reader<T[]> =>
  (value, name) => {
    if (!Array.isArray(value)) throw new Refusal(`${name} must be a list`);
    return value.map((entry) => reader(entry, name)).filter((entry) => entry !== undefined);
  };

/** The known members of a body, each in its own type. One sent as null is there without a value. */
export function read<M extends Members>(members: M, body: unknown): Values<M> {
  if (typeof body !== 'object' || body === null || Array.isArray(body)) throw new Refusal('The request has no readable body');
  const given = body as Record<string, unknown>;
  const known = Object.keys(members).filter((name) => given[name] !== undefined);
  return Object.fromEntries(known.map((name) => [name, given[name] === null ? undefined : members[name]!(given[name], name)])) as Values<M>;
}

/** What every stored record carries; set by the service, never by a body. */
export interface Audited {
  garage_id?: number;
  created_at?: string;
  created_by?: number;
  created_by_name?: string;
  updated_at?: string;
  updated_by?: number;
  updated_by_name?: string;
}

export interface Kind<T> {
  name: string;
  id: keyof T & string;
  required: (keyof T & string)[];
  /** The members by which records are searched. Whoever searches by another one adds it. */
  foundBy: Set<keyof T & string>;
  read(body: unknown): Partial<T>;
}

/** The kinds that each id member belongs to: a member of this name links to one of them wherever it stands. */
export const kindsById: Record<string, string[]> = {};

/**
 * A kind of record: the member that holds its id, the members that a body may write, those that only the rules write, and those that
 * a new one can't do without.
 *
 * While the service runs for tests, it refuses a body with a member that nobody reads and that the answer doesn't name. A member that
 * clients may send though nothing here keeps it stands among the written ones as `ignored('its name')`.
 */
export function kind<I extends string, M extends Members, O extends Members = Record<never, never>>(
  name: string,
  id: I,
  written: M,
  kept?: O,
  required: (keyof (M & O) & string)[] = [],
): Kind<Audited & Record<I, number> & Values<M> & Values<O>> {
  if (id !== 'id') (kindsById[id] ??= []).push(name);
  const readBody = (body: unknown) => {
    const values = read(written, body);
    // a record may be sent back as it was answered: the members that only the rules write count as read
    for (const name of Object.keys(kept ?? {})) Reflect.get(body as object, name);
    return values;
  };
  return { name, id, required, foundBy: new Set(), read: readBody } as unknown as Kind<Audited & Record<I, number> & Values<M> & Values<O>>;
}

/** A record of this kind: `type Tag = RecordOf<typeof tag>`. */
export type RecordOf<K> = K extends Kind<infer T> ? T : never;
