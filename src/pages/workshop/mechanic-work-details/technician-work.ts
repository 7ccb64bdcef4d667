import { computed, effect, inject, signal } from '@angular/core';
import { userAction, ReportedError } from '#core/backend/busy';
import { garageNow, utcNow } from '#core/words/dates';
import { LoaderService } from '#core/backend/loader';
import type { GarageUser } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { PagedList } from '#shared/paged-list';
import { type ActivityLog, MechanicAssignmentService } from '#backend/technicians';
import { type Amount, toNumber } from '#rules/money/rounding';
import { choicesOf, keyOf, type OwnWork, ownWork, type WorkChoice } from '../work-choice';
import { clockIn, clockOut, type Entry, switchTo, usedPart } from './log-entries';
import { clockedIn, clockedOut, switched } from './messages';
import { isUsed, startQuantity, useOf } from './part-use';
import { canFinish, choose, drop, isGeneral, nowRuns, stepOf, type Work } from './work-steps';

declare module '#core/session/session' {
  interface Stored {
    /** What technicians wrote about their work and haven't handed on, by user: several may share the device. */
    DRAFT_WORK_NOTES: Record<string, string | undefined>;
  }
}

/** A request whose answer got lost may have been done all the same. */
type Fate = 'done' | 'refused' | 'unknown';
const fateOf = (request: Promise<unknown>) =>
  request.then(
    (): Fate => 'done',
    (error: unknown): Fate => {
      if (!(error instanceof ReportedError)) throw error;
      return error.isRefusal ? 'refused' : 'unknown';
    },
  );

/** One technician at work: the clock, what is chosen to follow, and all that the work screen can do about it. Must be made where a page is built. */
export class TechnicianWork {
  private readonly backend = inject(MechanicAssignmentService);
  private readonly loader = inject(LoaderService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  readonly garage = this.storage.garage;

  private readonly work = signal<Work>({});
  /** Whether it is known what runs. Nothing can be done before that, nor once it may have changed unseen. */
  readonly state = signal<'reading' | 'known' | 'failed'>('reading');
  /** It was known once: what was typed and chosen stays on the screen. */
  readonly isShown = signal(false);
  private asked?: object;
  readonly running = computed(() => this.work().running);
  readonly chosen = computed(() => this.work().chosen);
  readonly step = computed(() => stepOf(this.work()));
  readonly canFinish = computed(() => canFinish(this.work()));
  readonly needsNote = computed(() => isGeneral(this.work()));

  /** About the running work, or without one about what begins next. Undefined while nobody has typed anything. */
  private readonly typed = signal<string | undefined>(undefined);
  /** While some work runs, a part and general service that are to follow have a note of their own. */
  private readonly typedOfNext = signal('');
  private readonly hasOwnNote = computed(() => !!this.running() && ['GENERAL', 'PART'].includes(this.chosen()?.selectedType ?? ''));
  /** Until another work begins, the note is that of the running one: whoever writes on sees it. */
  readonly note = computed(() => (this.hasOwnNote() ? this.typedOfNext() : (this.typed() ?? this.running()?.note ?? '')));
  readonly isFinished = signal(false);
  /** Of the chosen part. */
  readonly quantity = signal<Amount>(undefined);
  readonly hasQuantity = computed(() => toNumber(this.quantity()) !== 0);
  /** When a part was used of which nobody knows yet whether it is stored: by this the backend knows it again. */
  private usedAt?: string;

  /** What there is to do; while an order is worked on, all on that order. */
  readonly jobs: PagedList<OwnWork, number | undefined>;

  constructor(readonly technician: GarageUser) {
    const load = async (page: number, order_id: number | undefined) => {
      const { technician_assignments, last } = await this.backend.getMechanicOrderForUser(
        ...([this.garage.garage_id, technician.user_id, undefined, page, order_id] as const),
      );
      return { rows: ownWork(technician_assignments, technician.user_id), last };
    };
    this.jobs = new PagedList(load, { question: () => this.running()?.order_id });
    this.typed.set(this.storage.get('DRAFT_WORK_NOTES')?.[technician.user_id]);
    effect(() => {
      const notes = { ...this.storage.get('DRAFT_WORK_NOTES'), [technician.user_id]: this.typed() };
      try {
        this.storage.set('DRAFT_WORK_NOTES', notes);
      } catch {
        // a full store costs the draft, not the work
      }
    });
    void this.read();
  }

  /** Asks what runs. */
  read = async (): Promise<void> => {
    const requested = (this.asked = {});
    const { garage_id } = this.garage;
    const fate = await fateOf(
      this.backend.getTechnicianActivityLog(garage_id, 0, true, this.technician.user_id).then(({ technician_activity_logs: [running] }) => {
        if (requested === this.asked) this.work.update((work) => nowRuns(work, running));
      }),
    );
    if (requested !== this.asked) return;
    this.state.set(fate === 'done' ? 'known' : 'failed');
    if (fate !== 'done') return;
    this.isShown.set(true);
    void this.jobs.reload({ keepRows: true });
  };

  setNote(note: string): void {
    if (this.hasOwnNote()) this.typedOfNext.set(note);
    else this.typed.set(note);
  }

  choose(choice: WorkChoice): void {
    const previous = this.chosen();
    if (!previous || keyOf(previous) !== keyOf(choice)) this.usedAt = undefined;
    this.isFinished.set(false);
    this.quantity.set(choice.selectedType === 'PART' ? startQuantity(choice.part) : undefined);
    if (previous?.selectedType !== choice.selectedType) this.typedOfNext.set('');
    this.work.update((work) => choose(work, choice));
  }

  cancel(): void {
    this.isFinished.set(false);
    this.typedOfNext.set('');
    this.work.update(drop);
  }

  clockIn = userAction(async () => {
    const job = this.chosen();
    if (!job || job.selectedType === 'PART' || this.lacksNote('Please enter comments for general service clock-in')) return;
    await this.send(this.backend.postClockedInService(clockIn(job, this.entry())), clockedIn(job));
  });

  switch = userAction(async () => {
    const [running, job] = [this.running(), this.chosen()];
    if (!running || !job || job.selectedType === 'PART') return;
    if (this.lacksNote('Please enter comments for general service switch') || this.isClockBehind(running)) return;
    // what was typed is about the work that ends; general service has a note of its own
    const ended_note = this.typed();
    const entry = { ...this.entry(), note: this.hasOwnNote() ? this.typedOfNext() : (ended_note ?? '') };
    const log = { ...switchTo(job, this.isFinished(), entry), ended_note };
    await this.send(this.backend.switchTechnicianActivityLog(running.id, log), switched(running, job));
  });

  clockOut = userAction(async () => {
    const running = this.running();
    if (!running || this.isClockBehind(running)) return;
    const log = clockOut(running, this.isFinished(), this.entry());
    await this.send(this.backend.updateTechnicianActivityLog(running.id, log), clockedOut(running));
  });

  usePart = userAction(async () => {
    const [choice, quantity] = [this.chosen(), toNumber(this.quantity())];
    if (choice?.selectedType !== 'PART') return;
    const { total, obstacle } = useOf(choice.part, quantity, this.garage.part_issuance_enabled);
    if (obstacle === 'NOT_ISSUED')
      return this.util.alert('Part not issued', "This part isn't issued yet. Please ask the garage owner.", 'OK');
    if (obstacle === 'NEGATIVE') return this.util.alert('A quantity is negative', "Consumed quantity can't be negative");
    const question = 'That is more than the order has of this part.';
    if (obstacle && !(await this.util.confirm('Insufficient part', question, 'Consume part'))) return;

    this.usedAt ??= garageNow(this.garage.time_zone);
    const log = usedPart(choice, total, { ...this.entry(), now: this.usedAt });
    const fate = await fateOf(this.loader.during(this.backend.postClockedInService(log)));
    // whoever chooses the part anew afterwards finds it as it is stored by then
    if (fate === 'unknown') return this.read();
    this.usedAt = undefined;
    if (fate === 'refused') {
      // chosen again from the list as it was, the part would be refused again
      await Promise.all([this.readPart(choice), this.jobs.reload({ keepRows: true })]);
      return;
    }
    const { part_name } = choice.part;
    const ofRunning = this.running() && this.typed();
    this.finish(t('{{quantity}} {{part_name}} consumed successfully', { quantity, part_name }));
    this.typed.set(ofRunning);
    await this.read();
  });

  /** The chosen part as it is now: a colleague may have used more of it, or its line may be gone. */
  private async readPart(choice: Extract<WorkChoice, { selectedType: 'PART' }>): Promise<void> {
    const { garage_id } = this.garage;
    const { user_id } = this.technician;
    const answer = await this.backend.getMechanicOrderForUser(garage_id, user_id, undefined, 0, choice.order.order_id);
    const choices = ownWork(answer.technician_assignments, user_id).flatMap(choicesOf);
    const now = choices.find((workChoice) => keyOf(workChoice) === keyOf(choice));
    if (now?.selectedType !== 'PART') return this.cancel();
    this.work.update((work) => choose(work, now));
    // what comes on top of what was used is meant as it was typed
    if (!isUsed(choice.part) || !isUsed(now.part)) this.quantity.set(startQuantity(now.part));
  }

  private lacksNote(message: string): boolean {
    const lacks = this.needsNote() && !this.note();
    if (lacks) void this.util.presentToast(message);
    return lacks;
  }

  private isClockBehind({ start_time = '' }: ActivityLog): boolean {
    const isBehind = utcNow() < start_time.slice(0, 19);
    if (isBehind) void this.util.presentToast("This work began later than this device's clock shows. Please set the clock right.");
    return isBehind;
  }

  private entry(): Entry {
    const { user_id, display_name: user_name } = this.technician;
    return { garage_id: this.garage.garage_id, user_id, user_name, note: this.note(), now: garageNow(this.garage.time_zone) };
  }

  /** Whatever the answer, what the backend has now is what counts. */
  private async send(request: Promise<unknown>, message: string): Promise<void> {
    const previous = this.running()?.id;
    const fate = await fateOf(this.loader.during(request));
    await this.read();
    if (fate === 'done' || (fate === 'unknown' && this.running()?.id !== previous)) this.finish(message);
  }

  private finish(message: string): void {
    this.work.update(drop);
    this.typed.set(undefined);
    this.typedOfNext.set('');
    this.isFinished.set(false);
    if (message) void this.util.presentToast(message, 'done');
  }
}
