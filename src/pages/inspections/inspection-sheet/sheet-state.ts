import { computed, Injectable, signal } from '@angular/core';
import { pageRef } from '../../../app/core/navigation';
import type { PageParams } from '../../../app/core/page-table';
import type { Inspection } from '../../../backend/inspections';
import { type Checkpoint, type Section, sectionsOfChecklist, sectionsOfInspection } from './sheet';

/** What the page and its pieces work on. */
@Injectable()
export class SheetState {
  private readonly page = pageRef<PageParams['InspectionSheetPage']>();
  readonly params = this.page.params;

  /** As it is stored; undefined until then. */
  readonly inspection = signal<Inspection | undefined>(this.params.inspection);
  readonly sections = signal<readonly Section[]>(this.open());
  /** The repair order that the inspection belongs to. */
  readonly order = signal(this.params.order);
  /** What is booked with the appointment that the vehicle came for. */
  readonly appointment = signal(this.params.appointmentData);
  readonly customer = computed(() => this.inspection()?.customer ?? this.params.userInfo);
  readonly vehicle = computed(() => this.inspection()?.user_vehicle ?? this.params.vehicleInfo);

  /** The items of the sheet are decided now, and what was found is locked. */
  readonly isDeciding = signal(['CREATED', 'APPROVED'].includes(this.inspection()?.status ?? ''));

  change(checkpointId: number, changes: Partial<Checkpoint>): void {
    this.sections.update((sections) =>
      sections.map((section) => {
        if (!section.checkpoints.some(({ id }) => id === checkpointId)) return section;
        const checkpoints = section.checkpoints.map((one) => (one.id === checkpointId ? { ...one, ...changes } : one));
        return { ...section, checkpoints };
      }),
    );
  }

  private open(): Section[] {
    const { inspection, inspectionSheet } = this.params;
    if (inspection) return sectionsOfInspection(inspection);
    return inspectionSheet ? sectionsOfChecklist(inspectionSheet) : [];
  }
}
