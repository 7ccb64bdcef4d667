import { effect, type Signal, untracked } from '@angular/core';

/** Returns the text to search for, or "" if it is too short. */
export function toQuery(text: string | null | undefined, minChars: number): string {
  const query = text?.trim() ?? '';
  return query.length < minChars ? '' : query;
}

/**
 * Calls `search` when the text hasn't changed for a second and has at least three characters, unless `when` returns other values. If the
 * text becomes too short, `search` is called with "" immediately. Must be called in an injection context.
 *
 * Returns a function to call when the user has already found something while typing. The current text is then not searched for.
 */
export function searchTrigger(
  text: Signal<string | null | undefined>,
  search: (text: string) => unknown,
  when: () => { pause?: number; minChars?: number } = () => ({}),
): () => void {
  const currentQuery = () => untracked(() => toQuery(text(), when().minChars ?? 3));
  let previous = currentQuery();
  effect((onCleanup) => {
    const { pause = 1000, minChars = 3 } = untracked(when);
    const typed = toQuery(text(), minChars);
    if (typed === previous) return;
    const timer = setTimeout(
      () => {
        // on a busy device, the timer may end before a newer text reaches this effect
        if (typed === previous || typed !== currentQuery()) return;
        previous = typed;
        search(typed);
      },
      typed ? pause : 0,
    );
    onCleanup(() => clearTimeout(timer));
  });
  return () => void (previous = currentQuery());
}
