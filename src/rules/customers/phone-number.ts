import { latinDigits } from '#core/words/text';

// A customer's number is stored as digits with the phone code of its country in front. People type it without, or with.

/** A longer number that begins with its own country's code was typed with it. In some countries national numbers are longer, too. */
const NATIONAL_LENGTH = 10;
const LONGER: Record<string, number> = { 49: 11, 55: 11 };
/** No plate has so many digits and nothing else: such a text is a phone number. */
const SHORTEST = 7;

/** The number as it is dialled within its country, less the zeros in front. */
export function nationalNumber(typed: string, phoneCode: string): string {
  const digits = latinDigits(typed).replace(/\D/g, '');
  const isInternational = /^\s*(\+|00)/.test(typed);
  const number = digits.replace(/^0+/, '');
  return number.startsWith(phoneCode) && (isInternational || number.length > (LONGER[phoneCode] ?? NATIONAL_LENGTH))
    ? number.slice(phoneCode.length)
    : number;
}

/** A slip of the finger puts a letter in, and what is left of the number would be stored. */
export const isPhoneNumber = (typed: string) => !/\p{L}/u.test(typed);

/** Who looks for a customer types a name or a number. Undefined for a name. */
export const soughtNumber = (text: string, phoneCode: string) =>
  /^\+?[\d\s()-]{3,}$/.test(latinDigits(text).trim()) ? nationalNumber(text, phoneCode) || undefined : undefined;

/** For searches that also know names and plates, which may be short numbers. */
export function soughtCustomer(text: string, phoneCode = ''): string {
  const number = soughtNumber(text, String(phoneCode)) ?? '';
  return number.length >= SHORTEST || (number && text.includes('+')) ? number : text.trim();
}

/** The number as it is stored. */
export const withPhoneCode = (typed: string, phoneCode: string) => phoneCode + nationalNumber(typed, phoneCode);

export const withoutPhoneCode = (stored: string, phoneCode: string) =>
  stored.startsWith(phoneCode) ? stored.slice(phoneCode.length) : stored;
