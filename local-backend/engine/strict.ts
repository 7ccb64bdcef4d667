import type { Call } from './call';
import { Refusal } from './errors';
import { asText, type Audited, type Kind } from './records';

const STAMPS = ['garage_id', 'garage_ids', 'created_at', 'created_by', 'created_by_name', 'updated_at', 'updated_by', 'updated_by_name'];

/**
 * Answers a request of a test and refuses it when its body holds a member that nobody read: the client misspelt it, or sent more than
 * it was asked for. What the address or the answer names may be repeated.
 */
export function strictly(rule: (call: Call) => unknown, call: Call): unknown {
  const { body, unread } = watch(call.body);
  const answer = rule({ ...call, body, strict: true });
  const slips = unread().filter((place) => !STAMPS.includes(place.at(-1)!) && !isNamed(answer, place) && !isNamed(call.params, place));
  if (slips.length) throw new Refusal(`Nobody reads these members: ${slips.map((place) => place.join('.')).join(', ')}`);
  return answer;
}

/** Kinds of records that nobody changes but whoever they are about. */
const OWN = ['activity log'];

/** They say which record is meant, or belong to it for good. */
const isName = (member: string) => /(^|_)ids?$|^uuid$/.test(member);

/**
 * Refuses in a test what a page changes along with members that it had only read: they come back as they are stored, and take the place of
 * what a colleague stores meanwhile. Who names the record's `updated_at` is refused then; null says that the user wants to replace it.
 */
export function checkTyped<T extends Audited>(call: Call, kind: Kind<T>, stored: T, changes: Partial<T>): void {
  const sent = [call.body].flat().find((one) => isSentOf(call, kind, stored, one as Partial<T>)) as Partial<T> | undefined;
  if (!call.screen || !sent || 'updated_at' in sent || OWN.includes(kind.name)) return;
  const members = Object.keys(sent).filter((name) => name in changes && !isName(name)) as (keyof T & string)[];
  const brought = members.filter((name) => asText(changes[name]) && asText(changes[name]) === asText(stored[name]));
  // who changes nothing takes nothing away
  if (!brought.length || brought.length === members.length) return;
  throw new Refusal(`${kind.name}: ${brought.join(', ')} came back as stored, without the updated_at of when that was read`);
}

const isSentOf = <T extends Audited>({ params }: Call, { id }: Kind<T>, stored: T, sent?: Partial<T>) =>
  typeof sent === 'object' && !!sent && Number(params['id'] ?? params['g'] ?? sent[id as keyof T]) === stored[id as keyof T];

/** The body, and the places in it that weren't looked at. A record that nobody opened at all is no slip: its request isn't built yet. */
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
