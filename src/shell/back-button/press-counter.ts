const PRESSES_NEEDED = 3;
const WITHIN_MS = 2000;

/** Told the time of each press, says whether it is the third in a row within two seconds. */
export function pressCounter(): (now: number) => boolean {
  let recent: number[] = [];
  return (now) => {
    recent = [...recent.filter((time) => now - time < WITHIN_MS), now];
    return recent.length >= PRESSES_NEEDED;
  };
}
