const TIMEOUT_MS = 3000;

/** Waits for something that the app can do without, but no longer than three seconds. */
export const limitTo3Seconds = (optional: Promise<unknown>): Promise<unknown> =>
  Promise.race([optional, new Promise((resolve) => setTimeout(resolve, TIMEOUT_MS))]);
