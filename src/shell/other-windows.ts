import type { StorageService } from '#core/session/session';

const SESSION = ['vm.AUTH_INFO', 'vm.GARAGE_INFO'];

/**
 * All windows of a browser share one session. If the user signs out or changes the garage in another window, this one reloads. Otherwise it
 * would show data of the previous garage and save it in the new one.
 */
export function followOtherWindows(storage: StorageService): void {
  addEventListener('storage', ({ key, oldValue, newValue }) => {
    if (oldValue && SESSION.includes(key ?? '') && idOf(oldValue) !== idOf(newValue)) location.replace(document.baseURI);
  });
  // the browser may restore a page from its cache that was left before another user signed in
  let { owner } = storage;
  addEventListener('pagehide', () => ({ owner } = storage));
  addEventListener('pageshow', ({ persisted }) => persisted && owner !== storage.owner && location.replace(document.baseURI));
}

function idOf(record: string | null): unknown {
  const { garage_id, user_id } = (JSON.parse(record ?? 'null') ?? {}) as { garage_id?: number; user_id?: number };
  return garage_id ?? user_id;
}
