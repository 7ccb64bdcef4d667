const TIMEOUT_MS = 3000;

/** Waits for what the app can do without: until it is there, or three seconds. */
export const atMost3s = (optional: Promise<unknown>): Promise<unknown> =>
  Promise.race([optional, new Promise((resolve) => setTimeout(resolve, TIMEOUT_MS))]);
