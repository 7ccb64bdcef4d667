import { garageUser } from './accounts';
import type { Call } from './call';
import { Refusal } from './errors';
import { kindsById } from './records';

/**
 * The kinds of record that a member names when it isn't called like their own id.
 * Longer names end in one of these or in such an id: "parent_order_id" names an order.
 */
const SPELLINGS: Record<string, string[]> = {
  customer_id: ['customer'],
  vehicle_id: ['vehicle'],
  vendor_id: ['vendor'],
  item_id: ['part', 'service'],
  assign_to: ['user'],
  assigned_to_user: ['user'],
  insurance_company_id: ['insurer'],
  amc_package_id: ['contract package'],
  customer_amc_package_id: ['contract'],
  check_list_id: ['checklist'],
  parent_id: ['category'],
  // numbers and texts that people read, no ids
  external_order_id: [],
  obfuscated_order_id: [],
};

function kindsNamed(member: string): string[] {
  const [, ...rest] = member.split('_');
  return SPELLINGS[member] ?? kindsById[member] ?? (rest.length > 1 ? kindsNamed(rest.join('_')) : []);
}

const known = new Map<string, string[]>();
function kindsOf(member: string): string[] {
  const found = known.get(member) ?? kindsNamed(member.replace(/s$/, ''));
  known.set(member, found);
  return found;
}

function check(call: Call, kinds: string[], id: number): void {
  const record = call.store.origin(id);
  if (record && !kinds.includes(record.kind)) return;
  const garages = record?.kind === garageUser.name ? call.store.get(garageUser, id)!.garages : [record?.garage_id];
  // what is deleted harms nobody; an id that isn't given yet would name somebody's next record
  const isOurs = record ? garages?.some((garage) => !garage || call.reach.includes(garage)) : id <= call.store.lastId();
  if (!isOurs && id !== call.user.user_id) throw new Refusal(`No ${kinds.join(' or ')} with the id ${id}`, 404);
}

/** Refuses values that name, however deep inside, a record which the request may not touch. */
export function checkLinks(call: Call, values: unknown, within = ''): void {
  if (typeof values !== 'object' || !values) return;
  for (const [key, value] of Object.entries(values)) {
    // an entry of "services" calls its service just "id"
    const member = Array.isArray(values) ? within : key === 'id' && within ? `${within.replace(/s?(_json)?$/, '')}_id` : key;
    if (typeof value === 'object') checkLinks(call, value, member);
    else if (Number(value) > 0 && kindsOf(member).length) check(call, kindsOf(member), Number(value));
  }
}
