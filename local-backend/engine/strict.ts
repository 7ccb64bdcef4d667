import type { Call } from './call';
import { Refusal } from './errors';
import { asText, type Audited, type RecordType } from './records';

const STAMPS = ['garage_id', 'garage_ids', 'created_at', 'created_by', 'created_by_name', 'updated_at', 'updated_by', 'updated_by_name'];

/**
 * For tests: refuses a request with a member that no rule has read, because its name is misspelt or it shouldn't be sent. Members that are
 * also in the path or the response are allowed.
 */
export function strictly(rule: (call: Call) => unknown, call: Call): unknown {
  const { body, unread } = watch(call.body);
  const answer = rule({ ...call, body, strict: true });
  const slips = unread().filter((place) => !STAMPS.includes(place.at(-1)!) && !isNamed(answer, place) && !isNamed(call.params, place));
  if (slips.length) throw new Refusal(`Nobody reads these members: ${slips.map((place) => place.join('.')).join(', ')}`);
  return answer;
}

/** Record types that only the user they belong to can change. */
const OWN = ['activity log'];

/** Ids, which identify a record and never change. */
const isName = (member: string) => /(^|_)ids?$|^uuid$/.test(member);

/**
 * For tests: refuses a request that sends unchanged members along with changed ones, because they would overwrite what a colleague has
 * stored in the meantime. Allowed if the request includes the record's `updated_at`, which detects such conflicts, or null if the user has
 * chosen to overwrite.
 */
export function checkTyped<T extends Audited>(call: Call, recordType: RecordType<T>, stored: T, changes: Partial<T>): void {
  const sent = [call.body].flat().find((item) => isSentOf(call, recordType, stored, item as Partial<T>)) as Partial<T> | undefined;
  if (!call.screen || !sent || 'updated_at' in sent || OWN.includes(recordType.name)) return;
  const members = Object.keys(sent).filter((name) => name in changes && !isName(name)) as (keyof T & string)[];
  const brought = members.filter((name) => asText(changes[name]) && asText(changes[name]) === asText(stored[name]));
  // a request without changes overwrites nothing, and one with only changes is correct
  if (!brought.length || brought.length === members.length) return;
  throw new Refusal(`${recordType.name}: ${brought.join(', ')} came back as stored, without the updated_at of when that was read`);
}

const isSentOf = <T extends Audited>({ params }: Call, { id }: RecordType<T>, stored: T, sent?: Partial<T>) =>
  typeof sent === 'object' && !!sent && Number(params['id'] ?? params['g'] ?? sent[id as keyof T]) === stored[id as keyof T];

/**
 * Wraps the body to record which members are read. Objects of which no member was read are ignored, because their request isn't implemented
 * yet.
 */
function watch(sent: unknown): { body: unknown; unread: () => string[][] } {
  const records: { place: string[]; names: string[]; read: Set<string> }[] = [];
  const follow = (value: unknown, place: string[]): unknown => {
    if (typeof value !== 'object' || value === null) return value;
    const members = new Map<string | symbol, unknown>();
    const read = new Set<string>();
    if (!Array.isArray(value)) records.push({ place, names: Object.keys(value), read });
    return new Proxy(value, {
      get(target, name) {
        read.add(String(name));
        if (!members.has(name)) members.set(name, follow(Reflect.get(target, name), [...place, String(name)]));
        return members.get(name);
      },
    });
  };
  const body = follow(sent, []);
  const unread = () =>
    records.flatMap(({ place, names, read }) =>
      names.some((name) => read.has(name)) ? names.filter((name) => !read.has(name)).map((name) => [...place, name]) : [],
    );
  return { body, unread };
}

function isNamed(answer: unknown, place: string[]): boolean {
  const [name, ...rest] = place;
  if (typeof answer !== 'object' || answer === null || !(name! in answer)) return false;
  return !rest.length || isNamed((answer as Record<string, unknown>)[name!], rest);
}
