/**
 * All tests run on the same day, because the sample data depends on the date. `TODAY=2027-01-01T00:15Z npm test` runs them on another day.
 * The configurations of Vitest and Playwright import this file, and all programs that they start load it, too.
 */
process.env['CLOCK_AHEAD'] ??= String(Date.parse(process.env['TODAY'] ?? '2026-10-14T10:00+05:30') - Date.now());
export const AHEAD = Number(process.env['CLOCK_AHEAD']);

/**
 * Moves the clock of the current process or page by `ahead` ms. The function uses nothing else from this file, because it is also sent to
 * the browser.
 * @param {number} ahead
 */
export function moveClock(ahead) {
  const RealDate = Date;
  if (RealDate.name !== 'Date') return;
  const now = () => RealDate.now() + ahead;
  globalThis.Date = class MovedDate extends RealDate {
    constructor(...input) {
      super(...(input.length ? input : [now()]));
    }
    static now() {
      return now();
    }
  };
}

moveClock(AHEAD);
const importOption = `--import=${import.meta.url}`;
const options = process.env['NODE_OPTIONS'] ?? '';
if (!options.includes(importOption)) process.env['NODE_OPTIONS'] = `${options} ${importOption}`;
