import { DestroyRef, effect, type EffectRef, inject, signal } from '@angular/core';
import { IDEMPOTENCY_KEYS } from '#core/backend/idempotency-keys';
import { StorageService } from '#core/session/session';
import { type Draft, type DraftKey, DraftStore } from './draft-store';

const TYPING_PAUSE_MS = 300;

/**
 * Stores the input of a page, so that it survives a reload. Unsaved input of an earlier visit, or from before another search, is offered to
 * the user again as `unfinishedInput`. Must be created in an injection context.
 */
export class VisitDraft<V, L> {
  private readonly pathname = location.pathname;
  private readonly store;
  /** The draft of this visit, from before a reload or before another page was opened above. */
  readonly previous;
  readonly unfinishedInput;
  /** The draft of an earlier visit, which is offered to the user. */
  private readonly offered;
  private readonly idempotencyKeys = inject(IDEMPOTENCY_KEYS);
  private following?: EffectRef;
  private latest: Draft<V, L> | null = null;
  private timer?: ReturnType<typeof setTimeout>;

  /** `subject` tells apart the drafts of a page that is used for several things. */
  constructor(key: DraftKey, subject = '') {
    this.store = new DraftStore<V, L>(inject(StorageService), key, subject);
    this.previous = this.store.previous ?? undefined;
    this.offered = this.previous?.left === undefined ? this.store.offers[0] : undefined;
    this.unfinishedInput = signal(this.previous?.left ?? this.offered?.left);

    // from now on, the phone may unload the page at any time
    addEventListener('pagehide', this.writeLate);
    addEventListener('storage', this.checkOffer);
    inject(DestroyRef).onDestroy(() => {
      this.writeLate();
      removeEventListener('pagehide', this.writeLate);
      removeEventListener('storage', this.checkOffer);
    });
  }

  private get isOffering(): boolean {
    return !!this.offered && this.unfinishedInput() === this.offered.left;
  }
  /** Stops offering the draft if it was saved or continued in another window. Otherwise it could be saved twice. */
  private readonly checkOffer = () => {
    if (this.isOffering && !this.store.isOffered(this.offered!.name)) this.unfinishedInput.set(undefined);
  };

  /** Stores the draft whenever `state` changes, but not with every key press, because drafts can be long. */
  keep(state: () => Pick<Draft<V, L>, 'view' | 'open' | 'isTouched'>): void {
    this.following = effect(() => {
      const input = this.unfinishedInput();
      this.latest = { ...state(), sent: this.idempotencyKeys.creationsOf(this.pathname), left: this.isOffering ? undefined : input };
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
      // if the browser's storage is full, the draft is lost, but the form still works
    }
  };
  /** Stores the draft if it is waiting to be stored, or if it was deleted because of newer drafts in other windows. */
  private readonly writeLate = () => {
    if (this.timer || (this.latest && this.store.previous === undefined)) this.write();
  };

  /**
   * Called when the user continues the offered draft. Takes over its requests, so that a record which is already stored isn't created
   * twice.
   */
  resume(input: L): void {
    if (!this.offered || input !== this.offered.left) return;
    this.idempotencyKeys.moveTo(this.pathname, this.offered.sent ?? []);
    this.store.resume(this.offered.name);
  }

  /** Discards the offered draft. */
  discard(): void {
    if (this.isOffering) this.store.stopOffering(this.offered!.name);
    this.unfinishedInput.set(undefined);
  }

  /**
   * Called when everything is saved, so that the browser's Forward button leads to an empty page. An offered draft that the user has
   * ignored is offered to the next visit.
   */
  end(): void {
    this.following?.destroy();
    this.latest = null;
    this.write();
  }
}
