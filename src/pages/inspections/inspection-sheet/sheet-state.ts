import { computed, Injectable, signal } from '@angular/core';
import { keepTyped } from '#core/typed/keep-typed';
import { VisitDraft } from '#core/typed/visit-draft';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import type { Inspection, InspectionRequest } from '#backend/inspections';
import { isDecided, itemsOf } from './items/items';
import { isSame, merged } from './merge';
import {
  type Checkpoint,
  checkpointsOf,
  type ProposedItem,
  type Section,
  sectionsOfChecklist,
  sectionsOfInspection,
  withIdsOf,
} from './sheet';
import { phaseOf, type Situation } from './sheet-rules';

/** What was sent to be stored and never answered. */
export interface Attempt {
  request: InspectionRequest;
  notify: boolean;
}
/** The work on a sheet, as it outlives a reload. */
export interface SheetWork {
  sections: readonly Section[];
  stored: readonly Section[];
  inspection?: Inspection;
  isReadBack: boolean;
  step?: Situation['step'];
  attempt?: Attempt;
}

/** What can still be added when everything else is decided. */
type Findings = Pick<Checkpoint, 'note' | 'pictures'>;

const find = (sections: readonly Section[], id: number) => checkpointsOf(sections).find((checkpoint) => checkpoint.id === id);

const difference = (here: Findings | undefined, stored: Findings | undefined): Partial<Findings> => ({
  ...(here && here.note !== stored?.note && { note: here.note }),
  ...(here && !isSame(here.pictures, stored?.pictures) && { pictures: here.pictures }),
});

const withChanges = (sections: readonly Section[], id: number, changes: Partial<Checkpoint>): Section[] =>
  sections.map((section) => {
    if (!section.checkpoints.some((checkpoint) => checkpoint.id === id)) return section;
    return {
      ...section,
      checkpoints: section.checkpoints.map((checkpoint) => (checkpoint.id === id ? { ...checkpoint, ...changes } : checkpoint)),
    };
  });

/** What the page and its pieces work on. */
@Injectable()
export class SheetState {
  private readonly page = pageRef<PageParams['InspectionSheetPage']>();
  readonly params = this.page.params;
  private readonly work = this.params.typed;
  private readonly opened = this.open();
  private readonly isOver = signal(false);

  /** The record as it is stored; undefined until then. */
  readonly inspection = signal<Inspection | undefined>(this.work?.inspection ?? this.params.inspection);
  readonly sections = signal<readonly Section[]>(this.work?.sections ?? this.opened);
  /** The same as it was when it was stored last, or opened. */
  private readonly stored = signal<readonly Section[]>(this.work?.stored ?? this.sections());
  /** After a first save the checkpoints have the ids of their checklist until they are read back: nothing can be sent for one alone. */
  readonly isReadBack = signal(this.work?.isReadBack ?? true);
  readonly step = signal(this.work?.step);
  readonly attempt = signal(this.work?.attempt);

  /** The repair order that the inspection belongs to. */
  readonly order = signal(this.params.order);
  /** What is booked with the appointment that the vehicle came for. */
  readonly appointment = signal(this.params.appointmentData);
  readonly customer = computed(() => this.inspection()?.customer ?? this.params.userInfo);
  readonly vehicle = computed(() => this.inspection()?.user_vehicle ?? this.params.vehicleInfo);

  private readonly isDecided = computed(() => {
    const items = itemsOf(this.sections());
    return items.length > 0 && items.every(isDecided);
  });
  readonly situation = computed((): Situation => ({
    status: this.inspection()?.status,
    step: this.step(),
    hasOrder: !!(this.inspection()?.order_id ?? this.order()?.order_id),
    orderStatus: this.order()?.order_status,
    isInOrder: this.params.order_created,
    offersEdit: this.params.editButton ?? (!!this.params.inspection && this.params.screenStatus !== 'DRAFT'),
    offersItems: this.params.showAddtoRepair,
    isDecided: this.isDecided(),
  }));
  readonly phase = computed(() => phaseOf(this.situation()));
  readonly isUnsent = computed(() => !isSame(this.sections(), this.stored()));
  /** Checkpoints that something is being sent for. */
  readonly sending = signal<readonly number[]>([]);
  /** Checkpoints whose note or photo couldn't be sent, once no save follows that would take it along. */
  readonly late = computed(() => {
    if (this.phase() === 'filling') return new Set<number>();
    const stored = checkpointsOf(this.stored());
    const late = checkpointsOf(this.sections()).filter((checkpoint, index) => Object.keys(difference(checkpoint, stored[index])).length);
    return new Set(late.map(({ id }) => id).filter((id) => !this.sending().includes(id)));
  });

  private get subject(): string {
    const { inspectionSheet, vehicleInfo } = this.params;
    return `${vehicleInfo?.user_car_id} ${inspectionSheet?.checklist_id}`;
  }
  /** A new inspection outlives its window, too, until it is stored. */
  private readonly draft = this.params.inspection ? undefined : new VisitDraft<null, SheetWork>('DRAFT_INSPECTION', this.subject);
  /** What a former visit left unstored. */
  readonly left = computed(() => (this.inspection() || this.isUnsent() ? undefined : this.draft?.left()));

  constructor() {
    this.draft?.keep(() => {
      const isNew = !this.inspection();
      return { view: null, open: isNew ? this.present() : undefined, isTouched: isNew && this.isUnsent() };
    });
    const isAsOpened = () =>
      this.sections() === this.opened && this.inspection() === this.params.inspection && !this.step() && !this.attempt();
    keepTyped(this.page, () => (this.isOver() || isAsOpened() ? undefined : this.present()));
  }
  /** Nothing of the work is kept any more. */
  end(): void {
    this.isOver.set(true);
    this.page.forgetKept();
    this.draft?.end();
  }
  readonly throwAway = () => this.draft?.throwAway();
  takeUp(left: SheetWork): void {
    this.draft!.takeUp(left);
    this.draft!.left.set(undefined);
    this.sections.set(left.sections);
    this.attempt.set(left.attempt);
  }

  private present = (): SheetWork => ({
    sections: this.sections(),
    stored: this.stored(),
    inspection: this.inspection(),
    isReadBack: this.isReadBack(),
    step: this.step(),
    attempt: this.attempt(),
  });
  /** Keeps the work before anything is sent: a reload must not make a second inspection. */
  keepNow(): void {
    this.page.keep({ typed: this.present() });
  }

  change(id: number, changes: Partial<Checkpoint>): void {
    this.sections.update((sections) => withChanges(sections, id, changes));
  }
  /** These changes are stored. */
  settle(id: number, changes: Partial<Checkpoint>): void {
    this.stored.update((sections) => withChanges(sections, id, changes));
  }
  settleAll(): void {
    this.stored.set(this.sections());
  }
  itemsOf(id: number): readonly ProposedItem[] {
    return find(this.sections(), id)?.items ?? [];
  }
  storedItemsOf(id: number): readonly ProposedItem[] {
    return find(this.stored(), id)?.items ?? [];
  }
  /** What of a checkpoint's note and photos isn't stored yet. */
  unsentOf(id: number): Partial<Findings> {
    return difference(find(this.sections(), id), find(this.stored(), id));
  }

  take(inspection: Inspection): void {
    if (this.isReadBack()) this.show(inspection);
    else this.adopt(inspection);
  }
  /** Shows what is stored now, with what was changed here since. */
  private show(inspection: Inspection): void {
    const stored = sectionsOfInspection(inspection);
    const sections = merged(this.sections(), this.stored(), stored);
    const wasFilling = this.phase() === 'filling';
    if (!isSame(sections, this.sections())) this.sections.set(sections);
    this.readBack(inspection, stored);
    // somebody else has finished the sheet: what was entered here can still be stored
    if (wasFilling && this.isUnsent()) this.step.set('edited');
  }
  /** After the first save only: now it is known which of the stored checkpoints each one here is. What was entered stays. */
  private adopt(inspection: Inspection): void {
    const stored = sectionsOfInspection(inspection);
    this.sections.set(withIdsOf(this.sections(), stored));
    this.readBack(inspection, stored);
  }
  private readBack(inspection: Inspection, stored: readonly Section[]): void {
    this.stored.set(stored);
    this.inspection.set(inspection);
    this.isReadBack.set(true);
  }

  private open(): Section[] {
    const { inspection, inspectionSheet } = this.params;
    if (inspection) return sectionsOfInspection(inspection);
    return inspectionSheet ? sectionsOfChecklist(inspectionSheet) : [];
  }
}
