import { splitCompositeRoles } from '#core/session/roles';
import {
  atPresent,
  checkFounder,
  Garage,
  GarageUser,
  hasRole,
  INACTIVE,
  OWNER,
  reachOf,
  formerEmployeeMembers,
  SIGNED_OUT,
} from './engine/accounts';
import { fromHeadOffice, anyGarage, list, page, type Requests } from './engine/answers';
import { checkSeen, garageOf, idList, changedMembers, type Call } from './engine/call';
import { ACCESS_DENIED, Refusal, UntranslatedRefusal } from './engine/errors';
import { numbers, phoneDigits, read } from './engine/records';
import { timeAfter, utcNow } from './engine/times';
import { findByPhone, phoneOf, signOutDevices, signIns } from './sign-in';
import { endWork } from './work-logs';

/**
 * A user without internal members. The pass code opens a technician's page on a shared job board, so only users who run such a board may
 * read it.
 */
function userView({ garages = [], pass_code, ...stored }: GarageUser, call: Call) {
  const { former_garages: _garages, known_as: _details, former_roles: _roles, former_max_discount: _discount, ...user } = stored;
  const comparesCodes = hasRole(call.user, OWNER, 'GROUP_TECHNICIAN');
  return { ...user, garage_id: garages.join(',') || undefined, ...(comparesCodes && { pass_code }) };
}

const isAmong = (ids: readonly number[] = [], garages: readonly number[]) => ids.some((id) => garages.includes(id));

/**
 * A user as these garages may see them. Former colleagues are inactive and keep the details that they had then, even if another garage has
 * changed them.
 */
function asSeenBy(garageIds: readonly number[], user: GarageUser): GarageUser | undefined {
  if (isAmong(user.garages, garageIds)) return user;
  const { user_id, former_garages = [], known_as = [], former_roles: roles, former_max_discount: max_discount } = user;
  if (!isAmong(former_garages, garageIds)) return undefined;
  const existing = known_as.find(({ garage_id = 0 }) => garageIds.includes(garage_id)) ?? { ...user, roles, max_discount };
  return {
    ...read(formerEmployeeMembers, existing),
    user_id,
    is_active: false,
    garages: former_garages.filter((id) => garageIds.includes(id)),
  };
}

/** Includes former colleagues, because jobs, shifts and the history need their names. */
const colleagues = (call: Call, garageIds: readonly number[]) =>
  call.store.all(GarageUser).flatMap((user) => asSeenBy(garageIds, user) ?? []);

function findUser(call: Call, id: unknown): GarageUser {
  if (Number(id) === call.user.user_id) return call.user;
  const user = call.store.get(GarageUser, Number(id));
  const existing = user && asSeenBy(call.reach, user);
  if (!existing) throw new UntranslatedRefusal(`No user with the id ${String(id)}`, 404);
  return existing;
}

/** The complete record, which changes are applied to. */
function findStored(call: Call, id: unknown): GarageUser {
  const existing = findUser(call, id);
  return existing === call.user ? existing : call.store.get(GarageUser, existing.user_id)!;
}

function saveUser(call: Call, user: GarageUser, changes: Partial<GarageUser>) {
  const updated_at = timeAfter(user.updated_at);
  const changed = { ...user, ...changes, updated_at, updated_by: call.user.user_id, updated_by_name: call.user.display_name };
  call.store.save(GarageUser, changed);
  return userView(asSeenBy(call.reach, changed) ?? changed, call);
}

/** Refuses changes to users who also work in other garages, because changing an account makes it possible to sign in as its owner. */
function checkEmployer({ garages = [] }: GarageUser, garageIds: number[]): void {
  if (!garages.every((id) => garageIds.includes(id))) throw new Refusal('This person also works in a garage that is not yours');
}

/** Adds a user to the garage. If the phone number already has an account, that user joins the garage. */
function createUser(call: Call) {
  const { first_name = '', last_name = '', ...rest } = GarageUser.read(call.body);
  const input = { display_name: `${first_name} ${last_name}`.trim(), first_name, last_name, ...rest };
  if (!phoneDigits(input.mobile_number)) throw new Refusal('Please enter mobile number');
  // users without roles count as owners
  if (!input.roles) throw new Refusal('Please select at least one role to proceed.');
  const { garage_group_id } = garageOf(call);
  const stored = findByPhone(call, input.mobile_number, input.country_phone_code);
  const existing = stored && atPresent(stored);
  if (!existing) {
    const stamps = { created_at: utcNow(), created_by: call.user.user_id };
    const added = call.store.add(GarageUser, { is_active: true, ...input, garages: call.garage_ids, garage_group_id, ...stamps });
    signOutDevices(call, added, SIGNED_OUT);
    return userView(added, call);
  }
  checkEmployer(existing, reachOf(call.store, call.user, 'group'));
  // this user would keep their current roles, although the owner has entered others
  if (call.garage_ids.every((id) => existing.garages?.includes(id))) throw new Refusal('A staff member already has this mobile number');
  const garages = [...new Set([...(existing.garages ?? []), ...call.garage_ids])];
  if (existing.garages?.length) return saveUser(call, existing, { garages });
  // before a garage adds a number, somebody else may have signed in with it through a code sent to their own email address
  signOutDevices(call, existing, SIGNED_OUT);
  return saveUser(call, existing, { is_active: true, email: undefined, ...input, garages, garage_group_id });
}

/**
 * Frees the phone number that a user gets. After a typing error, somebody may have signed in with it: such an account is deleted if it
 * never belonged to a garage.
 */
function freeNumber(call: Call, { user_id, mobile_number, country_phone_code }: GarageUser): void {
  const other = findByPhone(call, mobile_number, country_phone_code);
  if (!other || other.user_id === user_id) return;
  if (other.garages?.length || other.former_garages?.length) throw new Refusal('This mobile number belongs to another user');
  signOutDevices(call, other, SIGNED_OUT);
  call.store.remove(other.user_id);
}

// users can't change these for themselves
const GRANTED = ['roles', 'max_discount', 'is_active'] as const;

const isOwner = (user: GarageUser) => user.is_active !== false && hasRole(user, OWNER);

/** Refuses a change that would leave a garage without an owner. */
function checkOwners(call: Call, before: GarageUser, after: GarageUser): void {
  if (!isOwner(before) || isOwner(after)) return;
  const others = (id: number) => colleagues(call, [id]).filter((user) => user.user_id !== before.user_id);
  if (!(before.garages ?? []).every((id) => others(id).some(isOwner))) throw new Refusal('A garage needs at least one owner');
}

/**
 * Changes to a former colleague. The name and phone number may have changed since, so unchanged details in the form don't overwrite them.
 */
function changesToFormerColleague(call: Call, { user_id, known_as = [] }: GarageUser, input: Partial<GarageUser>): Partial<GarageUser> {
  const previous = findUser(call, user_id);
  const [garage_id] = previous.garages!;
  if (!input.is_active) return { known_as: [{ garage_id, ...read(formerEmployeeMembers, { ...previous, ...input }) }, ...known_as] };
  const { roles: _roles, max_discount: _most, ...person } = previous;
  return { ...changedMembers(input, person), garages: call.garage_ids, garage_group_id: garageOf(call).garage_group_id };
}

function updateUser(call: Call) {
  const stored = findStored(call, read(numbers('user_id'), call.body).user_id);
  const input = GarageUser.read(call.body);
  const isOwn = stored === call.user;
  const isHere = isOwn || isAmong(stored.garages, call.reach);
  // a former colleague who has also left the next garage can come back
  const user = isHere ? stored : atPresent(stored);
  const isRehired = !isHere && input.is_active === true;
  // if they stay inactive, only the details that this garage remembers are changed
  if (!isOwn && (isHere || isRehired)) checkEmployer(user, call.reach);
  const changes = isHere ? input : changesToFormerColleague(call, user, input);
  const granted = GRANTED.some((member) => member in changes && (changes[member] ?? '') !== (user[member] ?? ''));
  if (!hasRole(call.user, OWNER) && (granted || !isOwn)) throw new Refusal(ACCESS_DENIED);
  checkSeen(user, call.body as GarageUser);
  const after = { ...user, ...changes };
  if ((user.roles || isRehired) && !after.roles) throw new Refusal('Please select at least one role to proceed.');
  checkOwners(call, user, after);
  freeNumber(call, after);
  const isOff = after.is_active === false;
  if (isOff || phoneOf(after) !== phoneOf(user)) signOutDevices(call, after, isOff ? INACTIVE : SIGNED_OUT);
  // otherwise the running work would block the next garage, which can't end it
  if (isOff) endWork(call, user.user_id);
  return saveUser(call, user, changes);
}

function splitRoles(call: Call) {
  const user = findStored(call, call.params['user_id']);
  if (!hasRole(call.user, OWNER) && user.user_id !== call.user.user_id) throw new Refusal(ACCESS_DENIED);
  saveUser(call, user, { roles: splitCompositeRoles((user.roles ?? '').split(',')).join(',') });
}

/** Makes the founder of a new garage its owner. If others work there already, only they can add users. */
function signUp(call: Call) {
  const { user } = call;
  checkFounder(user);
  const garage = call.store.get(Garage, call.garage_ids[0]!);
  if (!garage || garage.created_by !== user.user_id) throw new Refusal(ACCESS_DENIED);
  const others = colleagues(call, [garage.garage_id]).filter(({ user_id }) => user_id !== user.user_id);
  if (others.some(({ is_active }) => is_active !== false)) throw new Refusal(ACCESS_DENIED);
  const garages = [...new Set([...(user.garages ?? []), garage.garage_id])];
  const roles = [...new Set([...(user.roles || OWNER).split(','), OWNER])].join(',');
  // as in `createUser`, for the same reason
  if (!user.garages?.length) signOutDevices(call, user, SIGNED_OUT);
  saveUser(call, user, { is_active: true, garages, roles, garage_group_id: user.garage_group_id ?? garage.garage_group_id });
}

export const users: Requests = {
  ...signIns,
  'GET customer/garage/user': (call) =>
    call.query['user_id']
      ? userView(findUser(call, call.query['user_id']), call)
      : colleagues(call, call.garage_ids).map((user) => userView(user, call)),
  'GET customer/garage/user/all': list((call) => idList(call.query['garage_user_ids']).map((id) => findUser(call, id)), userView),
  'GET customer/garage/user/multi/garage': fromHeadOffice(
    page(
      'content',
      (call) => colleagues(call, call.garage_ids),
      (user, call) => ({ ...userView(user, call), pass_code: undefined }),
    ),
  ),
  'POST users': createUser,
  'PUT customer/garage/user/update': updateUser,
  'PUT customer/garage/user/roles/:user_id': splitRoles,
  'POST user_token/sign_up': anyGarage(signUp),
};
