import { computed, Injectable, signal } from '@angular/core';
import { keepTyped } from '#core/typed/keep-typed';
import { VisitDraft } from '#core/typed/visit-draft';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import type { Inspection, InspectionRequest } from '#backend/inspections';
import { isDecided, itemsOf } from './items/items';
import { isSame, mergeSections } from './merge';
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

/** A request to create the inspection that got no response. */
export interface Attempt {
  request: InspectionRequest;
  notify: boolean;
}
/** The user's work on a sheet, which is kept across reloads. */
export interface SheetWork {
  sections: readonly Section[];
  stored: readonly Section[];
  inspection?: Inspection;
  isReadBack: boolean;
  step?: Situation['step'];
  attempt?: Attempt;
}

/** What can still be added after the inspection. */
type Findings = Pick<Checkpoint, 'note' | 'pictures'>;

const findCheckpoint = (sections: readonly Section[], id: number) => checkpointsOf(sections).find((checkpoint) => checkpoint.id === id);

const difference = (mine: Findings | undefined, stored: Findings | undefined): Partial<Findings> => ({
  ...(mine && mine.note !== stored?.note && { note: mine.note }),
  ...(mine && !isSame(mine.pictures, stored?.pictures) && { pictures: mine.pictures }),
});

const withChanges = (sections: readonly Section[], id: number, changes: Partial<Checkpoint>): Section[] =>
  sections.map((section) => {
    if (!section.checkpoints.some((checkpoint) => checkpoint.id === id)) return section;
    return {
      ...section,
      checkpoints: section.checkpoints.map((checkpoint) => (checkpoint.id === id ? { ...checkpoint, ...changes } : checkpoint)),
    };
  });

/** The state that the page shares with its components and services. */
@Injectable()
export class SheetState {
  private readonly page = pageRef<PageParams['InspectionSheetPage']>();
  readonly params = this.page.params;
  private readonly work = this.params.typed;
  private readonly initialSections = this.open();
  private readonly isEnded = signal(false);

  /** The stored inspection. Undefined until a new one is stored. */
  readonly inspection = signal<Inspection | undefined>(this.work?.inspection ?? this.params.inspection);
  readonly sections = signal<readonly Section[]>(this.work?.sections ?? this.initialSections);
  /** The sections as they were last stored or loaded. */
  private readonly stored = signal<readonly Section[]>(this.work?.stored ?? this.sections());
  /**
   * False after the first save until the inspection is read back. Meanwhile the checkpoints still have the ids of the checklist, so single
   * checkpoints can't be updated.
   */
  readonly isReadBack = signal(this.work?.isReadBack ?? true);
  readonly step = signal(this.work?.step);
  readonly attempt = signal(this.work?.attempt);

  /** The repair order that the inspection belongs to. */
  readonly order = signal(this.params.order);
  /** The appointment that the vehicle came for, with its services and parts. */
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
    isOpenedFromOrder: this.params.order_created,
    offersEdit: this.params.editButton ?? (!!this.params.inspection && this.params.screenStatus !== 'DRAFT'),
    offersItems: this.params.showAddtoRepair,
    isDecided: this.isDecided(),
  }));
  readonly phase = computed(() => phaseOf(this.situation()));
  readonly isUnsent = computed(() => !isSame(this.sections(), this.stored()));
  /** Ids of the checkpoints for which a request is running. */
  readonly sending = signal<readonly number[]>([]);
  /**
   * Ids of the checkpoints whose note or photo couldn't be sent. Empty while the sheet is being filled in, because the next save includes
   * them.
   */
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
  /** A new inspection is kept until it is stored, even if the window is closed. */
  private readonly draft = this.params.inspection ? undefined : new VisitDraft<null, SheetWork>('DRAFT_INSPECTION', this.subject);
  /** Unsaved work of a previous visit. */
  readonly leftWork = computed(() => (this.inspection() || this.isUnsent() ? undefined : this.draft?.unfinishedInput()));

  constructor() {
    this.draft?.keep(() => {
      const isNew = !this.inspection();
      return { view: null, open: isNew ? this.currentWork() : undefined, isTouched: isNew && this.isUnsent() };
    });
    const isAsOpened = () =>
      this.sections() === this.initialSections && this.inspection() === this.params.inspection && !this.step() && !this.attempt();
    keepTyped(this.page, () => (this.isEnded() || isAsOpened() ? undefined : this.currentWork()));
  }
  /** Deletes the kept work and stops keeping it. */
  end(): void {
    this.isEnded.set(true);
    this.page.forgetKept();
    this.draft?.end();
  }
  readonly discard = () => this.draft?.discard();
  resume(leftWork: SheetWork): void {
    this.draft!.resume(leftWork);
    this.draft!.unfinishedInput.set(undefined);
    this.sections.set(leftWork.sections);
    this.attempt.set(leftWork.attempt);
  }

  private currentWork = (): SheetWork => ({
    sections: this.sections(),
    stored: this.stored(),
    inspection: this.inspection(),
    isReadBack: this.isReadBack(),
    step: this.step(),
    attempt: this.attempt(),
  });
  /** Keeps the work before a request is sent, so that a reload doesn't create a second inspection. */
  keepNow(): void {
    this.page.keep({ typed: this.currentWork() });
  }

  change(id: number, changes: Partial<Checkpoint>): void {
    this.sections.update((sections) => withChanges(sections, id, changes));
  }
  /** Remembers that these changes are stored. */
  markStored(id: number, changes: Partial<Checkpoint>): void {
    this.stored.update((sections) => withChanges(sections, id, changes));
  }
  markAllStored(): void {
    this.stored.set(this.sections());
  }
  itemsOf(id: number): readonly ProposedItem[] {
    return findCheckpoint(this.sections(), id)?.items ?? [];
  }
  storedItemsOf(id: number): readonly ProposedItem[] {
    return findCheckpoint(this.stored(), id)?.items ?? [];
  }
  /** The changes to a checkpoint's note and photos that aren't stored yet. */
  unsentOf(id: number): Partial<Findings> {
    return difference(findCheckpoint(this.sections(), id), findCheckpoint(this.stored(), id));
  }

  update(inspection: Inspection): void {
    if (this.isReadBack()) this.show(inspection);
    else this.takeStoredIds(inspection);
  }
  /** Shows the stored inspection with the user's unsaved changes. */
  private show(inspection: Inspection): void {
    const stored = sectionsOfInspection(inspection);
    const sections = mergeSections(this.sections(), this.stored(), stored);
    const wasFilling = this.phase() === 'filling';
    if (!isSame(sections, this.sections())) this.sections.set(sections);
    this.readBack(inspection, stored);
    // a colleague has finished the sheet; the user can still store their own changes
    if (wasFilling && this.isUnsent()) this.step.set('edited');
  }
  /** Only after the first save: gives the sections and checkpoints the ids under which they are stored. The user's input is kept. */
  private takeStoredIds(inspection: Inspection): void {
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
