/** A Saudi plate: "ABC1234". */
export const validatePlateNoSA = (plate: string) => /^[A-Za-z]{3}\d{4}$/.test(plate);

/** A Saudi mobile number without its country's code: "512345678". */
export const validateMobileNoSA = (number: string) => /^5\d{8}$/.test(number);

const RUNS = String.raw`[\w-]+(\.[\w-]+)*`;
const QUOTED = String.raw`"[\w\s-]+"`;
const DOMAIN = String.raw`([\w-]+\.)*\w[\w-]{0,66}\.[a-z]{2,6}(\.[a-z]{2})?`;
const BYTE = String.raw`(\d\d?|1\d\d|2[0-4]\d|25[0-5])`;
const EMAIL = new RegExp(`^(${RUNS}|${QUOTED}(${RUNS})?)@${DOMAIN}$`);
const AT_IP_ADDRESS = new RegExp(String.raw`@\[?${BYTE}(\.${BYTE}){3}\]?$`);

export function validateEmailAddress(email: string): boolean {
  const text = email.trim();
  return EMAIL.test(text) || AT_IP_ADDRESS.test(text);
}

/** One address or several with commas between them. Whatever isn't a letter may stand around each, such as "<" and ">". */
export function validateEmailAddressCommaSeprate(emails: string): boolean {
  const addresses = emails.split(',').flatMap((piece) => /\w(.*\w)?/s.exec(piece)?.[0] ?? []);
  return addresses.length > 0 && addresses.every((address) => /^[\w+.%-]+@[\w.-]+\.[A-Za-z]{2,4}$/.test(address));
}

const NAME = String.raw`[^<>()[\]\\.,;:\s@"]+`;
const ONE_EMAIL = new RegExp(String.raw`^(${NAME}(\.${NAME})*|".+")@(\[\d{1,3}(\.\d{1,3}){3}\]|([a-z\d-]+\.)+[a-z]{2,})$`, 'i');

/** The address of one person, whatever their provider allows in a name. */
export const validateEmail = (email: string) => ONE_EMAIL.test(email);
