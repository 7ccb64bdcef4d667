import type { TimeZone } from '#backend/lists';

/** Browsers know some zones by their former name, such as "Asia/Calcutta" for "Asia/Kolkata". */
function nameOnDevice(timeZone?: string): string | undefined {
  try {
    return new Intl.DateTimeFormat('en', { timeZone }).resolvedOptions().timeZone;
  } catch {
    return undefined; // a zone that this device doesn't know
  }
}

/** The zone of the list in which the device stands. */
export const deviceTimeZone = (timeZones: TimeZone[], own = nameOnDevice()) =>
  timeZones.find(({ value }) => nameOnDevice(value) === own)?.value;
