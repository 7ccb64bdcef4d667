import { computed, inject, linkedSignal, signal, type Signal } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { isOutdated } from '#core/backend/changed-meanwhile';
import { LoaderService } from '#core/backend/loader';
import { UtilService } from '#core/messages/util';
import { localDay } from '#core/words/dates';
import { t } from '#core/words/translation';
import { changedMembers } from './changed-members';
import { contested } from './contested';
import { keepTyped } from './keep-typed';

interface Kept<F> {
  typed?: Partial<F>;
  /** What the typed members took the place of. */
  replaced?: Partial<F>;
}
interface Visit<F> {
  readonly params: Kept<F>;
  keep(params: Kept<F>): void;
}
interface Source<R, F> {
  /** The record as the page was opened with it: shown at once, and old after a reload. */
  held: R;
  read: () => Promise<R>;
  toForm: (record: R) => F;
  /** What was changed, with what belongs to it; each member that differs unless said. */
  changes?: (form: F, stored: F) => Partial<F>;
  /**
   * For a member that holds more than one thing: what is left of the typed ones beside what others stored. `sent`: what may be stored of
   * this form itself, since no answer came.
   */
  merge?: (typed: Partial<F>, before: F, stored: F, sent?: F) => Partial<F>;
}

/** What somebody wrote, without the names of choices and the addresses of pictures. */
const written = (values: unknown[]) =>
  values
    .filter((value): value is string => typeof value === 'string' && /\S/.test(value) && !/^(https?|data):/.test(value))
    .map((value) => (/^\d{4}-\d\d-\d\d(T|$)/.test(value) ? localDay(value) : value));

/**
 * The form of a stored record: as it is stored now, but for what was typed here. Where somebody else has changed the same meanwhile, the
 * user says before it is saved whose change stays. Must be made where the page is built. The page calls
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
  /** What the typed members took the place of: another value that is stored by now is somebody else's. */
  readonly replaced;
  /** Without an answer nobody knows whether it is stored. */
  private readonly sent = signal<F | undefined>(undefined);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private reading?: Promise<R>;

  constructor(
    private readonly page: Visit<F>,
    private readonly source: Source<R, F>,
  ) {
    this.held = signal(source.held);
    this.record = this.held.asReadonly();
    this.stored = computed(() => source.toForm(this.held()));
    this.form = signal<F>({ ...this.stored(), ...page.params.typed });
    const { changes = changedMembers } = source;
    this.typed = computed(() => {
      const [form, sent] = [this.form(), this.sent()];
      // the former value, typed again, corrects what may be stored by now
      const changed = { ...changes(form, this.stored()), ...(sent && changes(form, sent)) };
      return Object.keys(changed).length ? changed : undefined;
    });
    const { replaced: kept } = page.params;
    this.replaced = linkedSignal<Partial<F> | undefined, Partial<F>>({
      source: this.typed,
      computation: (typed = {}, former) => {
        const before: Partial<F> = { ...this.stored(), ...(former ? former.value : kept) };
        return Object.fromEntries(Object.keys(typed).map((name) => [name, before[name as keyof F]])) as Partial<F>;
      },
    });
    keepTyped({ keep: ({ typed }) => page.keep({ typed, replaced: typed && this.replaced() }) }, this.typed);
  }

  set(changes: Partial<F>): void {
    this.form.update((form) => ({ ...form, ...changes }));
  }

  /** Reads the record again: somebody may have changed it, and so may this page before a reload. */
  refresh(): void {
    this.read().catch(() => undefined);
  }

  /** The same for a page that can't do without. */
  async load(): Promise<R> {
    await this.read();
    return this.held();
  }

  /**
   * The record as it is stored at this moment, whatever others did since the page was entered. Without it nothing can be saved: an old
   * copy would write former values over newer ones. Fails, too, when the user wants to look at what somebody else has changed.
   */
  async latest(): Promise<R> {
    // saving has begun: Back would ask about changes that are stored by the time of the answer
    await this.loader.during(this.read());
    await this.settle();
    return this.held();
  }

  /** Nobody's change takes the place of somebody else's without a word. */
  private async settle(): Promise<void> {
    const [stored, { changes = changedMembers }] = [this.stored(), this.source];
    const theirs = contested(this.replaced(), stored, this.sent());
    if (!Object.keys(theirs).length) return;
    const texts = written(Object.values(theirs)).join(', ');
    const keepsMine = await this.util.keepsMine(texts && t('Stored now: {{texts}}', { texts }));
    if (keepsMine === undefined) throw new ReportedError('Somebody else was faster');
    const form = this.form();
    const mine = Object.fromEntries(Object.keys(theirs).map((name) => [name, form[name as keyof F]])) as Partial<F>;
    // with what belongs to it
    if (!keepsMine) this.set(changes(stored, { ...stored, ...mine }));
    this.replaced.set({});
  }

  /** Waits for a change. When somebody else was faster, the form shows what they stored, but for what was typed here. */
  async sending<T>(change: Promise<T>): Promise<T> {
    const before = this.sent();
    this.sent.set(this.form());
    try {
      return await change;
    } catch (error) {
      // refused: nothing of it is stored
      if (error instanceof ReportedError && error.status >= 400 && error.status < 500) this.sent.set(before);
      if (isOutdated(error)) this.refresh();
      throw error;
    }
  }

  private async read(): Promise<void> {
    const reading = (this.reading = this.source.read());
    const record = await reading;
    // a former answer may come late
    if (this.reading !== reading) return;
    this.follow(record);
  }

  /** The same record was read again. */
  follow(record: R): void {
    // noted before there is another stored value
    this.replaced();
    const typed = this.typed();
    const { merge, toForm } = this.source;
    this.show(record, typed && merge ? merge(typed, this.stored(), toForm(record), this.sent()) : typed);
    if (merge) this.replaced.set({});
  }

  /** What was typed is stored now. */
  take(record: R): void {
    this.open(record);
    this.page.keep({ typed: undefined, replaced: undefined });
  }

  /** Goes on with another record, and with what was typed of it before a reload. */
  open(record: R, { typed, replaced = {} }: Kept<F> = {}): void {
    this.reading = undefined;
    this.sent.set(undefined);
    this.show(record, typed);
    this.replaced.set(replaced);
  }

  private show(record: R, typed?: Partial<F>): void {
    this.held.set(record);
    this.form.set({ ...this.stored(), ...typed });
  }
}
