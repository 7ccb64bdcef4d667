const DAY = 86_400_000;
/** The most days between the first and the last one. */
const MAX_DAYS = 31;

/** Whether there are too many days for a bar each. */
export const hasTooManyDays = (from: string, to: string) => (Date.parse(to.slice(0, 10)) - Date.parse(from.slice(0, 10))) / DAY > MAX_DAYS;
