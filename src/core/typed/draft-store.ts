import type { OpenCreation } from '#core/backend/idempotency-keys';
import type { StorageService, Stored } from '#core/session/session';

/** What a page stores during one visit. `L` is the input that can be continued, `V` how the page showed it. */
export interface Draft<V, L> {
  view: V;
  /** The input of this visit. */
  open?: L;
  /** `open` contains input that isn't saved yet, so that another visit can continue with it. */
  isTouched: boolean;
  /** Input from the same visit, before the user searched for something else. */
  left?: L;
  /** Requests of this visit that may be stored. */
  sent?: OpenCreation[];
}

/**
 * The keys consist of the subject, if any, and the path, which has a different suffix for each visit. The draft is null once everything is
 * saved.
 */
type Drafts<V = unknown, L = unknown> = Record<string, Draft<V, L> | null>;
declare module '#core/session/session' {
  interface Stored {
    DRAFT_BOOKING: Drafts;
    DRAFT_INTAKE: Drafts;
    DRAFT_REGISTRATION: Drafts;
    /** The subject is the purchase or purchase order that is being received, or "free" for a new purchase. */
    DRAFT_STOCK_IN: Drafts;
    /** The subject is the vehicle and its checklist. */
    DRAFT_INSPECTION: Drafts;
    /** Drafts of new orders. */
    ORDER_TEMP_DATA: Drafts;
  }
}

export type DraftKey = Extract<
  keyof Stored,
  'ORDER_TEMP_DATA' | `DRAFT_${'BOOKING' | 'INTAKE' | 'REGISTRATION' | 'STOCK_IN' | 'INSPECTION'}`
>;

/** The maximum of drafts with unsaved input, and of the others. The oldest ones are deleted. */
const MAX_DRAFTS = 5;

const isOffered = (draft?: Draft<unknown, unknown> | null) => !!draft && (draft.isTouched || draft.left !== undefined);
/** Another window may still need the draft. */
const hasInput = (draft: Draft<unknown, unknown> | null) => draft?.open !== undefined;

/** Earlier versions stored a single draft for all visits. It may still exist on a device. */
function byVisit(kept: object): object {
  if ('cart' in kept) return { ' ': { view: null, open: kept, isTouched: true } };
  return 'at' in kept ? { [` ${String(kept.at)}`]: kept } : kept;
}

/**
 * The drafts of one kind on this device. Each visit has its own draft, which it finds again after a reload or with the browser's Back
 * button, whatever happens in other windows. Unsaved input is offered to the next visit.
 */
export class DraftStore<V, L> {
  private readonly ownName;
  /** The visit whose draft the user continues here. */
  private resumedDraft?: string;
  private readonly owner;

  constructor(
    private readonly storage: Pick<StorageService, 'get' | 'set'>,
    private readonly key: DraftKey,
    private readonly subject = '',
  ) {
    this.ownName = `${subject} ${location.pathname}`;
    this.owner = storage.get('DRAFT_OWNER');
  }

  private get all(): Drafts<V, L> {
    return byVisit(this.storage.get(this.key) ?? {}) as Drafts<V, L>;
  }

  /** The draft of this visit: null if everything is saved, undefined if the visit is new. */
  get previous(): Draft<V, L> | null | undefined {
    return this.all[this.ownName];
  }

  /** Unsaved input of other visits, the latest first. */
  get offers(): { name: string; left?: L; sent?: OpenCreation[] }[] {
    const { ownName, subject } = this;
    return Object.entries(this.all)
      .filter(([name, draft]) => name !== ownName && name.startsWith(`${subject} `) && isOffered(draft))
      .map(([name, draft]) => ({ name, left: draft!.isTouched ? draft!.open : draft!.left, sent: draft!.sent }))
      .reverse();
  }
  isOffered(name: string): boolean {
    return isOffered(this.all[name]);
  }

  /** The next `set` stops offering this draft to other visits. */
  resume(name: string): void {
    this.resumedDraft = name;
  }

  /** Throws if the browser's storage is full. */
  set(draft: Draft<V, L> | null): void {
    const { [this.ownName]: _own, ...others } = this.all;
    this.write({ ...(this.resumedDraft ? withoutOffer(others, this.resumedDraft) : others), [this.ownName]: draft });
    this.resumedDraft = undefined;
  }

  /** Stops offering the draft of another visit. It isn't deleted, because that visit may still be open in another window. */
  stopOffering(name: string): void {
    this.write(withoutOffer(this.all, name));
  }

  /** Deletes the drafts of a record that is stored now, whichever visit has stored it. */
  end(isStored: (open: L) => boolean): void {
    const drafts = Object.entries(this.all).map(([name, draft]) => [name, draft?.open && isStored(draft.open) ? null : draft] as const);
    this.write(Object.fromEntries(drafts));
  }

  private write(drafts: Drafts<V, L>): void {
    // another user has signed in, in another window
    if (this.storage.get('DRAFT_OWNER') !== this.owner) return;
    const all = Object.entries(drafts);
    const offered = all.filter(([, draft]) => isOffered(draft)).slice(-MAX_DRAFTS);
    const others = all.filter(([, draft]) => !isOffered(draft));
    const withInput = others.filter(([, draft]) => hasInput(draft)).slice(-MAX_DRAFTS);
    const empty = others.filter(([, draft]) => !hasInput(draft)).slice(-MAX_DRAFTS);
    try {
      this.storage.set(this.key, Object.fromEntries([...empty, ...withInput, ...offered]));
    } catch {
      // makes room by deleting the drafts that only another window may need
      this.storage.set(this.key, Object.fromEntries(offered));
    }
  }
}

function withoutOffer<V, L>(drafts: Drafts<V, L>, name: string): Drafts<V, L> {
  const draft = drafts[name];
  return draft ? { ...drafts, [name]: { ...draft, isTouched: false, left: undefined } } : drafts;
}
