import { signal, type Signal } from '@angular/core';
import { holdFocus } from '#core/screen/focus';

/** A failure that the user has been told about already. */
export class ReportedError extends Error {
  constructor(
    message?: string,
    /** Of the backend's answer; 0 when none came, 500 when nobody can read it. */
    readonly status = 0,
    /** What the first try of a creation has stored, when the user goes on with that. */
    readonly stored?: unknown,
  ) {
    super(message);
  }

  /** The backend said no: nothing was stored. */
  get isRefusal(): boolean {
    return this.status >= 400 && this.status < 500;
  }
}

export type UserAction<A extends unknown[]> = ((...args: A) => Promise<void>) & { busy: Signal<boolean> };

/** Every button that sends or opens a dialog: a second tap does nothing, and the button comes back whatever happens. */
export function userAction<A extends unknown[]>(action: (...args: A) => unknown): UserAction<A> {
  const busy = signal(false);
  const run = async (...args: A) => {
    if (busy()) return;
    const giveFocusBack = holdFocus();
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

/** Tells whether it worked; if it didn't, the user knows. */
export const succeeds = (work: Promise<unknown>): Promise<boolean> =>
  work.then(
    () => true,
    (error: unknown) => {
      if (!(error instanceof ReportedError)) throw error;
      return false;
    },
  );
