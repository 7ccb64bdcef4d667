import { latinDigits, text } from '#core/words/text';

// A customer's number is stored as digits with the phone code of its country in front. People type it without, or with.

/** A longer number that begins with its own country's code was typed with it. In some countries national numbers are longer, too, in others shorter. */
const NATIONAL_LENGTH = 10;
const OTHERS: Record<string, number> = { 45: 8, 47: 8, 49: 11, 55: 11, 65: 8 };
/** No plate has so many digits and nothing else: such a text is a phone number. */
const MIN_PHONE_DIGITS = 7;

/** The number as it is dialled within its country, less the zeros in front. */
export function nationalNumber(typed: string, phoneCode: string): string {
  const digits = latinDigits(typed).replace(/\D/g, '');
  const isInternational = /^\s*(\+|00)/.test(typed);
  const number = digits.replace(/^0+/, '');
  return number.startsWith(phoneCode) && (isInternational || number.length > (OTHERS[phoneCode] ?? NATIONAL_LENGTH))
    ? number.slice(phoneCode.length)
    : number;
}

/** How a country's code stands behind a name. "\u2066" keeps the sign before the digits in Arabic. */
export const phoneCodeText = (phoneCode = '') => ` \u2066(+${phoneCode})\u2069`;

/** The longest number of the world, with its country's code. */
const MAX_PHONE_DIGITS = 15;
const MIN_MOBILE_DIGITS = 6;

const isForeign = (typed: string, phoneCode: string) =>
  /^\s*(\+|00)/.test(latinDigits(typed)) && !latinDigits(typed).replace(/\D/g, '').replace(/^0+/, '').startsWith(phoneCode);

/** Why a text can't be stored as the number of a phone in this country. */
export function phoneError(typed: string, phoneCode: string): string | undefined {
  const number = nationalNumber(typed, phoneCode);
  if (isForeign(typed, phoneCode)) return text('This number belongs to another country. Please choose its country code.');
  if (phoneCode.length + number.length > MAX_PHONE_DIGITS) return text('Please enter one number alone');
  // a slip of the finger puts a letter in, and what is left of the number would be stored
  const hasLetters = /\p{L}/u.test(typed);
  // that something is missing, the form says itself
  if (!number && !hasLetters) return undefined;
  return hasLetters || number.length < MIN_MOBILE_DIGITS ? text('Please enter a valid mobile number') : undefined;
}

/** Who looks for a customer types a name or a number. Undefined for a name. */
export const searchedNumber = (text: string, phoneCode: string) =>
  /^\+?[\d\s()-]{3,}$/.test(latinDigits(text).trim()) ? nationalNumber(text, phoneCode) || undefined : undefined;

/** For searches that also know names and plates, which may be short numbers. */
export function customerQuery(text: string, phoneCode = ''): string {
  const number = searchedNumber(text, String(phoneCode)) ?? '';
  return number.length >= MIN_PHONE_DIGITS || (number && text.includes('+')) ? number : text.trim();
}

/** The number as it is stored. */
export const withPhoneCode = (typed: string, phoneCode: string) => phoneCode + nationalNumber(typed, phoneCode);

/** A number that is kept as it was typed, as one dials it from anywhere. That of another country has its code already. */
export const worldNumber = (typed: string, phoneCode: string) =>
  isForeign(typed, phoneCode) ? nationalNumber(typed, phoneCode) : withPhoneCode(typed, phoneCode);

/** Why such a number, which may be of any country, can't be dialled. */
export const worldError = (typed: string, phoneCode: string) => phoneError(typed, isForeign(typed, phoneCode) ? '' : phoneCode);

export const withoutPhoneCode = (stored: string, phoneCode: string) =>
  stored.startsWith(phoneCode) ? stored.slice(phoneCode.length) : stored;
