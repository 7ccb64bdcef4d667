/** Marks a text in a table for translation. It is translated where it is shown. */
export const text = <T extends string>(key: T): T => key;

/** "JOHN smith" becomes "John Smith". */
export const toCapitalize = (text: string) => text.toLowerCase().replace(/(^|\s)\S/g, (start) => start.toUpperCase());

/** Uses secure random numbers, because nobody may guess the codes. */
export const generateRandomString = (length: number, alphabet: string) =>
  Array.from(crypto.getRandomValues(new Uint32Array(length)), (drawn) => alphabet[drawn % alphabet.length]).join('');

/** Converts Arabic and Persian digits, which such keyboards enter, to "0" to "9". */
export const latinDigits = (text: string) => text.replace(/[٠-٩۰-۹]/g, (digit) => String(digit.charCodeAt(0) & 0xf));

/** For number plates and for chassis and tax numbers. */
export const toCapitals = (typed: string) => latinDigits(typed).toUpperCase();

/** Ignores upper and lower case, and spaces around a name. */
export const isSameName = (value: string, other: string) => value.trim().toLowerCase() === other.trim().toLowerCase();

/**
 * Prepares a text for searching: lower case, western digits, without accents and hamzas, and with the common spelling of the Arabic endings
 * ة and ى. Texts with only ASCII characters take a shortcut, because lists may be long.
 */
export const toSearchable = (text: string): string =>
  /[^\0-\x7f]/.test(text)
    ? latinDigits(text)
        .normalize('NFD')
        .replace(/[\u0300-\u036f\u064b-\u065f\u0670\u093c]/g, '')
        .replace(/ة/g, 'ه')
        .replace(/ى/g, 'ي')
        .toLowerCase()
    : text.toLowerCase();
