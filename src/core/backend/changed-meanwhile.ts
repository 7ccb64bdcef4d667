import { ReportedError } from './busy';

/** What changes a stored record, and the record itself. */
export interface Dated {
  /**
   * When the record was changed last. A change that names it, as it was read, is refused with the status 412 if somebody else was faster;
   * one that doesn't isn't held up. Null says that whatever is stored by now shall be replaced.
   */
  updated_at?: string | null;
}

/** The status of a change that was refused because somebody else was faster. */
export const OUTDATED = 412;

/** Whether a change was refused because somebody else was faster. The user knows. */
export const isOutdated = (error: unknown) => error instanceof ReportedError && error.status === OUTDATED;

/** The status of a creation that was refused because its first attempt, of which no answer came, was stored with other content. */
export const STORED_BEFORE = 409;

/** Waits for a creation. `goOn`: gets what its first try stored after all, when the user goes on with that. It fails then, too. */
export const orFirstTry = <T>(creation: Promise<T>, goOn: (first: T) => unknown): Promise<T> =>
  creation.catch(async (error: unknown) => {
    if (error instanceof ReportedError && error.stored) await goOn(error.stored as T);
    throw error;
  });

/** Whether a creation was refused because its first attempt was stored. The user knows. */
export const wasStoredBefore = (error: unknown) => error instanceof ReportedError && error.status === STORED_BEFORE;

/**
 * Whether somebody else was faster, or a rule is against it: the page reads anew what it shows. It doesn't after its own first attempt, which
 * would change what is typed.
 */
export const wasRefused = (error: unknown) => error instanceof ReportedError && error.isRefusal && error.status !== STORED_BEFORE;
