import { effect } from '@angular/core';

const TYPING_PAUSE_MS = 300;
/** Dispatched on `window` before another page opens above the current one. */
export const PAGE_LEAVE_EVENT = 'vm-leaves';

/**
 * Stores the user's input in the parameter `typed` of the page, so that it survives a reload. Phones unload a page while the user is in the
 * camera or another app. Must be called in an injection context.
 */
export function keepTyped<T>(page: { keep(params: { typed?: T }): void }, typed: () => T | undefined): void {
  effect((onCleanup) => {
    const latest = typed();
    const keep = () => page.keep({ typed: latest });
    const timer = setTimeout(keep, TYPING_PAUSE_MS);
    // events after which the timer may be too late; iPhones report only that the page is hidden. If the user goes back and then decides to
    // stay, the page had another URL when the timer ended
    const early = ['beforeunload', 'pagehide', 'popstate', PAGE_LEAVE_EVENT];
    for (const event of early) addEventListener(event, keep);
    onCleanup(() => {
      clearTimeout(timer);
      for (const event of early) removeEventListener(event, keep);
    });
  });
}
