/**
 * Tests run on one and the same day, since the sample data, and what tests find of it, depend on it: `TODAY=2027-01-01T00:15Z npm test` runs
 * them on another one. The settings of unit tests and journeys load this, and so does each program that they start.
 */
process.env['CLOCK_AHEAD'] ??= String(Date.parse(process.env['TODAY'] ?? '2026-10-14T10:00+05:30') - Date.now());
export const AHEAD = Number(process.env['CLOCK_AHEAD']);

/**
 * Moves the clock of the process or the page that it runs in. It uses nothing of this file, since it is sent to the browser.
 * @param {number} ahead
 */
export function moveClock(ahead) {
  const Real = Date;
  if (Real.name !== 'Date') return;
  const now = () => Real.now() + ahead;
  globalThis.Date = class MovedDate extends Real {
    constructor(...input) {
      super(...(input.length ? input : [now()]));
    }
    static now() {
      return now();
    }
  };
}

moveClock(AHEAD);
const own = `--import=${import.meta.url}`;
const options = process.env['NODE_OPTIONS'] ?? '';
if (!options.includes(own)) process.env['NODE_OPTIONS'] = `${options} ${own}`;
