import { flags, kind, listOf, number, numbers, text, texts, times, type RecordOf } from './records';
import type { Store } from './store';

export const garage = kind(
  'garage',
  'garage_id',
  {
    ...texts('uuid garage_name owner_name type mobile_number email website logo_url address street additional_street'),
    ...texts('building_number additional_number neighbourhood city state pin geo_coordinates google_mybusiness_link'),
    ...texts('country_code currency_code language_code time_zone remark tax_number group_tax_number estimate_terms'),
    ...texts('invoice_terms st st_number vat vat_number'),
    ...flags('active is_tax_applicable is_st_applicable is_vat_applicable inventory_enabled part_issuance_enabled'),
  },
  {
    ...numbers('garage_group_id group_id'),
    ...flags('head_office'),
    ...times('part_issuance_enabled_date'),
  },
);
export type Garage = RecordOf<typeof garage>;

/** A person who works in one or several garages; signs in with the mobile number. */
export const garageUser = kind(
  'user',
  'user_id',
  {
    ...texts('first_name last_name display_name mobile_number country_phone_code email pass_code profile_pic language_code'),
    ...numbers('max_discount'),
    ...flags('is_active'),
    roles: (value) => (Array.isArray(value) ? value.join(',') : text(value, 'roles')),
  },
  { garages: listOf(number), garage_group_id: number },
);
export type GarageUser = RecordOf<typeof garageUser>;

/** A signed-in device. */
export const session = kind('session', 'session_id', {}, { token: text, user_id: number });
export const OWNER = 'GARAGE_OWNER';
export const hasRole = (user: GarageUser, ...roles: string[]) => (user.roles ?? '').split(',').some((role) => roles.includes(role));

/** The garages whose records a user may touch; with `group` also their sister branches. */
export function reachOf(store: Store, { garages = [] }: GarageUser, group: boolean): number[] {
  if (!group) return garages;
  const groups = garages.map((id) => store.get(garage, id)?.garage_group_id);
  return store.all(garage).flatMap(({ garage_id, garage_group_id }) => (groups.includes(garage_group_id) ? [garage_id] : []));
}
