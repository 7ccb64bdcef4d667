import { ReportedError } from './busy';

/** A record that is protected from overwriting a colleague's changes, and the requests that change it. */
export interface Versioned {
  /**
   * The time of the last change. A request that contains the time which the client has read is refused with status 412 if the record was
   * changed since. Without a time, the change is accepted; null replaces whatever is stored.
   */
  updated_at?: string | null;
}

/** The status of a change that was refused because a colleague was faster. */
export const OUTDATED = 412;

export const isOutdated = (error: unknown) => error instanceof ReportedError && error.status === OUTDATED;

/** The status of a new record that was refused because an earlier attempt, which got no response, had stored it with other content. */
export const ALREADY_STORED = 409;

/**
 * Waits for a request that creates a record. If an earlier attempt had already stored it and the user wants to continue with that record,
 * calls `continueWith`. The returned promise is rejected in this case, too.
 */
export const continueIfStored = <T>(creation: Promise<T>, continueWith: (stored: T) => unknown): Promise<T> =>
  creation.catch(async (error: unknown) => {
    if (error instanceof ReportedError && error.stored) await continueWith(error.stored as T);
    throw error;
  });

/** Whether a record was refused because an earlier attempt had already stored it. */
export const wasAlreadyStored = (error: unknown) => error instanceof ReportedError && error.status === ALREADY_STORED;

/**
 * Whether the backend has refused a request because of a colleague's change or a rule, so that the page should reload its data. False if an
 * earlier attempt of the same form was stored, because reloading would change the user's input.
 */
export const wasRefused = (error: unknown) => error instanceof ReportedError && error.isRefusal && error.status !== ALREADY_STORED;
