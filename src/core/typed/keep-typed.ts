import { effect } from '@angular/core';

const TYPING_PAUSE_MS = 300;
/** Told to the window before another page opens above the one that stands. */
export const LEAVES = 'vm-leaves';

/**
 * What was typed outlives a reload, as the parameter "typed" of its visit: a phone's browser drops a page while the camera or another
 * app is used. Must be called where the page is built.
 */
export function keepTyped<T>(page: { keep(params: { typed?: T }): void }, typed: () => T | undefined): void {
  effect((onCleanup) => {
    const latest = typed();
    const keep = () => page.keep({ typed: latest });
    const timer = setTimeout(keep, TYPING_PAUSE_MS);
    // a reload or another page comes before the time is up, and iPhones tell only that the page hides; whoever goes back and then decides to
    // stay was at another address by then
    const early = ['beforeunload', 'pagehide', 'popstate', LEAVES];
    for (const event of early) addEventListener(event, keep);
    onCleanup(() => {
      clearTimeout(timer);
      for (const event of early) removeEventListener(event, keep);
    });
  });
}
