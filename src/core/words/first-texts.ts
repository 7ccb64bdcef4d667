/**
 * English texts that differ from their keys and are shown before the sign-in or offline, when `en.json` may not be loaded yet. That file
 * contains all others.
 */
export const FIRST_TEXTS: Record<string, string> = {
  'Access denied please contact your Garage owner': 'You have no access. Please ask your garage owner.',
  Arabic: 'العربية',
  Spanish: 'Español',
};
