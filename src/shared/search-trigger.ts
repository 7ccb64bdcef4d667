import { effect, type Signal, untracked } from '@angular/core';

/** What is searched for: a text that is too short yet is none. */
export function searchedIn(text: string | null | undefined, least: number): string {
  const query = text?.trim() ?? '';
  return query.length < least ? '' : query;
}

/**
 * Calls a search with its text once that rests: after a second, from three characters on. Without such a text it answers at once. Must be
 * called where a page is built. The function that it gives is for whoever found what they wanted while they typed on: the present text
 * is searched for no more.
 */
export function searchTrigger(
  text: Signal<string | null | undefined>,
  search: (text: string) => unknown,
  when: () => { pause?: number; least?: number } = () => ({}),
): () => void {
  const present = () => untracked(() => searchedIn(text(), when().least ?? 3));
  let previous = present();
  effect((onCleanup) => {
    const { pause = 1000, least = 3 } = untracked(when);
    const typed = searchedIn(text(), least);
    if (typed === previous) return;
    const timer = setTimeout(
      () => {
        // on a busy device the time may be up before another text reaches this effect
        if (typed === previous || typed !== present()) return;
        previous = typed;
        search(typed);
      },
      typed ? pause : 0,
    );
    onCleanup(() => clearTimeout(timer));
  });
  return () => void (previous = present());
}
