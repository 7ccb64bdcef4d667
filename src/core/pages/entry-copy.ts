import { windowStore } from '#core/session/window-store';

const STORAGE_KEY = 'vm.ENTRY';

interface Copy {
  pathname: string;
  entry: unknown;
}
/** Parameters may contain maps, which JSON doesn't know. A picture can't be copied and is left out. */
export const writeCopy = (copy: Copy) =>
  JSON.stringify(copy, (_key, value: unknown) =>
    value instanceof Map ? { mapEntries: [...(value as Map<unknown, unknown>)] } : value instanceof Blob ? undefined : value,
  );
export const readCopy = (text: string) =>
  JSON.parse(text, (_key, value: { mapEntries?: [unknown, unknown][] } | null) =>
    value?.mapEntries ? new Map(value.mapEntries) : value,
  ) as Copy;

/**
 * If a page is reloaded without a connection, the browser shows an error and forgets the page's history entry, which contains its parameters
 * and the user's input. So this stores a copy whenever the page is hidden or left, and restores it when the page loads again. Must be called
 * before the router reads the entry.
 */
export function keepEntryCopy(): void {
  restoreEntry();
  // happens after `pagehide`, with which forms store their latest input
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState !== 'hidden') return;
    windowStore.setItem(STORAGE_KEY, writeCopy({ pathname: location.pathname, entry: history.state }));
  });
}

function restoreEntry(): void {
  const stored = windowStore.getItem(STORAGE_KEY);
  if (!stored || history.state !== null) return;
  const { pathname, entry } = readCopy(stored);
  if (pathname === location.pathname) history.replaceState(entry, '');
}
