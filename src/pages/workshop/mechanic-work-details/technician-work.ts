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
import { clockInMessage, clockOutMessage, switchMessage } from './messages';
import { isUsed, startQuantity, useOf } from './part-use';
import { canFinish, choose, drop, isGeneral, withRunning, stepOf, type Work } from './work-steps';

declare module '#core/session/session' {
  interface Stored {
    /** Unsent comments of technicians on their work, by user id, because several technicians may share the device. */
    DRAFT_WORK_NOTES: Record<string, string | undefined>;
  }
}

/** The result of a request. "unknown" means that there was no response, so the request may have succeeded. */
type Outcome = 'done' | 'refused' | 'unknown';
const outcomeOf = (request: Promise<unknown>) =>
  request.then(
    (): Outcome => 'done',
    (error: unknown): Outcome => {
      if (!(error instanceof ReportedError)) throw error;
      return error.isRefusal ? 'refused' : 'unknown';
    },
  );

/**
 * The work of a technician: what is running, what is chosen as the next work, and all actions of the work page. Create it in an injection
 * context.
 */
export class TechnicianWork {
  private readonly backend = inject(MechanicAssignmentService);
  private readonly loader = inject(LoaderService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  readonly garage = this.storage.garage;

  private readonly work = signal<Work>({});
  /** Whether the running work is loaded. No action is possible until then, or if loading it again fails. */
  readonly state = signal<'loading' | 'loaded' | 'failed'>('loading');
  /** True once the running work was loaded for the first time. Then the user's input stays on the screen. */
  readonly hasLoaded = signal(false);
  private latestRequest?: object;
  readonly running = computed(() => this.work().running);
  readonly chosen = computed(() => this.work().chosen);
  readonly step = computed(() => stepOf(this.work()));
  readonly canFinish = computed(() => canFinish(this.work()));
  readonly needsNote = computed(() => isGeneral(this.work()));

  /** The comment on the running work, or on the next work if nothing is running. Undefined until the user types something. */
  private readonly typed = signal<string | undefined>(undefined);
  /** The comment on the next work, if that is a part or general service. It is separate from the comment on the running work. */
  private readonly typedForNext = signal('');
  private readonly hasOwnNote = computed(() => !!this.running() && ['GENERAL', 'PART'].includes(this.chosen()?.selectedType ?? ''));
  /** The comment to show. Until the user types something, it is the stored comment on the running work. */
  readonly note = computed(() => (this.hasOwnNote() ? this.typedForNext() : (this.typed() ?? this.running()?.note ?? '')));
  readonly isFinished = signal(false);
  /** The quantity of the chosen part. */
  readonly quantity = signal<Amount>(undefined);
  readonly hasQuantity = computed(() => toNumber(this.quantity()) !== 0);
  /**
   * The time that was sent for a used part, if there was no response. The next attempt sends the same time, so that the backend recognises
   * the repetition.
   */
  private usedAt?: string;

  /** The technician's work. While the technician is working on an order, only the work on that order. */
  readonly jobs: PagedList<OwnWork, number | undefined>;

  constructor(readonly technician: GarageUser) {
    const load = async (page: number, order_id: number | undefined) => {
      const { garage_id } = this.garage;
      const response = await this.backend.getMechanicOrderForUser(garage_id, technician.user_id, undefined, page, order_id);
      return { rows: ownWork(response.technician_assignments, technician.user_id), last: response.last };
    };
    this.jobs = new PagedList(load, { query: () => this.running()?.order_id });
    this.typed.set(this.storage.get('DRAFT_WORK_NOTES')?.[technician.user_id]);
    effect(() => {
      const notes = { ...this.storage.get('DRAFT_WORK_NOTES'), [technician.user_id]: this.typed() };
      try {
        this.storage.set('DRAFT_WORK_NOTES', notes);
      } catch {
        // if the storage is full, only the draft is lost
      }
    });
    void this.read();
  }

  /** Loads the running work. */
  read = async (): Promise<void> => {
    const request = (this.latestRequest = {});
    const { garage_id } = this.garage;
    const outcome = await outcomeOf(
      this.backend.getTechnicianActivityLog(garage_id, 0, true, this.technician.user_id).then(({ technician_activity_logs: [running] }) => {
        if (request === this.latestRequest) this.work.update((work) => withRunning(work, running));
      }),
    );
    if (request !== this.latestRequest) return;
    this.state.set(outcome === 'done' ? 'loaded' : 'failed');
    if (outcome !== 'done') return;
    this.hasLoaded.set(true);
    void this.jobs.reload({ keepRows: true });
  };

  setNote(note: string): void {
    if (this.hasOwnNote()) this.typedForNext.set(note);
    else this.typed.set(note);
  }

  choose(choice: WorkChoice): void {
    const previous = this.chosen();
    if (!previous || keyOf(previous) !== keyOf(choice)) this.usedAt = undefined;
    this.isFinished.set(false);
    this.quantity.set(choice.selectedType === 'PART' ? startQuantity(choice.part) : undefined);
    if (previous?.selectedType !== choice.selectedType) this.typedForNext.set('');
    this.work.update((work) => choose(work, choice));
  }

  cancel(): void {
    this.isFinished.set(false);
    this.typedForNext.set('');
    this.work.update(drop);
  }

  clockIn = userAction(async () => {
    const job = this.chosen();
    if (!job || job.selectedType === 'PART' || this.reportMissingNote('Please enter comments for general service clock-in')) return;
    await this.send(this.backend.postClockedInService(clockIn(job, this.entry())), clockInMessage(job));
  });

  switch = userAction(async () => {
    const [running, job] = [this.running(), this.chosen()];
    if (!running || !job || job.selectedType === 'PART') return;
    if (this.reportMissingNote('Please enter comments for general service switch') || this.reportWrongClock(running)) return;
    // the user's text is a comment on the work that ends; general service has its own comment
    const ended_note = this.typed();
    const entry = { ...this.entry(), note: this.hasOwnNote() ? this.typedForNext() : (ended_note ?? '') };
    const log = { ...switchTo(job, this.isFinished(), entry), ended_note };
    await this.send(this.backend.switchTechnicianActivityLog(running.id, log), switchMessage(running, job));
  });

  clockOut = userAction(async () => {
    const running = this.running();
    if (!running || this.reportWrongClock(running)) return;
    const log = clockOut(running, this.isFinished(), this.entry());
    await this.send(this.backend.updateTechnicianActivityLog(running.id, log), clockOutMessage(running));
  });

  usePart = userAction(async () => {
    const [choice, quantity] = [this.chosen(), toNumber(this.quantity())];
    if (choice?.selectedType !== 'PART') return;
    const { total, obstacle } = useOf(choice.part, quantity, this.garage.part_issuance_enabled);
    if (obstacle === 'NOT_ISSUED')
      return this.util.alert('Part not issued', "This part isn't issued yet. Please ask the garage owner.", 'OK');
    if (obstacle === 'NEGATIVE') return this.util.alert('Negative quantity', "Consumed quantity can't be negative");
    const question = 'This is more than the order has of this part.';
    if (obstacle && !(await this.util.confirm('Insufficient part', question, 'Consume part'))) return;

    this.usedAt ??= garageNow(this.garage.time_zone);
    const log = usedPart(choice, total, { ...this.entry(), now: this.usedAt });
    const outcome = await outcomeOf(this.loader.during(this.backend.postClockedInService(log)));
    // also loads the jobs again, so that the part has its stored quantity when the user chooses it again
    if (outcome === 'unknown') return this.read();
    this.usedAt = undefined;
    if (outcome === 'refused') {
      // the part has changed; if the user chose it from the old list, it would be refused again
      await Promise.all([this.readPart(choice), this.jobs.reload({ keepRows: true })]);
      return;
    }
    const { part_name } = choice.part;
    const runningComment = this.running() && this.typed();
    this.finish(t('{{quantity}} {{part_name}} consumed successfully', { quantity, part_name }));
    this.typed.set(runningComment);
    await this.read();
  });

  /** Updates the chosen part, because a colleague may have used more of it or removed its line. */
  private async readPart(choice: Extract<WorkChoice, { selectedType: 'PART' }>): Promise<void> {
    const { garage_id } = this.garage;
    const { user_id } = this.technician;
    const response = await this.backend.getMechanicOrderForUser(garage_id, user_id, undefined, 0, choice.order.order_id);
    const choices = ownWork(response.technician_assignments, user_id).flatMap(choicesOf);
    const latest = choices.find((workChoice) => keyOf(workChoice) === keyOf(choice));
    if (latest?.selectedType !== 'PART') return this.cancel();
    this.work.update((work) => choose(work, latest));
    // an additional quantity stays as the user has entered it
    if (!isUsed(choice.part) || !isUsed(latest.part)) this.quantity.set(startQuantity(latest.part));
  }

  private reportMissingNote(message: string): boolean {
    const isMissing = this.needsNote() && !this.note();
    if (isMissing) void this.util.presentToast(message);
    return isMissing;
  }

  private reportWrongClock({ start_time = '' }: ActivityLog): boolean {
    const isBehind = utcNow() < start_time.slice(0, 19);
    if (isBehind) void this.util.presentToast("This work began later than this device's clock shows. Please correct the clock.");
    return isBehind;
  }

  private entry(): Entry {
    const { user_id, display_name: user_name } = this.technician;
    return { garage_id: this.garage.garage_id, user_id, user_name, note: this.note(), now: garageNow(this.garage.time_zone) };
  }

  /** Sends a request and loads the running work afterwards. If there was no response, a change of the running work means success. */
  private async send(request: Promise<unknown>, message: string): Promise<void> {
    const previous = this.running()?.id;
    const outcome = await outcomeOf(this.loader.during(request));
    await this.read();
    if (outcome === 'done' || (outcome === 'unknown' && this.running()?.id !== previous)) this.finish(message);
  }

  private finish(message: string): void {
    this.work.update(drop);
    this.typed.set(undefined);
    this.typedForNext.set('');
    this.isFinished.set(false);
    if (message) void this.util.presentToast(message, 'done');
  }
}
