import { latinDigits, text } from '#core/words/text';

// Customers' numbers are stored as digits that start with the phone code of the country. Users type them with or without it.

/**
 * If a number starts with the country's phone code and has more digits than this, the user has typed the code. `OTHER_LENGTHS` lists the
 * countries with longer or shorter numbers, by phone code.
 */
const NATIONAL_LENGTH = 10;
const OTHER_LENGTHS: Record<string, number> = { 45: 8, 47: 8, 49: 11, 55: 11, 65: 8 };
/** A text with at least this many digits and nothing else is a phone number, because no plate looks like that. */
const MIN_PHONE_DIGITS = 7;

/** The number as it is dialled within its country, without leading zeros. */
export function nationalNumber(typed: string, phoneCode: string): string {
  const digits = latinDigits(typed).replace(/\D/g, '');
  const isInternational = /^\s*(\+|00)/.test(typed);
  const number = digits.replace(/^0+/, '');
  return number.startsWith(phoneCode) && (isInternational || number.length > (OTHER_LENGTHS[phoneCode] ?? NATIONAL_LENGTH))
    ? number.slice(phoneCode.length)
    : number;
}

/** The phone code as it is shown after a name. "\u2066" keeps the "+" before the digits in Arabic text. */
export const phoneCodeText = (phoneCode = '') => ` \u2066(+${phoneCode})\u2069`;

/** The longest possible number including the phone code. */
const MAX_PHONE_DIGITS = 15;
const MIN_MOBILE_DIGITS = 6;

const isForeign = (typed: string, phoneCode: string) =>
  /^\s*(\+|00)/.test(latinDigits(typed)) && !latinDigits(typed).replace(/\D/g, '').replace(/^0+/, '').startsWith(phoneCode);

/** Why the text can't be stored as a phone number of this country, if so. */
export function phoneError(typed: string, phoneCode: string): string | undefined {
  const number = nationalNumber(typed, phoneCode);
  if (isForeign(typed, phoneCode)) return text('This number belongs to another country. Please choose its country code.');
  if (phoneCode.length + number.length > MAX_PHONE_DIGITS) return text('Please enter a single number');
  // a letter is a typing error, and the remaining digits would be stored as a wrong number
  const hasLetters = /\p{L}/u.test(typed);
  // the form itself reports a missing number
  if (!number && !hasLetters) return undefined;
  return hasLetters || number.length < MIN_MOBILE_DIGITS ? text('Please enter a valid mobile number') : undefined;
}

/** The phone number in a search text. Undefined if it is a name. */
export const searchedNumber = (text: string, phoneCode: string) =>
  /^\+?[\d\s()-]{3,}$/.test(latinDigits(text).trim()) ? nationalNumber(text, phoneCode) || undefined : undefined;

/** The text for searches that also look for names and plates, which can look like short numbers. */
export function customerQuery(text: string, phoneCode = ''): string {
  const number = searchedNumber(text, String(phoneCode)) ?? '';
  return number.length >= MIN_PHONE_DIGITS || (number && text.includes('+')) ? number : text.trim();
}

/** The number as it is stored. */
export const withPhoneCode = (typed: string, phoneCode: string) => phoneCode + nationalNumber(typed, phoneCode);

/**
 * A number that is stored as it was typed, in the format for calls from any country. Numbers of other countries already include their phone
 * code.
 */
export const internationalNumber = (typed: string, phoneCode: string) =>
  isForeign(typed, phoneCode) ? nationalNumber(typed, phoneCode) : withPhoneCode(typed, phoneCode);

/** Why such a number can't be called, if so. It may belong to any country. */
export const internationalNumberError = (typed: string, phoneCode: string) =>
  phoneError(typed, isForeign(typed, phoneCode) ? '' : phoneCode);

export const withoutPhoneCode = (stored: string, phoneCode: string) =>
  stored.startsWith(phoneCode) ? stored.slice(phoneCode.length) : stored;
