import { computed, inject, linkedSignal, signal, type Signal } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { isOutdated } from '#core/backend/changed-meanwhile';
import { LoaderService } from '#core/backend/loader';
import { UtilService } from '#core/messages/util';
import { type Conflict, type FormNames, describeConflicts, told } from './both-changed';
import { changedMembers } from './changed-members';
import { conflicting } from './conflicts';
import { type EditedLists, type Forms, mergedLists, picked, switchedOff, withSwitches } from './edited-lists';
import { keepTyped } from './keep-typed';

interface Kept<F> {
  typed?: Partial<F>;
  /** What the typed members took the place of. */
  replaced?: Partial<F>;
  /** What was typed when it was saved without an answer. */
  sent?: Partial<F>;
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
  /** For the question whose change stays. */
  names: FormNames<NoInfer<F>>;
  /** What is stored of members that the form holds only once they are typed. */
  unshown?: (record: R) => Partial<Record<keyof F, unknown>>;
  /** Are joined row by row where others have changed them, too. */
  lists?: EditedLists<NoInfer<F>>;
  /** For a list of rows in which each may change something. Undefined while nobody has touched it here. */
  merge?: (forms: Forms<F>) => Merged<F> | undefined;
}

export interface Merged<F> {
  /** What was typed, around what others have stored. */
  typed: Partial<F>;
  /** What this takes the place of: of what both have changed, still what was there before. */
  replaced: Partial<F>;
  conflicts: Conflict[];
  /** What is typed if the others' changes stay. */
  theirs: Partial<F>;
}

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
  private readonly unshown;
  readonly form;
  /** Undefined while nothing would be lost. It outlives a reload. */
  readonly typed;
  /** What the typed members took the place of: another value that is stored by now is somebody else's. */
  readonly replaced;
  /** Without an answer nobody knows whether it is stored. */
  readonly sent;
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
    this.unshown = computed(() => (source.unshown?.(this.held()) ?? {}) as Partial<F>);
    this.form = signal<F>({ ...this.stored(), ...page.params.typed });
    this.sent = signal(page.params.sent);
    this.typed = computed(() => {
      const [form, sent] = [this.form(), this.sent()];
      // the former value, typed again, corrects what may be stored by now
      const changed = { ...this.changes(form, this.stored()), ...(sent && this.changes(form, { ...form, ...sent })) };
      return Object.keys(changed).length ? changed : undefined;
    });
    const { replaced: kept } = page.params;
    this.replaced = linkedSignal<Partial<F> | undefined, Partial<F>>({
      source: this.typed,
      computation: (typed = {}, previous) => {
        const before: Partial<F> = { ...this.stored(), ...this.unshown(), ...(previous ? previous.value : kept) };
        return picked(before, [...(Object.keys(typed) as (keyof F)[]), ...this.switchedOff(typed)]);
      },
    });
    const keep = ({ typed }: Kept<F>) => page.keep({ typed, replaced: typed && this.replaced(), sent: typed && this.sent() });
    keepTyped({ keep }, this.typed);
  }

  private changes(form: F, stored: F): Partial<F> {
    const { changes = changedMembers, lists = {} } = this.source;
    return withSwitches<F>(lists, changes(form, stored), form);
  }

  /** What somebody else has stored in these would be lost with the switch. */
  private switchedOff(typed: Partial<F>): (keyof F)[] {
    return switchedOff<F>(this.source.lists ?? {}, typed);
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
    const rows = this.merged();
    const theirs = this.overtaken(rows?.typed);
    const both = [...told(this.source.names, theirs), ...(rows?.conflicts ?? [])];
    if (!Object.keys(theirs).length && !both.length) return;
    const keepsMine = await this.util.askWhoseStays(describeConflicts(both));
    if (keepsMine === undefined) throw new ReportedError('Somebody else was faster');
    if (!keepsMine) this.set({ ...this.asStored(theirs), ...rows?.theirs });
    this.replaced.set({});
  }

  /** What somebody else has stored of what was typed here, too, unless it is the same. `lists`: are joined row by row. */
  private overtaken(lists: Partial<F> = {}): Partial<F> {
    const [stored, unshown, sent] = [this.stored(), this.unshown(), this.sent()];
    const differing = [...(Object.keys(changedMembers(this.form(), stored)) as (keyof F)[]), ...this.switchedOff(this.typed() ?? {})];
    const replaced = picked(
      this.replaced(),
      differing.filter((name) => name in this.replaced() && !(name in lists)),
    );
    // this can't be compared with what was typed of it
    const sentUnshown = Object.entries(unshown).filter(([name]) => sent?.[name as keyof F] !== undefined);
    const own = { ...sent, ...(Object.fromEntries(sentUnshown) as Partial<F>) };
    return conflicting(replaced, { ...stored, ...unshown }, own);
  }

  /** These members as they are stored, with what belongs to them. */
  private asStored(members: Partial<F>): Partial<F> {
    const stored = this.stored();
    const names = Object.keys(withSwitches<F>(this.source.lists ?? {}, members, stored)) as (keyof F)[];
    return { ...picked(stored, names), ...this.changes(stored, { ...stored, ...picked(this.form(), names) }) };
  }

  private forms(stored = this.stored()): Forms<F> {
    const [typed = {}, sent, before] = [this.typed(), this.sent(), { ...this.stored(), ...this.replaced() }];
    return { typed, before, stored, sent: sent && { ...before, ...sent } };
  }
  private merged(forms = this.forms()): Merged<F> | undefined {
    return this.typed() && this.source.merge?.(forms);
  }

  /** Waits for a change. When somebody else was faster, the form shows what they stored, but for what was typed here. */
  async sending<T>(change: Promise<T>): Promise<T> {
    const before = this.sent();
    this.sent.set(this.typed());
    try {
      return await change;
    } catch (error) {
      // refused: nothing of it is stored
      if (error instanceof ReportedError && error.isRefusal) this.sent.set(before);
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
    // Computed when it is read, so it must be read before there is another stored value. 10 is stored, 12 is typed, and a colleague stores 11:
    // read later, it would hold 11 in place of 10, and nobody would be asked whose change stays.
    this.replaced();
    const forms = this.forms(this.source.toForm(record));
    const [lists, merged] = [mergedLists(this.source.lists ?? {}, forms), this.merged(forms)];
    // what others have added by now is there, too, if that was stored: taken off by them again, it doesn't come back
    const { before, stored } = forms;
    this.sent.update((sent) => sent && { ...sent, ...mergedLists(this.source.lists ?? {}, { typed: sent, before, stored }) });
    this.show(record, { ...forms.typed, ...lists, ...merged?.typed });
    const replaced: Partial<F> = { ...forms.stored, ...merged?.replaced };
    // what is as others have stored it isn't typed any more
    const joined = Object.keys({ ...lists, ...merged?.replaced }).filter((name) => name in (this.typed() ?? {})) as (keyof F)[];
    this.replaced.update((previous) => ({ ...previous, ...picked(replaced, joined) }));
  }

  /** What was typed is stored now. */
  take(record: R): void {
    this.open(record);
    this.page.keep({ typed: undefined, replaced: undefined, sent: undefined });
  }

  /** The first try of a new record was stored after all: the form goes on as that of the record, with what was typed since. */
  goOn(record: R): void {
    const since = changedMembers(this.form(), { ...this.stored(), ...this.sent() });
    this.take(record);
    this.set(since);
  }

  /** Goes on with another record, and with what was typed of it before a reload. */
  open(record: R, { typed, replaced = {}, sent }: Kept<F> = {}): void {
    this.reading = undefined;
    this.sent.set(sent);
    this.show(record, typed);
    this.replaced.set(replaced);
  }

  private show(record: R, typed?: Partial<F>): void {
    this.held.set(record);
    this.form.set({ ...this.stored(), ...typed });
  }
}
