import { randomBytes, randomInt } from 'node:crypto';
import { validateEmail } from '#core/words/validation';
import { atPresent, GarageUser, Session } from './engine/accounts';
import { open, type Requests } from './engine/answers';
import type { Call } from './engine/call';
import { NamingRefusal, Refusal, UntranslatedRefusal } from './engine/errors';
import { defineRecord, number, phoneDigits, texts, times, type RecordOf } from './engine/records';
import type { Store } from './engine/store';
import { addHours, utcNow } from './engine/times';
import { send } from './mail';

/** The latest code for a phone number. After too many wrong codes, the number is blocked until `waits_till`. */
const OneTimeCode = defineRecord(
  'one-time code',
  'code_id',
  {},
  { ...texts('phone code'), ...times('valid_till waits_till'), misses: number },
);
type OneTimeCode = RecordOf<typeof OneTimeCode>;
const WAIT_MINUTES = 10;
const MAX_MISSES = 5;
/** The maximum length of a phone number including its country code. */
const MAX_PHONE_LENGTH = 20;
const inTenMinutes = () => addHours(utcNow(), WAIT_MINUTES / 60);
const isPast = (time = '') => time < utcNow();

const numberOf = (mobile: unknown, phoneCode: unknown) => `${phoneDigits(phoneCode)} ${phoneDigits(mobile)}`;
export const phoneOf = ({ mobile_number, country_phone_code }: GarageUser) => numberOf(mobile_number, country_phone_code);

/** Finds the account of a phone number, ignoring leading zeros. */
export const findByPhone = ({ store }: Call, mobile: unknown, phoneCode: unknown): GarageUser | undefined =>
  store.all(GarageUser).find((user) => phoneOf(user) === numberOf(mobile, phoneCode));

/** Refuses unknown users if registration is closed. Users who work in a garage may still sign in and register another garage. */
export function checkRegistration({ isRegistrationClosed }: Call, user: GarageUser | undefined): void {
  if (isRegistrationClosed && !(user && atPresent(user).garages?.length))
    throw new Refusal("This number isn't registered with any garage here, and new garages can't be registered.");
}

/** Finds the code of a phone number. Refuses a number that is blocked. */
function codeOf({ store }: Call, phone: string): OneTimeCode | undefined {
  const [existing] = store.all(OneTimeCode, { phone });
  if (existing && !isPast(existing.waits_till))
    throw new NamingRefusal('Too many wrong codes. Please try again in {{minutes}} minutes.', { minutes: WAIT_MINUTES });
  return existing;
}

/** Creates a code for a phone number and replaces the previous one. Wrong attempts still count. */
function createCode(call: Call, mobile: unknown, phoneCode: unknown): string {
  const phone = numberOf(mobile, phoneCode);
  // limited, because this request needs no sign-in and its phone number is stored
  if (!phoneDigits(mobile) || phone.length > MAX_PHONE_LENGTH)
    throw new Refusal('Please enter mobile number to generate verification code');
  checkRegistration(call, findByPhone(call, mobile, phoneCode));
  const existing = codeOf(call, phone) ?? call.store.add(OneTimeCode, { phone });
  const code = String(randomInt(100_000, 1_000_000));
  call.store.save(OneTimeCode, {
    ...existing,
    code,
    misses: isPast(existing.valid_till) ? 0 : existing.misses,
    valid_till: inTenMinutes(),
  });
  call.print(`Code for ${phoneDigits(mobile)}: ${code}`);
  return code;
}

function requestCode(call: Call) {
  const { mobile_number, country_phone_code } = GarageUser.read(call.body);
  const data = createCode(call, mobile_number, country_phone_code);
  send(call, { channel: 'SMS', type: 'CODE', to: phoneDigits(mobile_number), data });
  return !findByPhone(call, mobile_number, country_phone_code);
}

/** By email address, until when it gets no other code. Without this, anybody could send a flood of mails to an address. */
const mailPauses = new WeakMap<Store, Map<string, string>>();

function requestCodeByMail(call: Call) {
  const { mobile_number, country_phone_code, email = '' } = call.query;
  const user = findByPhone(call, mobile_number, country_phone_code);
  const to = email.trim().toLowerCase();
  // a quoted part could contain a list of addresses
  if (!validateEmail(to) || to.includes('"')) throw new Refusal('Please enter a valid email address');
  // otherwise anybody could have the code of another user's account sent to their own address
  if (user && user.email?.toLowerCase() !== to) throw new Refusal('This is not the email address of this account');
  const pauses = new Map([...(mailPauses.get(call.store) ?? [])].filter(([, end]) => !isPast(end)));
  if (pauses.has(to)) throw new Refusal('A code was just sent to this address. Please wait a minute before you request another one.');
  send(call, { channel: 'EMAIL', type: 'CODE', to, data: createCode(call, mobile_number, country_phone_code) });
  mailPauses.set(call.store, pauses.set(to, addHours(utcNow(), 1 / 60)));
}

/** Signs out a user's other devices. Also revokes a code that was sent already, because somebody else may have received it. */
export function signOutDevices({ store, token }: Call, user: GarageUser, ended: string): void {
  for (const session of store.all(Session, { user_id: user.user_id }))
    if (session.token !== token && !session.ended) store.save(Session, { ...session, ended });
  for (const oneTimeCode of store.all(OneTimeCode, { phone: phoneOf(user) })) store.save(OneTimeCode, { ...oneTimeCode, code: undefined });
}

/** Counts a wrong code. After the last allowed attempt, the code is revoked. */
function countMiss({ store }: Call, existing: OneTimeCode): void {
  const misses = (existing.misses ?? 0) + 1;
  store.save(
    OneTimeCode,
    misses < MAX_MISSES ? { ...existing, misses } : { ...existing, misses: 0, code: undefined, waits_till: inTenMinutes() },
  );
}

function signIn(call: Call) {
  const { store } = call;
  const { mobile_number } = call.params;
  const { otp, country_phone_code } = (call.body ?? {}) as Record<string, unknown>;
  const code = codeOf(call, numberOf(mobile_number, country_phone_code));
  if (!code?.code || isPast(code.valid_till) || code.code !== String(otp).trim()) {
    if (code) countMiss(call, code);
    return new UntranslatedRefusal('OTP not matched', 401);
  }
  const existing = findByPhone(call, mobile_number, country_phone_code);
  store.remove(code.code_id);
  const user =
    existing ??
    store.add(GarageUser, {
      mobile_number: phoneDigits(mobile_number),
      country_phone_code: phoneDigits(country_phone_code),
      is_active: true,
      created_at: utcNow(),
    });
  const { token } = store.add(Session, { token: randomBytes(24).toString('hex'), user_id: user.user_id, used_at: utcNow() });
  return { access_token: token, created: !existing, user_id: user.user_id };
}

export const signIns: Requests = {
  'POST auth/g/otp': open(requestCode),
  'GET auth/g/otp/email': open(requestCodeByMail),
  'POST auth/g/otp/:mobile_number': open(signIn),
};
