const DAY_MS = 86_400_000;
/** The largest difference between the first and the last day. */
const MAX_DAYS = 31;

/** Whether there are too many days to show a bar for each. */
export const hasTooManyDays = (from: string, to: string) =>
  (Date.parse(to.slice(0, 10)) - Date.parse(from.slice(0, 10))) / DAY_MS > MAX_DAYS;
