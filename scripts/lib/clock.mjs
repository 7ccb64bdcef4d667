/** SHIFT_HOURS=27 npm test runs as if it were tomorrow: the sample data, and what journeys find of them, depend on the day. */
export const SHIFT_HOURS = Number(process.env['SHIFT_HOURS'] ?? 0);

/**
 * Moves the clock of the process or the page that it runs in. It uses nothing of this file, since it is sent to the browser.
 * @param {number} hours
 */
export function moveClock(hours) {
  const Real = Date;
  const now = () => Real.now() + hours * 3_600_000;
  globalThis.Date = class extends Real {
    constructor(...given) {
      super(...(given.length ? given : [now()]));
    }
    static now() {
      return now();
    }
  };
}
