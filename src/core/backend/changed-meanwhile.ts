import { ReportedError } from './busy';

/** What changes a stored record, and the record itself. */
export interface Dated {
  /**
   * When the record was changed last. A change that names it, as it was read, is refused with the status 412 if somebody else was faster;
   * one that doesn't isn't held up.
   */
  updated_at?: string;
}

/** The status of a change that was refused because somebody else was faster. */
export const OUTDATED = 412;

/** Whether a change was refused because somebody else was faster. The user knows. */
export const isOutdated = (error: unknown) => error instanceof ReportedError && error.status === OUTDATED;
