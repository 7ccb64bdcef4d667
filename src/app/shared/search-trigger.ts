import { effect, type Signal, untracked } from '@angular/core';

const PAUSE = 1000;
const LEAST = 3;

/**
 * Calls a search once its text rests: after a second, from three characters on. An emptied field answers at once. Must be called
 * where a page is built.
 */
export function searchTrigger(
  text: Signal<string | null | undefined>,
  search: (text: string) => unknown,
  { pause = PAUSE, least = LEAST } = {},
): void {
  let former = untracked(text)?.trim() ?? '';
  effect((onCleanup) => {
    const typed = text()?.trim() ?? '';
    if (typed === former || (typed && typed.length < least)) return;
    const timer = setTimeout(
      () => {
        former = typed;
        search(typed);
      },
      typed ? pause : 0,
    );
    onCleanup(() => clearTimeout(timer));
  });
}
