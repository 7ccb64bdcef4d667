export type QueryValue = string | number | boolean | null | undefined | readonly (string | number)[];
export type Query = Record<string, QueryValue>;

/** Escapes the characters that have a meaning in URLs. "," and ":" stay, so that lists and times are readable. */
const encode = (value: QueryValue) =>
  encodeURIComponent(Array.isArray(value) ? value.join(',') : String(value ?? ''))
    .replaceAll('%2C', ',')
    .replaceAll('%3A', ':');

/** Encodes a value as a single segment of a path. A value such as "../users" can't lead to another path. */
export const pathSegment = (value: string | number) => encode(value).replace(/^\.+$/, (dots) => dots.replaceAll('.', '%2E'));

/** Appends a query to a path. Keys with the value `undefined` are left out; 0, false and "" are sent. */
export function withQuery(path: string, query: Query = {}): string {
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => `${key}=${encode(value)}`);
  return pairs.length ? `${path}?${pairs.join('&')}` : path;
}

/** Returns undefined for 0, false, null, "" and empty lists, so that `withQuery` leaves the key out. */
export const whenSet = <T extends QueryValue>(value: T) => (Array.isArray(value) ? (value.length ? value : undefined) : value || undefined);

/** Returns the members `keys` of a filter as a query, in this order, without those that aren't set. */
export const pickWhenSet = <T extends object, K extends keyof T & string>(filter: T, ...keys: K[]): Query =>
  Object.fromEntries(keys.map((key) => [key, whenSet(filter[key] as QueryValue)]));
