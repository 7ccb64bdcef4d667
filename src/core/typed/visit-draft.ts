import { DestroyRef, effect, type EffectRef, inject, signal } from '@angular/core';
import { IDEMPOTENCY_KEYS } from '#core/backend/idempotency-keys';
import { StorageService } from '#core/session/session';
import { type Draft, type DraftKey, DraftStore } from './draft-store';

const TYPING_PAUSE_MS = 300;

/**
 * What a page takes down outlives a reload. What was typed and not handed on, before another search or visit, is offered again. Must be
 * made where the page is built.
 */
export class VisitDraft<V, L> {
  private readonly at = location.pathname;
  private readonly store;
  /** The draft of this very visit, which goes on after a reload or a page above it. */
  readonly previous;
  readonly left;
  /** What another visit left. */
  private readonly offered;
  private readonly marks = inject(IDEMPOTENCY_KEYS);
  private following?: EffectRef;
  private latest: Draft<V, L> | null = null;
  private timer?: ReturnType<typeof setTimeout>;

  /** `subject`: what it is about, where one page writes about several things. */
  constructor(key: DraftKey, subject = '') {
    this.store = new DraftStore<V, L>(inject(StorageService), key, subject);
    this.previous = this.store.previous ?? undefined;
    this.offered = this.previous?.left === undefined ? this.store.offers[0] : undefined;
    this.left = signal(this.previous?.left ?? this.offered?.left);

    // a phone's browser may drop the page at any time from here on
    addEventListener('pagehide', this.writeLate);
    addEventListener('storage', this.follow);
    inject(DestroyRef).onDestroy(() => {
      this.writeLate();
      removeEventListener('pagehide', this.writeLate);
      removeEventListener('storage', this.follow);
    });
  }

  private get isOffering(): boolean {
    return !!this.offered && this.left() === this.offered.left;
  }
  /** Another window has handed it on or taken it up: offered still, it would be stored twice. */
  private readonly follow = () => {
    if (this.isOffering && !this.store.isOffered(this.offered!.name)) this.left.set(undefined);
  };

  /** Long drafts aren't written with each key press. */
  keep(state: () => Pick<Draft<V, L>, 'view' | 'open' | 'isTouched'>): void {
    this.following = effect(() => {
      const left = this.left();
      this.latest = { ...state(), sent: this.marks.openIn(this.at), left: this.isOffering ? undefined : left };
      clearTimeout(this.timer);
      this.timer = setTimeout(this.write, TYPING_PAUSE_MS);
    });
  }
  private readonly write = () => {
    clearTimeout(this.timer);
    this.timer = undefined;
    try {
      this.store.set(this.latest);
    } catch {
      // a full store costs the draft, not the form
    }
  };
  /** So many visits may have followed in other windows that this one's draft had to go. */
  private readonly writeLate = () => {
    if (this.timer || (this.latest && this.store.previous === undefined)) this.write();
  };

  /** The page goes on with what was left: sent again, it is no second record. */
  takeUp(left: L): void {
    if (!this.offered || left !== this.offered.left) return;
    this.marks.moveTo(this.at, this.offered.sent ?? []);
    this.store.takeUp(this.offered.name);
  }

  /** Nobody is offered what was left any more. */
  throwAway(): void {
    if (this.isOffering) this.store.withdraw(this.offered!.name);
    this.left.set(undefined);
  }

  /** All of it is handed on: the browser's Forward finds an empty page. What was offered and left aside waits for the next visit. */
  end(): void {
    this.following?.destroy();
    this.latest = null;
    this.write();
  }
}
