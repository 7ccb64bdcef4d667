import type { TimeZone } from '#backend/lists';

/** The browser's name for a time zone. Browsers use the previous name of some, such as "Asia/Calcutta" for "Asia/Kolkata". */
function nameOnDevice(timeZone?: string): string | undefined {
  try {
    return new Intl.DateTimeFormat('en', { timeZone }).resolvedOptions().timeZone;
  } catch {
    return undefined; // this browser doesn't know the time zone
  }
}

/** The time zone of the device, as it is named in the list. */
export const deviceTimeZone = (timeZones: TimeZone[], own = nameOnDevice()) =>
  timeZones.find(({ value }) => nameOnDevice(value) === own)?.value;
