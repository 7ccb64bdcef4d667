import type { StorageService } from '#core/session/session';

const SESSION = ['vm.AUTH_INFO', 'vm.GARAGE_INFO'];

/**
 * All windows of a browser share one session. When another one signs out or changes the garage, this one starts afresh: what it shows
 * belongs to the former garage, and would be stored in the new one.
 */
export function followOtherWindows(storage: StorageService): void {
  addEventListener('storage', ({ key, oldValue, newValue }) => {
    if (oldValue && SESSION.includes(key ?? '') && idOf(oldValue) !== idOf(newValue)) location.replace(document.baseURI);
  });
  // the browser may bring back a whole page as it was left, before somebody else signed in
  let { owner } = storage;
  addEventListener('pagehide', () => ({ owner } = storage));
  addEventListener('pageshow', ({ persisted }) => persisted && owner !== storage.owner && location.replace(document.baseURI));
}

function idOf(record: string | null): unknown {
  const { garage_id, user_id } = (JSON.parse(record ?? 'null') ?? {}) as { garage_id?: number; user_id?: number };
  return garage_id ?? user_id;
}
