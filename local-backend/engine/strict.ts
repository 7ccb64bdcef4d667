import type { Call } from './call';
import { UntranslatedRefusal } from './errors';
import { asText, type Audited, type RecordType } from './records';

const STAMPS = ['garage_id', 'garage_ids', 'created_at', 'created_by', 'created_by_name', 'updated_at', 'updated_by', 'updated_by_name'];

/**
 * For tests: refuses a request with a member that no handler has read, because its name is misspelt or it shouldn't be sent. Members that are
 * also in the path or the response are allowed.
 */
export function strictly(handler: (call: Call) => unknown, call: Call): unknown {
  const { body, unread } = watch(call.body);
  const response = handler({ ...call, body, strict: true });
  const unreadMembers = unread().filter(
    (path) => !STAMPS.includes(path.at(-1)!) && !isIncluded(response, path) && !isIncluded(call.params, path),
  );
  if (unreadMembers.length) throw new UntranslatedRefusal(`Unknown members: ${unreadMembers.map((path) => path.join('.')).join(', ')}`);
  return response;
}

/** Record types that only the user they belong to can change. */
const PERSONAL = ['activity log'];

/** Ids, which identify a record and never change. */
const isId = (member: string) => /(^|_)ids?$|^uuid$/.test(member);

/**
 * For tests: refuses a request that sends unchanged members along with changed ones, because they would overwrite what a colleague has
 * stored in the meantime. Allowed if the request includes the record's `updated_at`, which detects such conflicts, or null if the user has
 * chosen to overwrite.
 */
export function checkTyped<T extends Audited>(call: Call, recordType: RecordType<T>, stored: T, changes: Partial<T>): void {
  const sent = [call.body].flat().find((item) => isRequestFor(call, recordType, stored, item as Partial<T>)) as Partial<T> | undefined;
  if (!call.screen || !sent || 'updated_at' in sent || PERSONAL.includes(recordType.name)) return;
  const members = Object.keys(sent).filter((name) => name in changes && !isId(name)) as (keyof T & string)[];
  const unchanged = members.filter((name) => asText(changes[name]) && asText(changes[name]) === asText(stored[name]));
  // a request without changes overwrites nothing, and one with only changes is correct
  if (!unchanged.length || unchanged.length === members.length) return;
  throw new UntranslatedRefusal(
    `${recordType.name}: ${unchanged.join(', ')} came back as stored, without the updated_at of when that was read`,
  );
}

const isRequestFor = <T extends Audited>({ params }: Call, { id }: RecordType<T>, stored: T, sent?: Partial<T>) =>
  typeof sent === 'object' && !!sent && Number(params['id'] ?? params['g'] ?? sent[id as keyof T]) === stored[id as keyof T];

/**
 * Wraps the body to record which members are read. Objects of which no member was read are ignored, because their request isn't implemented
 * yet.
 */
function watch(sent: unknown): { body: unknown; unread: () => string[][] } {
  const records: { path: string[]; names: string[]; read: Set<string> }[] = [];
  const wrap = (value: unknown, path: string[]): unknown => {
    if (typeof value !== 'object' || value === null) return value;
    const members = new Map<string | symbol, unknown>();
    const read = new Set<string>();
    if (!Array.isArray(value)) records.push({ path, names: Object.keys(value), read });
    return new Proxy(value, {
      get(target, name) {
        read.add(String(name));
        if (!members.has(name)) members.set(name, wrap(Reflect.get(target, name), [...path, String(name)]));
        return members.get(name);
      },
    });
  };
  const body = wrap(sent, []);
  const unread = () =>
    records.flatMap(({ path, names, read }) =>
      names.some((name) => read.has(name)) ? names.filter((name) => !read.has(name)).map((name) => [...path, name]) : [],
    );
  return { body, unread };
}

function isIncluded(response: unknown, path: string[]): boolean {
  const [name, ...rest] = path;
  if (typeof response !== 'object' || response === null || !(name! in response)) return false;
  return !rest.length || isIncluded((response as Record<string, unknown>)[name!], rest);
}
