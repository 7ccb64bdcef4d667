import { DestroyRef, inject } from '@angular/core';
import { StorageService } from '#core/session/session';
import type { Draft } from '#core/typed/visit-draft';
import type { PurchaseDraft } from '#blocks/stock-in/purchase';

type Kept<V> = Draft<V, PurchaseDraft>;
declare module '#core/session/session' {
  interface Stored {
    /** By what is stocked in. */
    DRAFT_STOCK_IN: Record<string, Kept<unknown>>;
  }
}

const PAUSE = 300;
/** So many deliveries are entered at once, at most: the drafts of others go. */
const MOST = 5;

/**
 * Where a `VisitDraft` of a purchase is kept: a draft for each purchase order, and one for what comes without. Long ones aren't written
 * with each key press. Must be made where the page is built.
 */
export function purchaseDraftStore<V>(subject: string) {
  const storage = inject(StorageService);
  let latest: Kept<V> | null | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const write = () => {
    clearTimeout(timer);
    if (latest === undefined) return;
    const { [subject]: _former, ...others } = storage.get('DRAFT_STOCK_IN') ?? {};
    const drafts = latest ? { ...others, [subject]: latest } : others;
    latest = undefined;
    try {
      storage.set('DRAFT_STOCK_IN', Object.fromEntries(Object.entries(drafts).slice(-MOST)));
    } catch {
      // a full store costs the draft, not the form
    }
  };
  // a phone's browser may drop the page at any time from here on
  addEventListener('pagehide', write);
  inject(DestroyRef).onDestroy(() => {
    write();
    removeEventListener('pagehide', write);
  });

  return {
    get: () => (storage.get('DRAFT_STOCK_IN')?.[subject] as Kept<V> | undefined) ?? null,
    set: (draft: Kept<V> | null) => {
      latest = draft;
      clearTimeout(timer);
      if (draft) timer = setTimeout(write, PAUSE);
      else write();
    },
  };
}
