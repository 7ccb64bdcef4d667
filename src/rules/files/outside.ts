/**
 * In a URL: a host with a domain name such as "garage.example", which may also end with a dot. Only a local network has the endings that are
 * excluded.
 */
const PUBLIC_HOST = /^https?:\/\/[^/:]+\.(?!(?:local|localdomain|lan|home|internal|(?<=\bhome\.)arpa)\b)[a-z][\w-]*\.?(?=[:/]|$)/i;

/** Whether a link also opens outside the garage's network. "localhost" and IP addresses don't. */
export const opensOutside = (link: string) => PUBLIC_HOST.test(link);
