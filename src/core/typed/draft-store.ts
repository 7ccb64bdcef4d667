import type { OpenCreation } from '#core/backend/idempotency-keys';
import type { StorageService, Stored } from '#core/session/session';

/** What a page took down at one visit. `L`: what can be taken up again. `V`: how the page showed it. */
export interface Draft<V, L> {
  view: V;
  open?: L;
  /** Something of `open` isn't handed on: another visit may go on with it. */
  isTouched: boolean;
  /** What was typed at this visit before another search. */
  left?: L;
  /** What was sent at this visit and may be stored. */
  sent?: OpenCreation[];
}

/** By subject, if there is any, and visit. Null once all of it is handed on. */
type Drafts<V = unknown, L = unknown> = Record<string, Draft<V, L> | null>;
declare module '#core/session/session' {
  interface Stored {
    DRAFT_BOOKING: Drafts;
    DRAFT_INTAKE: Drafts;
    DRAFT_REGISTRATION: Drafts;
    /** The subject is what is stocked in. */
    DRAFT_STOCK_IN: Drafts;
    /** The subject is the vehicle with its checklist. */
    DRAFT_INSPECTION: Drafts;
    /** New orders. */
    ORDER_TEMP_DATA: Drafts;
  }
}

export type DraftKey = Extract<
  keyof Stored,
  'ORDER_TEMP_DATA' | `DRAFT_${'BOOKING' | 'INTAKE' | 'REGISTRATION' | 'STOCK_IN' | 'INSPECTION'}`
>;

/** So many are written at once, at most: the oldest drafts go. */
const MAX_DRAFTS = 5;

const isOffered = (draft?: Draft<unknown, unknown> | null) => !!draft && (draft.isTouched || draft.left !== undefined);
/** Another window may still come back to it. */
const holdsWork = (draft: Draft<unknown, unknown> | null) => draft?.open !== undefined;

/** A device may still hold the single draft that all visits shared before. */
function byVisit(kept: object): object {
  if ('cart' in kept) return { ' ': { view: null, open: kept, isTouched: true } };
  return 'at' in kept ? { [` ${String(kept.at)}`]: kept } : kept;
}

/**
 * The drafts of one kind on this device. Each visit has its own, which it finds again after a reload or the browser's Back, whatever other
 * windows do meanwhile. What one visit left is offered to the next one.
 */
export class DraftStore<V, L> {
  private readonly own;
  /** The visit whose draft goes on here. */
  private taken?: string;
  private readonly owner;

  constructor(
    private readonly storage: Pick<StorageService, 'get' | 'set'>,
    private readonly key: DraftKey,
    private readonly subject = '',
  ) {
    this.own = `${subject} ${location.pathname}`;
    this.owner = storage.get('DRAFT_OWNER');
  }

  private get all(): Drafts<V, L> {
    return byVisit(this.storage.get(this.key) ?? {}) as Drafts<V, L>;
  }

  /** That of this very visit: null when all of it is handed on, undefined when the visit is new. */
  get previous(): Draft<V, L> | null | undefined {
    return this.all[this.own];
  }

  /** What other visits left, the latest first. */
  get offers(): { name: string; left?: L; sent?: OpenCreation[] }[] {
    const { own, subject } = this;
    return Object.entries(this.all)
      .filter(([name, draft]) => name !== own && name.startsWith(`${subject} `) && isOffered(draft))
      .map(([name, draft]) => ({ name, left: draft!.isTouched ? draft!.open : draft!.left, sent: draft!.sent }))
      .reverse();
  }
  isOffered(name: string): boolean {
    return isOffered(this.all[name]);
  }

  /** From the next `set` on, this isn't offered to anybody else. */
  takeUp(name: string): void {
    this.taken = name;
  }

  /** Throws when the browser's storage is full. */
  set(draft: Draft<V, L> | null): void {
    const { [this.own]: _own, ...others } = this.all;
    this.write({ ...(this.taken ? withdrawn(others, this.taken) : others), [this.own]: draft });
    this.taken = undefined;
  }

  /** What another visit left isn't offered any more. It stays with that one, which may still stand in another window. */
  withdraw(name: string): void {
    this.write(withdrawn(this.all, name));
  }

  /** What was written there is a record now, whichever visit has stored it. */
  end(isStored: (open: L) => boolean): void {
    const drafts = Object.entries(this.all).map(([name, draft]) => [name, draft?.open && isStored(draft.open) ? null : draft] as const);
    this.write(Object.fromEntries(drafts));
  }

  private write(drafts: Drafts<V, L>): void {
    // somebody else has signed in, in another window
    if (this.storage.get('DRAFT_OWNER') !== this.owner) return;
    const all = Object.entries(drafts);
    const offered = all.filter(([, draft]) => isOffered(draft)).slice(-MAX_DRAFTS);
    const others = all.filter(([, draft]) => !isOffered(draft));
    const held = others.filter(([, draft]) => holdsWork(draft)).slice(-MAX_DRAFTS);
    const empty = others.filter(([, draft]) => !holdsWork(draft)).slice(-MAX_DRAFTS);
    try {
      this.storage.set(this.key, Object.fromEntries([...empty, ...held, ...offered]));
    } catch {
      // what only another window may come back to makes room
      this.storage.set(this.key, Object.fromEntries(offered));
    }
  }
}

function withdrawn<V, L>(drafts: Drafts<V, L>, name: string): Drafts<V, L> {
  const draft = drafts[name];
  return draft ? { ...drafts, [name]: { ...draft, isTouched: false, left: undefined } } : drafts;
}
