import { computed, signal, type Signal } from '@angular/core';
import { isOutdated } from '#core/backend/changed-meanwhile';
import { changedMembers } from './changed-members';
import { keepTyped } from './keep-typed';

interface Visit<F> {
  readonly params: { typed?: Partial<F> };
  keep(params: { typed?: Partial<F> }): void;
}
interface Source<R, F> {
  /** The record as the page was opened with it: shown at once, and old after a reload. */
  held: R;
  read: () => Promise<R>;
  toForm: (record: R) => F;
  /** For a member that holds more than one thing: what is left of the typed ones beside what others stored. */
  merge?: (typed: Partial<F>, before: F, stored: F) => Partial<F>;
}

/**
 * The form of a stored record: as it is stored now, but for what was typed here. Must be made where the page is built. The page calls
 * `refresh` at each entry and waits for `latest` before it saves. Its request names the `updated_at` of that and goes through `sending`;
 * the answer goes to `take`, as in CustomerInfoPage.
 */
export class EditedRecord<R, F extends object> {
  private readonly held;
  /** As it was last read. */
  readonly record: Signal<R>;
  private readonly stored;
  readonly form;
  /** Undefined while nothing would be lost. It outlives a reload. */
  readonly typed;
  private reading?: Promise<R>;

  constructor(
    private readonly page: Visit<F>,
    private readonly source: Source<R, F>,
  ) {
    this.held = signal(source.held);
    this.record = this.held.asReadonly();
    this.stored = computed(() => source.toForm(this.held()));
    this.form = signal<F>({ ...this.stored(), ...page.params.typed });
    this.typed = computed(() => {
      const changed = changedMembers(this.form(), this.stored());
      return Object.keys(changed).length ? changed : undefined;
    });
    keepTyped(page, this.typed);
  }

  set(changes: Partial<F>): void {
    this.form.update((form) => ({ ...form, ...changes }));
  }

  /** Reads the record again: somebody may have changed it, and so may this page before a reload. */
  refresh(): void {
    this.read().catch(() => undefined);
  }

  /**
   * The record as it is stored at this moment, whatever others did since the page was entered. Without it nothing can be saved: an old
   * copy would write former values over newer ones.
   */
  async latest(): Promise<R> {
    await this.read();
    return this.held();
  }

  /** Waits for a change. When somebody else was faster, the form shows what they stored, but for what was typed here. */
  async sending<T>(change: Promise<T>): Promise<T> {
    try {
      return await change;
    } catch (error) {
      if (isOutdated(error)) this.refresh();
      throw error;
    }
  }

  private async read(): Promise<void> {
    const reading = (this.reading = this.source.read());
    const record = await reading;
    // a former answer may come late
    if (this.reading !== reading) return;
    const typed = this.typed();
    const { merge, toForm } = this.source;
    this.show(record, typed && merge ? merge(typed, this.stored(), toForm(record)) : typed);
  }

  /** What was typed is stored now. */
  take(record: R): void {
    this.show(record);
    this.page.keep({ typed: undefined });
  }

  private show(record: R, typed?: Partial<F>): void {
    this.held.set(record);
    this.form.set({ ...this.stored(), ...typed });
  }
}
