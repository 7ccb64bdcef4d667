const PRESSES = 3;
const WITHIN = 2000;

/** Told the time of each press, says whether it is the third in a row within two seconds. */
export function pressCounter(): (now: number) => boolean {
  let recent: number[] = [];
  return (now) => {
    recent = [...recent.filter((time) => now - time < WITHIN), now];
    return recent.length >= PRESSES;
  };
}
