/**
 * The English texts that aren't their own keys, of what people see before they sign in or without a connection: they can't wait for
 * `en.json`, which has the others.
 */
export const FIRST_TEXTS: Record<string, string> = {
  'Access denied please contact your Garage owner': 'You have no access. Please ask your garage owner.',
  Arabic: 'العربية',
  Spanish: 'Español',
};
