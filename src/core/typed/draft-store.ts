import { DestroyRef, inject } from '@angular/core';
import { StorageService, type Stored } from '#core/session/session';
import type { Draft } from './visit-draft';

/** Null for what is stored: another window may still offer it. */
type Drafts = Record<string, Draft<unknown, unknown> | null>;
declare module '#core/session/session' {
  interface Stored {
    // each by its subject, if it has any, and the visit in which it is entered
    DRAFT_BOOKING: Drafts;
    DRAFT_INTAKE: Drafts;
    DRAFT_REGISTRATION: Drafts;
    /** The subject is what is stocked in. */
    DRAFT_STOCK_IN: Drafts;
    /** The subject is the vehicle with its checklist. */
    DRAFT_INSPECTION: Drafts;
  }
}

export type DraftKey = Extract<keyof Stored, `DRAFT_${'BOOKING' | 'INTAKE' | 'REGISTRATION' | 'STOCK_IN' | 'INSPECTION'}`>;

const PAUSE = 300;
/** So many are written at once, at most: the oldest drafts go. */
const MOST = 5;

/** The latest drafts, and beside them the latest visits that hold nothing. */
function latestOf(drafts: Drafts): Drafts {
  const all = Object.entries(drafts);
  const isHeld = ([, draft]: (typeof all)[number]) => !!draft && (draft.isTouched || draft.left !== undefined);
  const held = all.filter(isHeld).slice(-MOST);
  return Object.fromEntries(
    all
      .filter((one) => !isHeld(one))
      .slice(-MOST)
      .concat(held),
  );
}

/**
 * Where a `VisitDraft` of one subject is kept. Two windows have two drafts of it, and the latest one that another visit left is offered.
 * Long ones aren't written with each key press. Must be made where the page is built.
 */
export function draftStore<V, L>(key: DraftKey, subject: string) {
  const storage = inject(StorageService);
  const gone = inject(DestroyRef);
  const own = `${subject} ${location.pathname}`;
  /** The visit whose draft is taken over. */
  let former = own;
  let latest: Draft<V, L> | null | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const write = () => {
    clearTimeout(timer);
    if (latest === undefined) return;
    const { [own]: _own, [former]: _former, ...others } = storage.get(key) ?? {};
    former = own;
    try {
      storage.set(key, latestOf({ ...others, [own]: latest }));
    } catch {
      // a full store costs the draft, not the form
    }
  };
  // a phone's browser may drop the page at any time from here on; another window may have taken the draft over meanwhile
  addEventListener('pagehide', write);
  gone.onDestroy(() => {
    write();
    removeEventListener('pagehide', write);
  });

  return {
    get(): Draft<V, L> | null {
      const drafts = storage.get(key) ?? {};
      if (!(own in drafts)) former = Object.keys(drafts).findLast((name) => drafts[name] && name.startsWith(`${subject} `)) ?? own;
      return (drafts[former] as Draft<V, L> | undefined) ?? null;
    },
    set(draft: Draft<V, L> | null): void {
      latest = draft;
      clearTimeout(timer);
      if (draft) timer = setTimeout(write, PAUSE);
      else write();
    },
    whenStored(at: string, tell: () => void): void {
      const name = `${subject} ${at}`;
      const look = () => {
        const drafts = storage.get(key) ?? {};
        const isStored = drafts[name] === null || drafts[name]?.isStored;
        if (name !== own && isStored) tell();
      };
      look();
      addEventListener('storage', look);
      gone.onDestroy(() => removeEventListener('storage', look));
    },
  };
}
