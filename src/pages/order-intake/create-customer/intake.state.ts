import { computed, inject, Injectable, signal } from '@angular/core';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { VisitDraft } from '#core/typed/visit-draft';
import { UploadService } from '#blocks/files/upload.service';
import type { GarageContext } from '#rules/registration/registration';
import type { Search } from '#blocks/registration/registration-search.component';
import { VehiclePapers } from '#blocks/vehicles/vehicle-papers';
import type { Booked, Intake } from './intake';

/** An intake that the user has left and can continue, with the pictures that aren't stored yet. */
export interface LeftIntake {
  intake: Intake;
  papers: ReturnType<VehiclePapers['sources']>;
}

/** The state of the page: the search, and the form for the customer and vehicle that were found or are new. It survives a reload. */
@Injectable()
export class IntakeState {
  private readonly storage = inject(StorageService);
  readonly place: GarageContext = { country: this.storage.get('SYSTEM_COUNTRY')!, garage: this.storage.garage };
  readonly params = pageRef<PageParams['CreateCustomer']>().params;

  private readonly draft = new VisitDraft<Search, LeftIntake>('DRAFT_INTAKE');
  readonly leftIntake = this.draft.unfinishedInput;
  readonly discard = () => this.draft.discard();
  readonly query = signal<Search>(this.draft.previous?.view ?? { by: 'reg_number', text: '' });
  /** Undefined while the page shows only the search. */
  readonly intake = signal(this.draft.previous?.open?.intake);

  private readonly uploads = inject(UploadService);
  readonly papers = new VehiclePapers((picture) => this.uploads.upload(picture, { background: true }));
  /** Whether the user has typed or photographed something that no order contains yet. */
  readonly isTouched = computed(() => {
    const intake = this.intake();
    return !!intake && (!!intake.touched || this.papers.isEdited());
  });

  /** Set after a scan has found a vehicle, so that touching the search field by accident doesn't hide it. */
  readonly isLocked = signal(false);

  constructor() {
    const { open } = this.draft.previous ?? {};
    if (open) this.papers.load(open.intake.vehicle, open.papers);
    this.draft.keep(() => ({ view: this.query(), open: this.toLeftIntake(), isTouched: this.isTouched() }));
  }

  private toLeftIntake(): LeftIntake | undefined {
    const intake = this.intake();
    return intake && { intake, papers: this.papers.sources() };
  }

  /** What the appointment contains for the order. Empty for any other customer than the one who made it. */
  bookingOf(user_id?: number): Booked {
    const { customer_data, vehicle_data, ...booked } = this.params;
    return customer_data?.user_id === user_id ? booked : {};
  }

  open(intake: Intake, text = this.query().text, papers?: LeftIntake['papers']): void {
    this.close();
    this.intake.set(intake);
    this.papers.load(intake.vehicle, papers);
    this.query.update((query) => ({ ...query, text }));
  }

  private close(): void {
    if (this.isTouched()) this.leftIntake.set(this.toLeftIntake());
    this.intake.set(undefined);
  }

  continueIntake(leftIntake: LeftIntake): void {
    const { intake, papers } = leftIntake;
    this.draft.resume(leftIntake);
    this.leftIntake.set(undefined);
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
