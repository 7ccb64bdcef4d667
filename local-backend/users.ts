import { randomBytes, randomInt } from 'node:crypto';
import { send } from './engagement';
import { garage, garageUser, hasRole, OWNER, session, type GarageUser } from './engine/accounts';
import { anyGarage, list, open, ownerOnly, page, type Requests } from './engine/answers';
import { idList, type Call } from './engine/call';
import { ACCESS_DENIED, Refusal } from './engine/errors';
import { kind, phoneDigits, text } from './engine/records';
import { utcNow } from './engine/times';

const oneTimeCode = kind('one-time code', 'code_id', {}, { phone: text, code: text });

const FINER_ROLES: Record<string, string[]> = {
  ORDER_MANAGEMENT: ['CREATE_ORDER', 'EDIT_ORDER', 'VIEW_ORDER', 'CANCEL_ORDER'],
  INVOICE_PAYMENT_MANAGEMENT: ['CREATE_INVOICE', 'EDIT_INVOICE', 'VIEW_INVOICE', 'PAYMENT'],
  INVENTORY_MANAGEMENT: ['CREATE_INVENTORY', 'EDIT_INVENTORY', 'VIEW_INVENTORY'],
};
const finerRoles = (roles: string) => [...new Set(roles.split(',').flatMap((role) => FINER_ROLES[role] ?? role))].join(',');

const userView = ({ garages = [], ...user }: GarageUser) => ({ ...user, garage_id: garages.join(',') || undefined });

const samePhone = (user: GarageUser, mobile: unknown, phoneCode: unknown) =>
  phoneDigits(user.mobile_number) === phoneDigits(mobile) && phoneDigits(user.country_phone_code) === phoneDigits(phoneCode);
const byPhone = (call: Call, mobile: unknown, phoneCode: unknown) =>
  call.store.all(garageUser).find((user) => samePhone(user, mobile, phoneCode));

const colleagues = (call: Call, garages: number[]) =>
  call.store.all(garageUser).filter((user) => user.garages?.some((id) => garages.includes(id)));

function findUser(call: Call, id: unknown): GarageUser {
  const user = call.store.get(garageUser, Number(id));
  const known = user && (user.user_id === call.user.user_id || user.garages?.some((garage_id) => call.reach.includes(garage_id)));
  if (!known) throw new Refusal(`No user with the id ${String(id)}`, 404);
  return user;
}

function save(call: Call, user: GarageUser, changes: Partial<GarageUser>) {
  const changed = { ...user, ...changes, updated_at: utcNow(), updated_by: call.user.user_id, updated_by_name: call.user.display_name };
  call.store.save(garageUser, changed);
  return userView(changed);
}

/** The code that opens the account of this number; the same one until it is used. */
function codeFor(call: Call, mobile: unknown, phoneCode: unknown): string {
  if (!phoneDigits(mobile)) throw new Refusal('Please enter mobile number to generate verification code');
  const phone = `${phoneDigits(phoneCode)} ${phoneDigits(mobile)}`;
  const code = call.store.all(oneTimeCode, { phone })[0] ?? call.store.add(oneTimeCode, { phone, code: String(randomInt(1000, 10000)) });
  call.print(`Code for ${phoneDigits(mobile)}: ${code.code}`);
  return code.code!;
}

function requestCode(call: Call) {
  const { mobile_number, country_phone_code } = garageUser.read(call.body);
  const code = codeFor(call, mobile_number, country_phone_code);
  send(call, { channel: 'SMS', type: 'CODE', to: phoneDigits(mobile_number), data: code });
  return !byPhone(call, mobile_number, country_phone_code);
}

function requestCodeByMail(call: Call) {
  const { mobile_number, country_phone_code, email } = call.query;
  const user = byPhone(call, mobile_number, country_phone_code);
  // else anybody could have the code of any account sent to an address of their own
  if (user && user.email?.toLowerCase() !== email?.trim().toLowerCase()) {
    throw new Refusal('This is not the email address of this account');
  }
  send(call, { channel: 'EMAIL', type: 'CODE', to: email, data: codeFor(call, mobile_number, country_phone_code) });
}

function signIn(call: Call) {
  const { mobile_number } = call.params;
  const { otp, country_phone_code } = (call.body ?? {}) as Record<string, unknown>;
  const phone = `${phoneDigits(country_phone_code)} ${phoneDigits(mobile_number)}`;
  const code = call.store.all(oneTimeCode, { phone })[0];
  if (!code || code.code !== String(otp).trim()) throw new Refusal('OTP not matched', 401);
  const known = byPhone(call, mobile_number, country_phone_code);
  if (known?.is_active === false) throw new Refusal('Inactive User', 403);
  call.store.remove(code.code_id);
  const user =
    known ??
    call.store.add(garageUser, {
      mobile_number: phoneDigits(mobile_number),
      country_phone_code: phoneDigits(country_phone_code),
      is_active: true,
      created_at: utcNow(),
    });
  const { token } = call.store.add(session, { token: randomBytes(24).toString('hex'), user_id: user.user_id });
  return { access_token: token, created: !known, user_id: user.user_id };
}

/** A number that signs in already is that person: the garage joins the ones they work in. */
function createUser(call: Call) {
  const given = garageUser.read(call.body);
  if (!phoneDigits(given.mobile_number)) throw new Refusal('Please enter mobile number');
  const { garage_group_id } = call.store.get(garage, call.garage_ids[0]!)!;
  const known = byPhone(call, given.mobile_number, given.country_phone_code);
  if (!known) {
    const added = {
      is_active: true,
      ...given,
      garages: call.garage_ids,
      garage_group_id,
      created_at: utcNow(),
      created_by: call.user.user_id,
    };
    return userView(call.store.add(garageUser, added));
  }
  const garages = [...new Set([...(known.garages ?? []), ...call.garage_ids])];
  return save(call, known, known.garages?.length ? { garages } : { ...given, garages, garage_group_id });
}

// what people can't change about themselves
const GRANTED = ['roles', 'max_discount', 'is_active'] as const;

function updateUser(call: Call) {
  const user = findUser(call, (call.body as Record<string, unknown>)['user_id']);
  const changes = garageUser.read(call.body);
  const granted = GRANTED.some((member) => member in changes && (changes[member] ?? '') !== (user[member] ?? ''));
  if (!hasRole(call.user, OWNER) && (granted || user.user_id !== call.user.user_id)) throw new Refusal(ACCESS_DENIED);
  const { mobile_number, country_phone_code } = { ...user, ...changes };
  const other = byPhone(call, mobile_number, country_phone_code);
  if (other && other.user_id !== user.user_id) throw new Refusal('This mobile number belongs to another user');
  return save(call, user, changes);
}

function splitRoles(call: Call) {
  const user = findUser(call, call.params['user_id']);
  if (!hasRole(call.user, OWNER) && user.user_id !== call.user.user_id) throw new Refusal(ACCESS_DENIED);
  save(call, user, { roles: finerRoles(user.roles ?? '') });
}

/** Makes the founder of a new garage its owner. */
function signUp(call: Call) {
  const { user } = call;
  const founded = call.store.get(garage, call.garage_ids[0]!);
  if (!founded || founded.created_by !== user.user_id) throw new Refusal(ACCESS_DENIED);
  const garages = [...new Set([...(user.garages ?? []), founded.garage_id])];
  const roles = hasRole(user, OWNER) ? user.roles : [user.roles, OWNER].filter(Boolean).join(',');
  save(call, user, { garages, roles, garage_group_id: user.garage_group_id ?? founded.garage_group_id });
}

export const users: Requests = {
  'POST auth/g/otp': open(requestCode),
  'GET auth/g/otp/email': open(requestCodeByMail),
  'POST auth/g/otp/:mobile_number': open(signIn),
  'GET customer/garage/user': (call) =>
    call.query['user_id'] ? userView(findUser(call, call.query['user_id'])) : colleagues(call, call.garage_ids).map(userView),
  'GET customer/garage/user/all': list((call) => idList(call.query['garage_user_ids']).map((id) => findUser(call, id)), userView),
  'GET customer/garage/user/multi/garage': page('content', (call) => colleagues(call, call.garage_ids), userView),
  'POST users': ownerOnly(createUser),
  'PUT customer/garage/user/update': updateUser,
  'PUT customer/garage/user/roles/:user_id': splitRoles,
  'POST user_token/sign_up': anyGarage(signUp),
};
