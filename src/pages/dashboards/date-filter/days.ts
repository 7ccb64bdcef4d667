const DAY = 86_400_000;
/** Between the first and the last one. */
const MOST = 31;

/** For a bar each. */
export const hasTooManyDays = (from: string, to: string) => (Date.parse(to.slice(0, 10)) - Date.parse(from.slice(0, 10))) / DAY > MOST;
