import { MANAGEMENT_DASHBOARD } from '#core/session/roles';
import type { Handler } from './answers';
import { Refusal, UntranslatedRefusal } from './errors';
import { flags, ignored, defineRecord, listOf, number, numbers, read, record, text, texts, times, type RecordOf } from './records';
import type { Store } from './store';
import { addHours, utcNow } from './times';

export const Garage = defineRecord(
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
    ...numbers('garage_group_id group_id message_credits'),
    ...flags('head_office'),
    ...times('part_issuance_enabled_date'),
  },
  ['garage_name'],
);
export type Garage = RecordOf<typeof Garage>;

/** What a garage keeps about employees who have left. */
export const formerEmployeeMembers = {
  ...texts('display_name first_name last_name mobile_number country_phone_code profile_pic roles'),
  max_discount: number,
};

/** A person who works in one or several garages and signs in with a mobile number. */
export const GarageUser = defineRecord(
  'user',
  'user_id',
  {
    ...texts('first_name last_name display_name mobile_number country_phone_code email pass_code profile_pic language_code'),
    ...numbers('max_discount'),
    ...flags('is_active'),
    ...ignored('user_type'),
    roles: (value) => (Array.isArray(value) ? value.join(',') : text(value, 'roles')),
  },
  {
    garages: listOf(number),
    garage_group_id: number,
    former_garages: listOf(number),
    // the latest first
    known_as: listOf(record({ garage_id: number, ...formerEmployeeMembers })),
    // for employees who left before `known_as` existed
    former_roles: text,
    former_max_discount: number,
  },
);
export type GarageUser = RecordOf<typeof GarageUser>;

/**
 * The user as they are now. A deactivated employee belongs to no garage. When another garage hires them, it doesn't see their previous
 * roles, nor the email address, to which sign-in codes are sent. The previous garage keeps its copy in `known_as`.
 */
export function atPresent(user: GarageUser): GarageUser {
  if (user.is_active !== false) return user;
  const { garages = [], former_garages = [], known_as = [], roles: _roles, max_discount: _most, ...person } = user;
  const formerGarages = [...new Set([...former_garages, ...garages])];
  const currentDetails = garages.map((garage_id) => ({ garage_id, ...read(formerEmployeeMembers, user) }));
  const cleared = { email: undefined, pass_code: undefined, garage_group_id: undefined };
  return { ...person, ...cleared, garages: [], former_garages: formerGarages, known_as: [...currentDetails, ...known_as] };
}

/** The session of a device. `ended` is the reason, if somebody else has signed it out. */
export const Session = defineRecord('session', 'session_id', {}, { ...texts('token ended'), user_id: number, ...times('used_at') });
const IDLE_DAYS = 30;
export const INACTIVE = 'Inactive User';
export const SIGNED_OUT = 'Signed out by the garage';

/** The user of an access token. A session expires after a month without requests. */
export function findSignedInUser(store: Store, token: string | undefined): GarageUser {
  const [existing] = store.all(Session, { token });
  const user = existing && store.get(GarageUser, existing.user_id!);
  const isIdleFor = (days: number) => addHours(existing?.used_at ?? '1970-01-01T00:00:00', 24 * days) < utcNow();
  if (existing?.ended) throw new UntranslatedRefusal(existing.ended, existing.ended === INACTIVE ? 403 : 401);
  if (!user || isIdleFor(IDLE_DAYS)) throw new UntranslatedRefusal('Unauthorized', 401);
  if (isIdleFor(1)) store.save(Session, { ...existing, used_at: utcNow() });
  return atPresent(user);
}

export const OWNER = 'GARAGE_OWNER';
/** Whether the user has one of the roles. Accounts without roles are old ones and belong to owners, unless the user works in no garage. */
export const hasRole = ({ garages, roles }: GarageUser, ...required: string[]) =>
  !!garages?.length && (roles || OWNER).split(',').some((role) => required.includes(role));

/**
 * Only owners can open another garage. Roles apply to all garages of a user, so an employee would become owner of the employer's garage as
 * well.
 */
export function checkFounder(user: GarageUser): void {
  if (user.garages?.length && !hasRole(user, OWNER))
    throw new Refusal('You already work in a garage. Only owners can register another one.');
}

/**
 * The ids of the garages whose records a user can access: the user's own, with `group` also the other branches of their groups, with
 * `headed` only of groups whose head office the user manages.
 */
export function reachOf(store: Store, user: GarageUser, reach?: Handler['reach']): number[] {
  const { garages = [] } = user;
  const isManager = hasRole(user, OWNER, MANAGEMENT_DASHBOARD);
  const ownGarages = garages
    .flatMap((id) => store.get(Garage, id) ?? [])
    .filter(({ head_office }) => reach === 'group' || (reach === 'headed' && isManager && head_office));
  if (!ownGarages.length) return garages;
  const groups = ownGarages.map(({ garage_group_id }) => garage_group_id);
  const branches = store.all(Garage).filter(({ garage_group_id }) => groups.includes(garage_group_id));
  return [...new Set([...garages, ...branches.map(({ garage_id }) => garage_id)])];
}
