import { effect, type Signal, untracked } from '@angular/core';

/**
 * Calls a search with its text once that rests: after a second, from three characters on. An emptied field answers at once. Must be
 * called where a page is built.
 */
export function searchTrigger(
  text: Signal<string | null | undefined>,
  search: (text: string) => unknown,
  when: () => { pause?: number; least?: number } = () => ({}),
): void {
  let former = untracked(text)?.trim() ?? '';
  effect((onCleanup) => {
    const typed = text()?.trim() ?? '';
    const { pause = 1000, least = 3 } = untracked(when);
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
