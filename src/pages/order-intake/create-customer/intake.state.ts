import { computed, inject, Injectable, signal } from '@angular/core';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { VisitDraft } from '#core/typed/visit-draft';
import { UploadService } from '#blocks/files/upload.service';
import type { Place } from '#rules/registration/registration';
import type { Search } from '#blocks/registration/registration-search.component';
import { VehiclePapers } from '#blocks/vehicles/vehicle-papers';
import type { Booked, Intake } from './intake';

/** An intake that waits to be taken up again, with the pictures that aren't stored yet. */
export interface Left {
  intake: Intake;
  papers: ReturnType<VehiclePapers['sources']>;
}

/** What the page shows: a search, and what is taken down of the one who was found or is new. It outlives a reload. */
@Injectable()
export class IntakeState {
  private readonly storage = inject(StorageService);
  readonly place: Place = { country: this.storage.get('SYSTEM_COUNTRY')!, garage: this.storage.garage };
  readonly given = pageRef<PageParams['CreateCustomer']>().params;

  private readonly draft = new VisitDraft<Search, Left>('DRAFT_INTAKE');
  readonly left = this.draft.left;
  readonly throwAway = () => this.draft.throwAway();
  readonly query = signal<Search>(this.draft.previous?.view ?? { by: 'reg_number', text: '' });
  /** Without one the page shows the search alone. */
  readonly intake = signal(this.draft.previous?.open?.intake);

  private readonly uploads = inject(UploadService);
  readonly papers = new VehiclePapers((picture) => this.uploads.upload(picture, { background: true }));
  /** Something typed or photographed that no order has yet. */
  readonly isTouched = computed(() => {
    const intake = this.intake();
    return !!intake && (!!intake.touched || this.papers.isEdited());
  });

  /** After a scan that found a vehicle, a slip on the search field can't hide it. */
  readonly isLocked = signal(false);

  constructor() {
    const { open } = this.draft.previous ?? {};
    if (open) this.papers.load(open.intake.vehicle, open.papers);
    this.draft.keep(() => ({ view: this.query(), open: this.asLeft(), isTouched: this.isTouched() }));
  }

  private asLeft(): Left | undefined {
    const intake = this.intake();
    return intake && { intake, papers: this.papers.sources() };
  }

  /** Somebody else who is found or added here has booked nothing. */
  bookedBy(user_id?: number): Booked {
    const { customer_data, vehicle_data, ...booked } = this.given;
    return customer_data?.user_id === user_id ? booked : {};
  }

  open(intake: Intake, text = this.query().text, papers?: Left['papers']): void {
    this.close();
    this.intake.set(intake);
    this.papers.load(intake.vehicle, papers);
    this.query.update((query) => ({ ...query, text }));
  }

  private close(): void {
    if (this.isTouched()) this.left.set(this.asLeft());
    this.intake.set(undefined);
  }

  takeUp(left: Left): void {
    const { intake, papers } = left;
    this.draft.takeUp(left);
    this.left.set(undefined);
    this.open(intake, undefined, papers);
  }

  search(changes: Partial<Search>): void {
    this.query.update((query) => ({ ...query, ...changes }));
    this.close();
  }

  edit(changes: Partial<Intake>): void {
    this.keep({ ...changes, touched: true });
  }

  keep(changes: Partial<Intake>): void {
    this.intake.update((intake) => ({ ...intake!, ...changes }));
  }
}
