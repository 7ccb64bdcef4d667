// SHIFT_HOURS=27 npm test runs as if it were tomorrow: the sample data and what journeys expect of them depend on the day.
const shift = Number(process.env['SHIFT_HOURS'] ?? 0) * 3_600_000;
const Real = Date;
if (shift)
  globalThis.Date = class extends Real {
    constructor(...given) {
      super(...(given.length ? given : [Real.now() + shift]));
    }
    static now() {
      return Real.now() + shift;
    }
  };
