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
  purchase_id: ['purchase order'],
  item_id: ['part', 'service'],
  assign_to: ['user'],
  assigned_to_user: ['user'],
  insurance_company_id: ['insurer'],
  package_id: ['service package'],
  amc_package_id: ['contract package'],
  customer_amc_package_id: ['contract'],
  check_list_id: ['checklist'],
  parent_id: ['category'],
  // these name no record: people and other systems write them, or they are places in fixed lists
  external_id: [],
  external_order_id: [],
  obfuscated_order_id: [],
  reference_id: [],
  transaction_id: [],
  rack_id: [],
  vm_template_id: [],
  class_id: [],
};

function kindsNamed(member: string): string[] | undefined {
  const [, ...rest] = member.split('_');
  return SPELLINGS[member] ?? kindsById[member] ?? (rest.length > 1 ? kindsNamed(rest.join('_')) : undefined);
}

/** Empty when the member names no record, "any" when it is an id of who knows what. */
function kindsOf(member: string): string[] | 'any' {
  const one = member.replace(/s$/, '');
  return kindsNamed(one) ?? (one.endsWith('_id') ? 'any' : []);
}

function check(call: Call, kinds: string[] | 'any', id: number): void {
  const record = call.store.origin(id);
  if (record && kinds !== 'any' && !kinds.includes(record.kind)) return;
  // a deleted record harms nobody; an id that isn't given yet would name somebody's next record
  const isGone = !record && (kinds === 'any' || id <= call.store.lastId());
  const garages = record?.kind === garageUser.name ? call.store.get(garageUser, id)!.garages : [record?.garage_id];
  const isOurs = record && garages?.some((garage) => !garage || call.reach.includes(garage));
  if (!isGone && !isOurs && id !== call.user.user_id) throw new Refusal(`No record with the id ${id}`, 404);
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
