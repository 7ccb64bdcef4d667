import { effect, type EffectRef, inject, signal } from '@angular/core';
import { CREATION_MARKS, type OpenCreation } from '#core/backend/creation-marks';
import { type DraftKey, draftStore } from './draft-store';

/** `L`: what can be taken up again. `V`: how the page showed it. */
export interface Draft<V, L> {
  /** The address of the visit that it was written in. */
  at: string;
  view: V;
  open?: L;
  isTouched: boolean;
  /** What was sent of `open` and may be stored. */
  sent?: OpenCreation[];
  left?: L;
  leftSent?: OpenCreation[];
  /** The address of the visit that left it. */
  leftAt?: string;
  /** What was written at this visit is a record now. */
  isStored?: boolean;
}

/**
 * What a page takes down outlives a reload. What was typed and not handed on, before another search or visit, is offered again. Must be
 * made where the page is built.
 */
export class VisitDraft<V, L> {
  private readonly at = location.pathname;
  private readonly store;
  private readonly draft;
  /** The draft of this very visit, which goes on after a reload or a page above it. */
  readonly former;
  readonly left;
  /** What was left at a former visit, and what was sent of it. */
  private readonly offered: { left?: L; sent?: OpenCreation[]; at?: string };
  private readonly marks = inject(CREATION_MARKS);
  private following?: EffectRef;

  /** `subject`: what it is about, where one page writes about several things. */
  constructor(key: DraftKey, subject = '') {
    this.store = draftStore<V, L>(key, subject);
    this.draft = this.store.get();
    this.former = this.draft?.at === this.at ? this.draft : undefined;
    const { at, isTouched, open, sent, left, leftSent, leftAt } = this.draft ?? {};
    this.offered = !this.former && isTouched ? { left: open, sent, at } : { left, sent: leftSent, at: leftAt };
    this.left = signal(this.offered.left);
    // offered still, it would be stored twice
    if (this.offered.at) this.store.whenStored(this.offered.at, () => this.left.set(undefined));
  }

  keep(state: () => Pick<Draft<V, L>, 'view' | 'open' | 'isTouched' | 'isStored'>): void {
    this.following = effect(() => {
      const left = this.left();
      const { sent: leftSent, at: leftAt } = left === this.offered.left ? this.offered : {};
      const draft = { at: this.at, ...state(), sent: this.marks.openIn(this.at), left, leftSent, leftAt };
      this.store.set(draft);
    });
  }

  /** The page goes on with what was left: sent again, it is no second record. */
  takeUp(left: L): void {
    if (left === this.offered.left) this.marks.moveTo(this.at, this.offered.sent ?? []);
  }

  /** All of it is handed on: the browser's Forward finds an empty page. */
  end(): void {
    this.following?.destroy();
    this.store.set(null);
  }
}
