import { singleRoles } from '#core/session/roles';
import { checkFounder, garage, garageUser, hasRole, OWNER, reachOf, type GarageUser } from './engine/accounts';
import { fromHeadOffice, anyGarage, list, page, type Requests } from './engine/answers';
import { checkSeen, garageOf, idList, type Call } from './engine/call';
import { ACCESS_DENIED, Refusal } from './engine/errors';
import { phoneDigits } from './engine/records';
import { timeAfter, utcNow } from './engine/times';
import { byPhone, signIns } from './sign-in';

/** A pass code opens the technician's page on a job board that several share: only who runs such a board may read it. */
function userView({ garages = [], pass_code, ...user }: GarageUser, call: Call) {
  const comparesCodes = hasRole(call.user, OWNER, 'GROUP_TECHNICIAN');
  return { ...user, garage_id: garages.join(',') || undefined, ...(comparesCodes && { pass_code }) };
}

const colleagues = (call: Call, garages: number[]) =>
  call.store.all(garageUser).filter((user) => user.garages?.some((id) => garages.includes(id)));

function findUser(call: Call, id: unknown): GarageUser {
  const user = call.store.get(garageUser, Number(id));
  const known = user && (user.user_id === call.user.user_id || user.garages?.some((garage_id) => call.reach.includes(garage_id)));
  if (!known) throw new Refusal(`No user with the id ${String(id)}`, 404);
  return user;
}

function save(call: Call, user: GarageUser, changes: Partial<GarageUser>) {
  const updated_at = timeAfter(user.updated_at);
  const changed = { ...user, ...changes, updated_at, updated_by: call.user.user_id, updated_by_name: call.user.display_name };
  call.store.save(garageUser, changed);
  return userView(changed, call);
}

/** Whoever changes an account can sign in as its owner: nobody does so for people who also work for others. */
function checkEmployer({ garages = [] }: GarageUser, own: number[]): void {
  if (!garages.every((id) => own.includes(id))) throw new Refusal('This person also works in a garage that is not yours');
}

/** A number that signs in already is that person: the garage joins the ones they work in. */
function createUser(call: Call) {
  const { first_name = '', last_name = '', ...rest } = garageUser.read(call.body);
  const given = { display_name: `${first_name} ${last_name}`.trim(), first_name, last_name, ...rest };
  if (!phoneDigits(given.mobile_number)) throw new Refusal('Please enter mobile number');
  // without roles they would count as owner
  if (!given.roles) throw new Refusal('Please select at least one role to proceed.');
  const { garage_group_id } = garageOf(call);
  const known = byPhone(call, given.mobile_number, given.country_phone_code);
  if (!known) {
    const stamps = { created_at: utcNow(), created_by: call.user.user_id };
    return userView(call.store.add(garageUser, { is_active: true, ...given, garages: call.garage_ids, garage_group_id, ...stamps }), call);
  }
  checkEmployer(known, reachOf(call.store, call.user, 'group'));
  // somebody who works here already would keep the present roles, and the owner believe otherwise
  if (call.garage_ids.every((id) => known.garages?.includes(id))) throw new Refusal('Somebody with this mobile number works here already');
  const garages = [...new Set([...(known.garages ?? []), ...call.garage_ids])];
  return save(call, known, known.garages?.length ? { garages } : { ...given, garages, garage_group_id });
}

// what people can't change about themselves
const GRANTED = ['roles', 'max_discount', 'is_active'] as const;

const isOwner = (user: GarageUser) => user.is_active !== false && hasRole(user, OWNER);

/** No garage is left without somebody who may run it. */
function checkOwners(call: Call, before: GarageUser, after: GarageUser): void {
  if (!isOwner(before) || isOwner(after)) return;
  const others = (id: number) => colleagues(call, [id]).filter((user) => user.user_id !== before.user_id);
  if (!(before.garages ?? []).every((id) => others(id).some(isOwner))) throw new Refusal('A garage needs an owner');
}

function updateUser(call: Call) {
  const user = findUser(call, (call.body as Record<string, unknown>)['user_id']);
  const changes = garageUser.read(call.body);
  const granted = GRANTED.some((member) => member in changes && (changes[member] ?? '') !== (user[member] ?? ''));
  const isOwn = user.user_id === call.user.user_id;
  if (!hasRole(call.user, OWNER) && (granted || !isOwn)) throw new Refusal(ACCESS_DENIED);
  if (!isOwn) checkEmployer(user, call.reach);
  checkSeen(user, call.body as GarageUser);
  const after = { ...user, ...changes };
  if (user.roles && !after.roles) throw new Refusal('Please select at least one role to proceed.');
  checkOwners(call, user, after);
  const other = byPhone(call, after.mobile_number, after.country_phone_code);
  if (other && other.user_id !== user.user_id) throw new Refusal('This mobile number belongs to another user');
  return save(call, user, changes);
}

function splitRoles(call: Call) {
  const user = findUser(call, call.params['user_id']);
  if (!hasRole(call.user, OWNER) && user.user_id !== call.user.user_id) throw new Refusal(ACCESS_DENIED);
  save(call, user, { roles: singleRoles((user.roles ?? '').split(',')).join(',') });
}

/** Makes the founder of a new garage its owner. */
function signUp(call: Call) {
  const { user } = call;
  checkFounder(user);
  const founded = call.store.get(garage, call.garage_ids[0]!);
  if (!founded || founded.created_by !== user.user_id) throw new Refusal(ACCESS_DENIED);
  const garages = [...new Set([...(user.garages ?? []), founded.garage_id])];
  const roles = [...new Set([...(user.roles || OWNER).split(','), OWNER])].join(',');
  save(call, user, { garages, roles, garage_group_id: user.garage_group_id ?? founded.garage_group_id });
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
