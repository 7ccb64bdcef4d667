import { GarageUser } from './accounts';
import type { Call } from './call';
import { UntranslatedRefusal } from './errors';
import { recordTypesById } from './records';

/**
 * The record types that a member refers to, if it isn't named like their id. Longer names are matched by their ending: "parent_order_id"
 * refers to an order.
 */
const TYPES_BY_MEMBER: Record<string, string[]> = {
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
  // these don't refer to records: they come from users or other systems, or are positions in fixed lists
  external_id: [],
  external_order_id: [],
  obfuscated_order_id: [],
  reference_id: [],
  transaction_id: [],
  rack_id: [],
  vm_template_id: [],
  class_id: [],
};

function findTypes(member: string): string[] | undefined {
  const [, ...rest] = member.split('_');
  return TYPES_BY_MEMBER[member] ?? recordTypesById[member] ?? (rest.length > 1 ? findTypes(rest.join('_')) : undefined);
}

/** The record types that a member refers to: none, or "any" for an unknown id. */
function typesOf(member: string): string[] | 'any' {
  const value = member.replace(/s$/, '');
  return findTypes(value) ?? (value.endsWith('_id') ? 'any' : []);
}

function checkId(call: Call, types: string[] | 'any', id: number): void {
  const record = call.store.origin(id);
  if (record && types !== 'any' && !types.includes(record.kind)) return;
  // an id of a deleted record is harmless, but one that isn't assigned yet would later refer to somebody's new record
  const isDeleted = !record && (types === 'any' || id <= call.store.lastId());
  const garages = record?.kind === GarageUser.name ? call.store.get(GarageUser, id)!.garages : [record?.garage_id];
  const isAccessible = record && garages?.some((garage) => !garage || call.reach.includes(garage));
  if (!isDeleted && !isAccessible && id !== call.user.user_id) throw new UntranslatedRefusal(`No record with the id ${id}`, 404);
}

/** Refuses ids of records that the request may not access, at any depth of the values. */
export function checkLinks(call: Call, values: unknown, parent = ''): void {
  if (typeof values !== 'object' || !values) return;
  for (const [key, value] of Object.entries(values)) {
    // in an entry of "services", "id" is a service's id
    const member = Array.isArray(values) ? parent : key === 'id' && parent ? `${parent.replace(/s?(_json)?$/, '')}_id` : key;
    if (typeof value === 'object') checkLinks(call, value, member);
    else if (Number(value) > 0 && typesOf(member).length) checkId(call, typesOf(member), Number(value));
  }
}
