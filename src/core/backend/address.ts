export type QueryValue = string | number | boolean | null | undefined | readonly (string | number)[];
export type Query = Record<string, QueryValue>;

/** Encodes what would change an address; "," ":" and "-" of ids and dates stay readable. */
const encode = (value: QueryValue) =>
  encodeURIComponent(Array.isArray(value) ? value.join(',') : String(value ?? ''))
    .replaceAll('%2C', ',')
    .replaceAll('%3A', ':');

/** A piece of a path; a text from outside can't leave its place in the address. */
export const piece = (value: string | number) => encode(value).replace(/^\.+$/, (dots) => dots.replaceAll('.', '%2E'));

/** Joins a path and its query. A key with `undefined` is left out; every other value is sent, also 0, false and "". */
export function address(path: string, query: Query = {}): string {
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => `${key}=${encode(value)}`);
  return pairs.length ? `${path}?${pairs.join('&')}` : path;
}

/** For keys that are sent only when set: 0, false, null and "" count as not set. */
export const whenSet = <T extends QueryValue>(value: T) => (Array.isArray(value) ? (value.length ? value : undefined) : value || undefined);

/** These members of a filter, in this order, each when set. */
export const chosen = <T extends object, K extends keyof T & string>(filter: T, ...keys: K[]): Query =>
  Object.fromEntries(keys.map((key) => [key, whenSet(filter[key] as QueryValue)]));
