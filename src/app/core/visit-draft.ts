import { effect, type EffectRef, signal } from '@angular/core';

/** `L`: what can be taken up again. `V`: how the page showed it. */
export interface Draft<V, L> {
  /** The address of the visit that it was written in. */
  at: string;
  view: V;
  open?: L;
  isTouched: boolean;
  left?: L;
}

/**
 * What a page takes down outlives a reload. What was typed and not handed on, before another search or visit, is offered again. Must be
 * made where the page is built.
 */
export class VisitDraft<V, L> {
  private readonly at = location.pathname;
  private readonly draft;
  /** This very visit goes on, after a reload or a page above it. */
  readonly former;
  readonly left;
  private following?: EffectRef;

  constructor(private readonly store: { get(): Draft<V, L> | null; set(draft: Draft<V, L> | null): unknown }) {
    this.draft = store.get();
    this.former = this.draft?.at === this.at ? this.draft : undefined;
    this.left = signal(!this.former && this.draft?.isTouched ? this.draft.open : this.draft?.left);
  }

  keep(state: () => Omit<Draft<V, L>, 'at' | 'left'>): void {
    this.following = effect(() => {
      const draft = { at: this.at, ...state(), left: this.left() };
      try {
        this.store.set(draft);
      } catch {
        // a full store costs the draft, not the form
      }
    });
  }

  /** All of it is handed on: the browser's Forward finds an empty page. */
  end(): void {
    this.following?.destroy();
    this.store.set(null);
  }
}
