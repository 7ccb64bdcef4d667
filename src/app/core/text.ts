/** "JOHN smith" as "John Smith". */
export const toCapitalize = (text: string) => text.toLowerCase().replace(/(^|\s)\S/g, (start) => start.toUpperCase());

/** For codes that nobody may guess. */
export const generateRandomString = (length: number, alphabet: string) =>
  Array.from(crypto.getRandomValues(new Uint32Array(length)), (drawn) => alphabet[drawn % alphabet.length]).join('');

/** An Arabic keyboard writes digits of its own. */
export const latinDigits = (text: string) => text.replace(/[٠-٩]/g, (digit) => String(digit.charCodeAt(0) - 0x0660));

/** Plates, chassis and tax numbers, as they are typed. */
export const capitals = (typed: string) => latinDigits(typed).toUpperCase();
