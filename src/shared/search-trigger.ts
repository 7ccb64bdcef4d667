import { effect, type Signal, untracked } from '@angular/core';

/**
 * Calls a search with its text once that rests: after a second, from three characters on. An emptied field answers at once. Must be
 * called where a page is built. The function that it gives is for whoever found what they wanted while they typed on: the present text
 * is searched for no more.
 */
export function searchTrigger(
  text: Signal<string | null | undefined>,
  search: (text: string) => unknown,
  when: () => { pause?: number; least?: number } = () => ({}),
): () => void {
  const present = () => untracked(text)?.trim() ?? '';
  let former = present();
  effect((onCleanup) => {
    const typed = text()?.trim() ?? '';
    const { pause = 1000, least = 3 } = untracked(when);
    if (typed === former || (typed && typed.length < least)) return;
    const timer = setTimeout(
      () => {
        // on a busy device the time may be up before another text reaches this effect
        if (typed === former || typed !== present()) return;
        former = typed;
        search(typed);
      },
      typed ? pause : 0,
    );
    onCleanup(() => clearTimeout(timer));
  });
  return () => void (former = present());
}
