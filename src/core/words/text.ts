/** Marks a text that stands in a table and is translated where it is shown. */
export const text = <T extends string>(key: T): T => key;

/** "JOHN smith" as "John Smith". */
export const toCapitalize = (text: string) => text.toLowerCase().replace(/(^|\s)\S/g, (start) => start.toUpperCase());

/** For codes that nobody may guess. */
export const generateRandomString = (length: number, alphabet: string) =>
  Array.from(crypto.getRandomValues(new Uint32Array(length)), (drawn) => alphabet[drawn % alphabet.length]).join('');

/** Arabic and Persian keyboards write digits of their own. */
export const latinDigits = (text: string) => text.replace(/[٠-٩۰-۹]/g, (digit) => String(digit.charCodeAt(0) & 0xf));

/** Plates, chassis and tax numbers, as they are typed. */
export const capitals = (typed: string) => latinDigits(typed).toUpperCase();

/** Blanks around a name and capitals in it don't make another one. */
export const isSameName = (value: string, other: string) => value.trim().toLowerCase() === other.trim().toLowerCase();

/**
 * As it is searched for: with western digits, without accents, hamzas and capitals, and with the endings that many write for the Arabic ة
 * and ى. Most texts are plain already, and lists may be long.
 */
export const bare = (text: string): string =>
  /[^\0-\x7f]/.test(text)
    ? latinDigits(text)
        .normalize('NFD')
        .replace(/[\u0300-\u036f\u064b-\u065f\u0670\u093c]/g, '')
        .replace(/ة/g, 'ه')
        .replace(/ى/g, 'ي')
        .toLowerCase()
    : text.toLowerCase();
