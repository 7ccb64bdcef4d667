import { computed, inject, linkedSignal, signal, type Signal } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { isOutdated } from '#core/backend/changed-meanwhile';
import { LoaderService } from '#core/backend/loader';
import { UtilService } from '#core/messages/util';
import { type Conflict, type FieldLabels, describeConflicts, toConflicts } from './describe-conflicts';
import { changedMembers } from './changed-members';
import { conflicting } from './conflicts';
import { type EditedLists, type FormVersions, mergeLists, pick, switchedOff, withSwitches } from './edited-lists';
import { keepTyped } from './keep-typed';

interface Kept<F> {
  typed?: Partial<F>;
  /** The values before the user changed them. */
  replaced?: Partial<F>;
  /** The typed members as they were sent without getting a response. */
  sent?: Partial<F>;
}
interface Visit<F> {
  readonly params: Kept<F>;
  keep(params: Kept<F>): void;
}
interface Source<R, F> {
  /** The record that the page was opened with. It is shown immediately, but may be outdated after a reload. */
  initial: R;
  read: () => Promise<R>;
  toForm: (record: R) => F;
  /** Returns the changed members and those that belong to them. By default, each member that differs. */
  changes?: (form: F, stored: F) => Partial<F>;
  /** The labels for the question whose change to keep. */
  names: FieldLabels<NoInfer<F>>;
  /** The stored values of members that are in the form only after the user has typed them. */
  hiddenValues?: (record: R) => Partial<Record<keyof F, unknown>>;
  /** Lists that are merged row by row if a colleague has changed them, too. */
  lists?: EditedLists<NoInfer<F>>;
  /** Merges rows in which several users can change values. Returns undefined if the user hasn't changed any. */
  merge?: (forms: FormVersions<F>) => Merged<F> | undefined;
}

export interface Merged<F> {
  /** The user's changes, merged with the stored ones. */
  typed: Partial<F>;
  /** The values that `typed` replaces. Where both users have changed a value, the one from before both changes. */
  replaced: Partial<F>;
  conflicts: Conflict[];
  /** The values for the form if the user keeps the colleague's changes. */
  theirs: Partial<F>;
}

/**
 * The form of a stored record. Shows the latest stored values, except where the user has typed something. If a colleague has changed the
 * same values in the meantime, the user is asked before saving whose change to keep.
 *
 * Must be created in an injection context. The page calls `refresh` whenever it is entered, and awaits `latest` before saving. It sends the
 * `updated_at` of that record, passes the request to `trackSave` and its response to `markSaved`. `CustomerInfoPage` is an example.
 */
export class EditedRecord<R, F extends object> {
  private readonly latestRecord;
  /** The record as it was last read. */
  readonly record: Signal<R>;
  private readonly stored;
  private readonly hiddenValues;
  readonly form;
  /** The user's unsaved changes, which survive a reload. Undefined if there are none. */
  readonly typed;
  /** The values that the typed ones replace. If another value is stored now, it is a colleague's. */
  readonly replaced;
  /** Changes that were sent without getting a response, so that it isn't known whether they are stored. */
  readonly sent;
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private reading?: Promise<R>;

  constructor(
    private readonly page: Visit<F>,
    private readonly source: Source<R, F>,
  ) {
    this.latestRecord = signal(source.initial);
    this.record = this.latestRecord.asReadonly();
    this.stored = computed(() => source.toForm(this.latestRecord()));
    this.hiddenValues = computed(() => (source.hiddenValues?.(this.latestRecord()) ?? {}) as Partial<F>);
    this.form = signal<F>({ ...this.stored(), ...page.params.typed });
    this.sent = signal(page.params.sent);
    this.typed = computed(() => {
      const [form, sent] = [this.form(), this.sent()];
      // if the user restores a previous value, it must be saved, too, because the sent value may be stored
      const changed = { ...this.changes(form, this.stored()), ...(sent && this.changes(form, { ...form, ...sent })) };
      return Object.keys(changed).length ? changed : undefined;
    });
    const { replaced: kept } = page.params;
    this.replaced = linkedSignal<Partial<F> | undefined, Partial<F>>({
      source: this.typed,
      computation: (typed = {}, previous) => {
        const before: Partial<F> = { ...this.stored(), ...this.hiddenValues(), ...(previous ? previous.value : kept) };
        return pick(before, [...(Object.keys(typed) as (keyof F)[]), ...this.switchedOff(typed)]);
      },
    });
    const keep = ({ typed }: Kept<F>) => page.keep({ typed, replaced: typed && this.replaced(), sent: typed && this.sent() });
    keepTyped({ keep }, this.typed);
  }

  private changes(form: F, stored: F): Partial<F> {
    const { changes = changedMembers, lists = {} } = this.source;
    return withSwitches<F>(lists, changes(form, stored), form);
  }

  /** Lists that the typed members enable or disable. A colleague's changes in them would be lost. */
  private switchedOff(typed: Partial<F>): (keyof F)[] {
    return switchedOff<F>(this.source.lists ?? {}, typed);
  }

  set(changes: Partial<F>): void {
    this.form.update((form) => ({ ...form, ...changes }));
  }

  /** Reads the record again, because a colleague may have changed it, or this page before a reload. */
  refresh(): void {
    this.read().catch(() => undefined);
  }

  /** The same for a page that can't be shown without the record. Throws if it can't be read. */
  async load(): Promise<R> {
    await this.read();
    return this.latestRecord();
  }

  /**
   * Reads the latest version of the record, which is needed for saving: an outdated version would overwrite newer values. Throws if it
   * can't be read, or if the user wants to look at a colleague's changes first.
   */
  async latest(): Promise<R> {
    // covers the page, because Back would ask about changes that are being saved
    await this.loader.during(this.read());
    await this.resolveConflicts();
    return this.latestRecord();
  }

  /** Asks the user before a colleague's change is overwritten. */
  private async resolveConflicts(): Promise<void> {
    const rows = this.merged();
    const theirs = this.findOverwritten(rows?.typed);
    const conflicts = [...toConflicts(this.source.names, theirs), ...(rows?.conflicts ?? [])];
    if (!Object.keys(theirs).length && !conflicts.length) return;
    const keepsMine = await this.util.askToKeepMine(describeConflicts(conflicts));
    if (keepsMine === undefined) throw new ReportedError('Somebody else was faster');
    if (!keepsMine) this.set({ ...this.asStored(theirs), ...rows?.theirs });
    this.replaced.set({});
  }

  /**
   * The values that a colleague has stored in members that the user has changed, unless both are the same. `lists` are excluded, because
   * they are merged row by row.
   */
  private findOverwritten(lists: Partial<F> = {}): Partial<F> {
    const [stored, hidden, sent] = [this.stored(), this.hiddenValues(), this.sent()];
    const differing = [...(Object.keys(changedMembers(this.form(), stored)) as (keyof F)[]), ...this.switchedOff(this.typed() ?? {})];
    const replaced = pick(
      this.replaced(),
      differing.filter((name) => name in this.replaced() && !(name in lists)),
    );
    // these values can't be compared with what the user typed
    const sentHidden = Object.entries(hidden).filter(([name]) => sent?.[name as keyof F] !== undefined);
    const own = { ...sent, ...(Object.fromEntries(sentHidden) as Partial<F>) };
    return conflicting(replaced, { ...stored, ...hidden }, own);
  }

  /** The stored values of these members and those that belong to them. */
  private asStored(members: Partial<F>): Partial<F> {
    const stored = this.stored();
    const names = Object.keys(withSwitches<F>(this.source.lists ?? {}, members, stored)) as (keyof F)[];
    return { ...pick(stored, names), ...this.changes(stored, { ...stored, ...pick(this.form(), names) }) };
  }

  private forms(stored = this.stored()): FormVersions<F> {
    const [typed = {}, sent, before] = [this.typed(), this.sent(), { ...this.stored(), ...this.replaced() }];
    return { typed, before, stored, sent: sent && { ...before, ...sent } };
  }
  private merged(forms = this.forms()): Merged<F> | undefined {
    return this.typed() && this.source.merge?.(forms);
  }

  /** Waits for a request that saves the form. If a colleague was faster, reads the record again and keeps the user's changes. */
  async trackSave<T>(change: Promise<T>): Promise<T> {
    const before = this.sent();
    this.sent.set(this.typed());
    try {
      return await change;
    } catch (error) {
      // the backend has refused the request, so nothing of it is stored
      if (error instanceof ReportedError && error.isRefusal) this.sent.set(before);
      if (isOutdated(error)) this.refresh();
      throw error;
    }
  }

  private async read(): Promise<void> {
    const reading = (this.reading = this.source.read());
    const record = await reading;
    // a later request may have been answered first
    if (this.reading !== reading) return;
    this.mergeLatest(record);
  }

  /** Shows a newer version of the same record and keeps the user's changes. */
  mergeLatest(record: R): void {
    // `replaced` is calculated when it is read, so read it before the stored value changes. Example: 10 was stored, the user typed 12, and
    // a colleague stores 11. Read later, it would be 11 instead of 10, and the user wouldn't be asked whose change to keep.
    this.replaced();
    const forms = this.forms(this.source.toForm(record));
    const [lists, merged] = [mergeLists(this.source.lists ?? {}, forms), this.merged(forms)];
    // adds the rows of colleagues to the sent lists, so that they don't come back if a colleague removes them again
    const { before, stored } = forms;
    this.sent.update((sent) => sent && { ...sent, ...mergeLists(this.source.lists ?? {}, { typed: sent, before, stored }) });
    this.show(record, { ...forms.typed, ...lists, ...merged?.typed });
    const replaced: Partial<F> = { ...forms.stored, ...merged?.replaced };
    // values that are the same as the stored ones no longer count as typed
    const mergedNames = Object.keys({ ...lists, ...merged?.replaced }).filter((name) => name in (this.typed() ?? {})) as (keyof F)[];
    this.replaced.update((previous) => ({ ...previous, ...pick(replaced, mergedNames) }));
  }

  /** Called with the stored record after saving. Discards the user's changes. */
  markSaved(record: R): void {
    this.open(record);
    this.page.keep({ typed: undefined, replaced: undefined, sent: undefined });
  }

  /**
   * Called if the first attempt to create a record was stored after all. The form continues with that record and keeps what the user has
   * typed since.
   */
  continueWith(record: R): void {
    const since = changedMembers(this.form(), { ...this.stored(), ...this.sent() });
    this.markSaved(record);
    this.set(since);
  }

  /** Shows another record, with the changes that were made before a reload. */
  open(record: R, { typed, replaced = {}, sent }: Kept<F> = {}): void {
    this.reading = undefined;
    this.sent.set(sent);
    this.show(record, typed);
    this.replaced.set(replaced);
  }

  private show(record: R, typed?: Partial<F>): void {
    this.latestRecord.set(record);
    this.form.set({ ...this.stored(), ...typed });
  }
}
