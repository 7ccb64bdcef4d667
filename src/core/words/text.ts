/** Marks a text that stands in a table and is translated where it is shown. */
export const text = <T extends string>(key: T): T => key;

/** "JOHN smith" as "John Smith". */
export const toCapitalize = (text: string) => text.toLowerCase().replace(/(^|\s)\S/g, (start) => start.toUpperCase());

/** For codes that nobody may guess. */
export const generateRandomString = (length: number, alphabet: string) =>
  Array.from(crypto.getRandomValues(new Uint32Array(length)), (drawn) => alphabet[drawn % alphabet.length]).join('');

/** An Arabic keyboard writes digits of its own. */
export const latinDigits = (text: string) => text.replace(/[٠-٩]/g, (digit) => String(digit.charCodeAt(0) - 0x0660));

/** Plates, chassis and tax numbers, as they are typed. */
export const capitals = (typed: string) => latinDigits(typed).toUpperCase();

/** The digits before the fraction of a number, however it groups them: "12,345.6" and "12.345" alike are "12345". */
export function wholeNumber(typed: string): string {
  const plain = latinDigits(typed)
    .replaceAll('٫', '.')
    .replace(/[^\d.,]/g, '');
  const grouped = /^\d{1,3}(?:[.,]\d{2,3})*[.,]\d{3}(?!\d)/.exec(plain);
  return (grouped ?? /^\d*/.exec(plain)!)[0].replace(/\D/g, '');
}

/** Blanks around a name and capitals in it don't make another one. */
export const isSameName = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase();
