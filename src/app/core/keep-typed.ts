import { effect } from '@angular/core';

const PAUSE = 300;

/**
 * What was typed outlives a reload, as the parameter "typed" of its visit: a phone's browser drops a page while the camera or another
 * app is used. Must be called where the page is built.
 */
export function keepTyped<T>(page: { keep(params: { typed?: T }): void }, typed: () => T | undefined): void {
  effect((onCleanup) => {
    const latest = typed();
    const timer = setTimeout(() => page.keep({ typed: latest }), PAUSE);
    onCleanup(() => clearTimeout(timer));
  });
}
