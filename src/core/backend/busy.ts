import { signal, type Signal } from '@angular/core';
import { rememberFocus } from '#core/screen/focus';

/** An error that the user has already been told about. */
export class ReportedError extends Error {
  constructor(
    message?: string,
    /** The HTTP status of the response: 0 if none came, 500 if it couldn't be read. */
    readonly status = 0,
    /** The record that an earlier attempt had stored, if the user wants to continue with it. */
    readonly stored?: unknown,
  ) {
    super(message);
  }

  /** Whether the backend has refused the request. Nothing was stored then. */
  get isRefusal(): boolean {
    return this.status >= 400 && this.status < 500;
  }
}

export type UserAction<A extends unknown[]> = ((...args: A) => Promise<void>) & { busy: Signal<boolean> };

/**
 * Wraps the action of a button that sends a request or opens a dialog. While it runs, `busy` is true and further taps do nothing. Errors
 * that the user has been told about end here.
 */
export function userAction<A extends unknown[]>(action: (...args: A) => unknown): UserAction<A> {
  const busy = signal(false);
  const run = async (...args: A) => {
    if (busy()) return;
    const giveFocusBack = rememberFocus();
    busy.set(true);
    try {
      await action(...args);
    } catch (error) {
      if (!(error instanceof ReportedError)) throw error;
    } finally {
      busy.set(false);
      void giveFocusBack();
    }
  };
  return Object.assign(run, { busy: busy.asReadonly() });
}

/** Whether the work has succeeded. If not, the user has already been told. */
export const succeeds = (work: Promise<unknown>): Promise<boolean> =>
  work.then(
    () => true,
    (error: unknown) => {
      if (!(error instanceof ReportedError)) throw error;
      return false;
    },
  );
