import { computed, effect, inject, Injectable, signal } from '@angular/core';
import { pageRef } from '../../../app/core/navigation';
import type { PageParams } from '../../../app/core/page-table';
import { StorageService } from '../../../app/core/session';
import { UploadService } from '../../../domain/files/upload.service';
import { VehiclePapers } from '../../../domain/vehicles/vehicle-papers';
import type { Booked, Intake, Place } from './intake';

export interface Sought {
  by: 'reg_number' | 'customer_name';
  text: string;
}
interface Draft {
  /** The address of the visit that it was written in. */
  at: string;
  sought: Sought;
  isOpen: boolean;
  isTouched: boolean;
  intake?: Intake;
  papers: ReturnType<VehiclePapers['sources']>;
}
declare module '../../../app/core/session' {
  interface Stored {
    DRAFT_INTAKE: Draft;
  }
}

/** What the page shows: a search, and what is taken down of the one who was found or is new. It outlives a reload. */
@Injectable()
export class IntakeState {
  private readonly storage = inject(StorageService);
  readonly place: Place = { country: this.storage.get('SYSTEM_COUNTRY')!, garage: this.storage.get('GARAGE_INFO')! };
  readonly given = pageRef<PageParams['CreateCustomer']>().params;

  private readonly at = location.pathname;
  private readonly draft = this.storage.get('DRAFT_INTAKE');
  /** This very visit goes on, after a reload or a page above it. */
  readonly isResumed = this.draft?.at === this.at;

  readonly sought = signal<Sought>(this.isResumed ? this.draft!.sought : { by: 'reg_number', text: '' });
  /** What was typed and not handed on stays at hand, also in the next visit. */
  readonly intake = signal(this.isResumed || this.draft?.isTouched ? this.draft?.intake : undefined);
  readonly isOpen = signal(this.isResumed && this.draft!.isOpen);

  private readonly uploads = inject(UploadService);
  readonly papers = new VehiclePapers((picture) => this.uploads.upload(picture, { background: true }));
  private readonly isTouched = computed(() => {
    const intake = this.intake();
    return !!intake && (!!intake.touched || this.papers.differFrom(intake.vehicle));
  });

  /** After a scan that found a vehicle, a slip on the search field can't hide it. */
  readonly isLocked = signal(false);

  constructor() {
    const former = this.intake();
    if (former) this.papers.load(former.vehicle, this.draft!.papers);
    effect(() => {
      const shown = { sought: this.sought(), isOpen: this.isOpen(), isTouched: this.isTouched(), intake: this.intake() };
      const papers = this.papers.sources();
      try {
        this.storage.set('DRAFT_INTAKE', { at: this.at, ...shown, papers });
      } catch {
        // a full store costs the draft, not the form
      }
    });
  }

  get booked(): Booked {
    const { customer_data, vehicle_data, ...booked } = this.given;
    return booked;
  }

  open(intake: Intake, text = this.sought().text): void {
    this.intake.set(intake);
    this.papers.load(intake.vehicle);
    this.sought.update((sought) => ({ ...sought, text }));
    this.isOpen.set(true);
  }

  /** A search hides the form; what was typed into it can be taken up again. */
  search(changes: Partial<Sought>): void {
    this.sought.update((sought) => ({ ...sought, ...changes }));
    this.isOpen.set(false);
    if (!this.isTouched()) this.intake.set(undefined);
  }

  edit(changes: Partial<Intake>): void {
    this.keep({ ...changes, touched: true });
  }

  keep(changes: Partial<Intake>): void {
    this.intake.update((intake) => ({ ...intake!, ...changes }));
  }
}
