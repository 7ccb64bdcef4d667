/** A Saudi number plate, such as "ABC1234". */
export const validatePlateNoSA = (plate: string) => /^[A-Za-z]{3}\d{4}$/.test(plate);

/** A Saudi mobile number without the country code, such as "512345678". */
export const validateMobileNoSA = (number: string) => /^5\d{8}$/.test(number);

const NAME = String.raw`[^<>()[\]\\.,;:\s@"]+`;
const HOST = String.raw`([\p{L}\p{M}\d-]+\.)+([\p{L}\p{M}]{2,}|xn--[a-z\d-]+)`;
const EMAIL = new RegExp(String.raw`^(${NAME}(\.${NAME})*|".+")@(\[\d{1,3}(\.\d{1,3}){3}\]|${HOST})$`, 'iu');

/** A single email address, with any name that a provider may allow. */
export const validateEmail = (email: string) => EMAIL.test(email.trim());

/** One email address, or several separated by commas. Each may be surrounded by characters that aren't letters, such as "<" and ">". */
export function validateEmailAddressCommaSeprate(emails: string): boolean {
  const pieces = emails.split(',').filter((piece) => /\w/.test(piece));
  return pieces.length > 0 && pieces.every((piece) => [piece, /[\p{L}\w](.*\w)?/su.exec(piece)![0]].some(validateEmail));
}
