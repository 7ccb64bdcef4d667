const PRESSES_NEEDED = 3;
const WITHIN_MS = 2000;

/** Returns a function that is called with the time of each press. It returns true for the third press within two seconds. */
export function pressCounter(): (now: number) => boolean {
  let recent: number[] = [];
  return (now) => {
    recent = [...recent.filter((time) => now - time < WITHIN_MS), now];
    return recent.length >= PRESSES_NEEDED;
  };
}
