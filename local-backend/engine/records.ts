import { UntranslatedRefusal } from './errors';
import { toUtc } from './times';

/** Reads one member of a request body. Not called for missing members and null. */
export type Reader<T> = (value: unknown, name: string) => T | undefined;
export type Members = Record<string, Reader<unknown>>;
export type Values<M extends Members> = { -readonly [K in keyof M]?: NonNullable<ReturnType<M[K]>> };

/** Converts a value to text, for comparisons. Null and undefined give an empty text. */
export const asText = (value: unknown): string => (value == null ? '' : typeof value === 'string' ? value : JSON.stringify(value));

/** Normalizes a name for comparison, ignoring case and surrounding spaces. */
export const plain = (value: unknown) => asText(value).trim().toLowerCase();

export const digits = (value: unknown) => asText(value).replace(/\D/g, '');
/** The digits of a phone number without leading zeros, for comparison. */
export const phoneDigits = (value: unknown) => digits(value).replace(/^0+/, '');

export const text: Reader<string> = asText;
export const flag: Reader<boolean> = (value) => value === true || value === 1 || value === '1' || value === 'true';
export const time: Reader<string> = (value) => (value === '' ? undefined : toUtc(String(value)));
/** A member that is stored without checks. */
export const anything: Reader<unknown> = (value) => value;

export const number: Reader<number> = (value, name) => {
  if (value === '') return undefined;
  const read = Number(value);
  if (!Number.isFinite(read)) throw new UntranslatedRefusal(`${name} must be a number`);
  return read;
};

/** An amount of money that can't be negative. */
export const amount: Reader<number> = (value, name) => {
  const read = number(value, name);
  if (read !== undefined && read < 0) throw new UntranslatedRefusal(`${name} must not be negative`);
  return read;
};

type Words<Names extends string> = Names extends `${infer First} ${infer Rest}` ? First | Words<Rest> : Names;
const allOf =
  <T>(reader: Reader<T>) =>
  <Names extends string>(names: Names) =>
    Object.fromEntries(names.split(' ').map((name) => [name, reader])) as Record<Words<Names>, Reader<T>>;
// these declare several members of the same type, with their names in one text: `...texts('tag_name tag_color')`
export const texts = allOf(text);
export const numbers = allOf(number);
export const amounts = allOf(amount);
export const flags = allOf(flag);
export const times = allOf(time);
/** Members that clients may send but that aren't stored. */
export const ignored = allOf(() => undefined);

export const record =
  <M extends Members>(members: M): Reader<Values<M>> =>
  (value) =>
    read(members, value);

export const listOf =
  <T>(reader: Reader<T>): Reader<T[]> =>
  (value, name) => {
    if (!Array.isArray(value)) throw new UntranslatedRefusal(`${name} must be a list`);
    return value.map((entry) => reader(entry, name)).filter((entry) => entry !== undefined);
  };

/** Reads the known members of a body and converts each to its type. Null deletes a value. */
export function read<M extends Members>(members: M, body: unknown): Values<M> {
  if (typeof body !== 'object' || body === null || Array.isArray(body)) throw new UntranslatedRefusal('The request has no readable body');
  const input = body as Record<string, unknown>;
  const existing = Object.keys(members).filter((name) => input[name] !== undefined);
  return Object.fromEntries(
    existing.map((name) => [name, input[name] === null ? undefined : members[name]!(input[name], name)]),
  ) as Values<M>;
}

/** Members that every stored record has. Only the service sets them. */
export interface Audited {
  garage_id?: number;
  created_at?: string;
  created_by?: number;
  created_by_name?: string;
  updated_at?: string;
  updated_by?: number;
  updated_by_name?: string;
}

export interface RecordType<T> {
  name: string;
  id: keyof T & string;
  required: (keyof T & string)[];
  /** The members by which records can be searched. `addToIndex` adds more. */
  foundBy: Set<keyof T & string>;
  read(body: unknown): Partial<T>;
  /** Never set. The compiler compares it with that of `StoresAll`. */
  members?: { [M in keyof T]-?: true };
}

/**
 * A record type that has all members of what the app sends. `Tag = defineRecord(…) satisfies StoresAll<app.GarageTag>` no longer compiles
 * once the app sends a member that the service wouldn't store.
 */
export interface StoresAll<Sent> {
  members?: { [M in keyof Sent]-?: true };
}

/** The record types by the name of their id member. A member with such a name refers to one of them in any record. */
export const recordTypesById: Record<string, string[]> = {};

/**
 * Declares a record type: the member with its id, the members that requests may write, those that only the service writes, and those that
 * are required.
 *
 * Records are stored by the type's name and by those of their members. If one of them is changed, existing garages lose these records or
 * values.
 *
 * In tests, a request is refused if its body has a member that is neither read nor part of the response. If clients may send a member that
 * isn't stored, declare it as `ignored('its name')`.
 */
export function defineRecord<I extends string, M extends Members, O extends Members = Record<never, never>>(
  name: string,
  id: I,
  written: M,
  kept?: O,
  required: (keyof (M & O) & string)[] = [],
): RecordType<Audited & Record<I, number> & Values<M> & Values<O>> {
  if (id !== 'id') (recordTypesById[id] ??= []).push(name);
  const readBody = (body: unknown) => {
    const values = read(written, body);
    // clients may send back a record as they received it, including members that only the service writes
    for (const name of Object.keys(kept ?? {})) Reflect.get(body as object, name);
    return values;
  };
  return { name, id, required, foundBy: new Set(), read: readBody } as unknown as RecordType<
    Audited & Record<I, number> & Values<M> & Values<O>
  >;
}

/** The record's type: `type Tag = RecordOf<typeof Tag>`. */
export type RecordOf<K> = K extends RecordType<infer T> ? T : never;
