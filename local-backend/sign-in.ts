import { randomBytes, randomInt } from 'node:crypto';
import { validateEmail } from '#core/words/validation';
import { atPresent, GarageUser, Session } from './engine/accounts';
import { open, type Requests } from './engine/answers';
import type { Call } from './engine/call';
import { Refusal } from './engine/errors';
import { defineRecord, number, phoneDigits, texts, times, type RecordOf } from './engine/records';
import type { Store } from './engine/store';
import { later, utcNow } from './engine/times';
import { send } from './mail';

/** The latest code of a number. The number waits when it was missed too often. */
const OneTimeCode = defineRecord(
  'one-time code',
  'code_id',
  {},
  { ...texts('phone code'), ...times('valid_till waits_till'), misses: number },
);
type OneTimeCode = RecordOf<typeof OneTimeCode>;
const WAIT_MINUTES = 10;
const MAX_MISSES = 5;
/** Signs of a phone number with its country's code. */
const LONGEST_PHONE = 20;
const soon = () => later(utcNow(), WAIT_MINUTES / 60);
const isPast = (time = '') => time < utcNow();

const numberOf = (mobile: unknown, phoneCode: unknown) => `${phoneDigits(phoneCode)} ${phoneDigits(mobile)}`;
export const phoneOf = ({ mobile_number, country_phone_code }: GarageUser) => numberOf(mobile_number, country_phone_code);

/** The account of a number, with or without zeros in front. */
export const byPhone = ({ store }: Call, mobile: unknown, phoneCode: unknown): GarageUser | undefined =>
  store.all(GarageUser).find((user) => phoneOf(user) === numberOf(mobile, phoneCode));

/** Where registration is closed, only people who work in a garage may sign in or open another garage. */
export function checkRegistration({ isRegistrationClosed }: Call, user: GarageUser | undefined): void {
  if (isRegistrationClosed && !(user && atPresent(user).garages?.length))
    throw new Refusal("No garage here has added this number, and new garages can't be registered.");
}

function codeOf({ store }: Call, phone: string): OneTimeCode | undefined {
  const [existing] = store.all(OneTimeCode, { phone });
  if (existing && !isPast(existing.waits_till)) throw new Refusal(`Too many wrong codes. Please try again in ${WAIT_MINUTES} minutes.`);
  return existing;
}

/** A new code for a number; the former one no longer holds, but what was missed still counts. */
function newCode(call: Call, mobile: unknown, phoneCode: unknown): string {
  const phone = numberOf(mobile, phoneCode);
  // anybody can ask for a code, and what they send as a number is stored
  if (!phoneDigits(mobile) || phone.length > LONGEST_PHONE) throw new Refusal('Please enter mobile number to generate verification code');
  checkRegistration(call, byPhone(call, mobile, phoneCode));
  const existing = codeOf(call, phone) ?? call.store.add(OneTimeCode, { phone });
  const code = String(randomInt(100_000, 1_000_000));
  call.store.save(OneTimeCode, { ...existing, code, misses: isPast(existing.valid_till) ? 0 : existing.misses, valid_till: soon() });
  call.print(`Code for ${phoneDigits(mobile)}: ${code}`);
  return code;
}

function requestCode(call: Call) {
  const { mobile_number, country_phone_code } = GarageUser.read(call.body);
  const data = newCode(call, mobile_number, country_phone_code);
  send(call, { channel: 'SMS', type: 'CODE', to: phoneDigits(mobile_number), data });
  return !byPhone(call, mobile_number, country_phone_code);
}

/** Until when addresses that just got a code get no other: anybody can ask for a mail to anybody here. */
const mailPauses = new WeakMap<Store, Map<string, string>>();

function requestCodeByMail(call: Call) {
  const { mobile_number, country_phone_code, email = '' } = call.query;
  const user = byPhone(call, mobile_number, country_phone_code);
  const to = email.trim().toLowerCase();
  // between quotes there is room for whole lists of addresses
  if (!validateEmail(to) || to.includes('"')) throw new Refusal('Please enter a valid email address');
  // else anybody could have the code of any account sent to an address of their own
  if (user && user.email?.toLowerCase() !== to) throw new Refusal('This is not the email address of this account');
  const pauses = new Map([...(mailPauses.get(call.store) ?? [])].filter(([, end]) => !isPast(end)));
  if (pauses.has(to)) throw new Refusal('A code went to this address just now. Please wait a minute before you ask for another.');
  send(call, { channel: 'EMAIL', type: 'CODE', to, data: newCode(call, mobile_number, country_phone_code) });
  mailPauses.set(call.store, pauses.set(to, later(utcNow(), 1 / 60)));
}

/** Signs a person's devices out, but not the one that asks for it. A code on its way may have gone to somebody else: it no longer holds. */
export function shutOut({ store, token }: Call, user: GarageUser, ended: string): void {
  for (const session of store.all(Session, { user_id: user.user_id }))
    if (session.token !== token && !session.ended) store.save(Session, { ...session, ended });
  for (const oneTimeCode of store.all(OneTimeCode, { phone: phoneOf(user) })) store.save(OneTimeCode, { ...oneTimeCode, code: undefined });
}

/** Counts a wrong code; with the last one allowed the code itself is lost. */
function miss({ store }: Call, existing: OneTimeCode): void {
  const misses = (existing.misses ?? 0) + 1;
  store.save(OneTimeCode, misses < MAX_MISSES ? { ...existing, misses } : { ...existing, misses: 0, code: undefined, waits_till: soon() });
}

function signIn(call: Call) {
  const { store } = call;
  const { mobile_number } = call.params;
  const { otp, country_phone_code } = (call.body ?? {}) as Record<string, unknown>;
  const code = codeOf(call, numberOf(mobile_number, country_phone_code));
  if (!code?.code || isPast(code.valid_till) || code.code !== String(otp).trim()) {
    if (code) miss(call, code);
    return new Refusal('OTP not matched', 401);
  }
  const existing = byPhone(call, mobile_number, country_phone_code);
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
