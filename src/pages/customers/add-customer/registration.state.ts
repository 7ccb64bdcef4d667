import { computed, effect, inject, Injectable, signal } from '@angular/core';
import { StorageService } from '../../../app/core/session';
import { newCustomer } from '../../../domain/customers/customer-form';
import { UploadService } from '../../../domain/files/upload.service';
import type { Place, Registration } from '../../../domain/registration/registration';
import { newVehicle } from '../../../domain/vehicles/vehicle-form';
import { VehiclePapers } from '../../../domain/vehicles/vehicle-papers';

/** A registration that waits to be finished, with the pictures that aren't stored yet. */
interface Left {
  registration: Registration;
  papers: ReturnType<VehiclePapers['sources']>;
}
interface Draft {
  /** The address of the visit that it was written in. */
  at: string;
  open?: Left;
  /** Of a former visit. */
  left?: Left;
}
declare module '../../../app/core/session' {
  interface Stored {
    DRAFT_REGISTRATION: Draft;
  }
}

/** What is taken down of a new customer. It outlives a reload, and another visit offers it. */
@Injectable()
export class RegistrationState {
  private readonly storage = inject(StorageService);
  readonly place: Place = { country: this.storage.get('SYSTEM_COUNTRY')!, garage: this.storage.get('GARAGE_INFO')! };

  private readonly at = location.pathname;
  private readonly draft = this.storage.get('DRAFT_REGISTRATION');
  private readonly former = this.draft?.at === this.at ? this.draft : undefined;
  private readonly blank: Registration = { customer: newCustomer(this.place.country), vehicle: newVehicle() };

  readonly registration = signal(this.former?.open?.registration ?? this.blank);
  readonly left = signal(this.former ? this.former.left : (this.draft?.open ?? this.draft?.left));

  private readonly uploads = inject(UploadService);
  readonly papers = new VehiclePapers((picture) => this.uploads.upload(picture, { background: true }));
  readonly isTouched = computed(
    () => JSON.stringify(this.registration()) !== JSON.stringify(this.blank) || this.papers.differFrom(this.registration().vehicle),
  );

  constructor() {
    if (this.former?.open) this.papers.load(this.registration().vehicle, this.former.open.papers);
    effect(() => this.store());
  }

  private store(): void {
    const open = this.isTouched() ? { registration: this.registration(), papers: this.papers.sources() } : undefined;
    try {
      this.storage.set('DRAFT_REGISTRATION', { at: this.at, open, left: this.left() });
    } catch {
      // a full store costs the draft, not the form
    }
  }

  keep(changes: Partial<Registration>): void {
    this.registration.update((registration) => ({ ...registration, ...changes }));
  }

  takeUp({ registration, papers }: Left): void {
    this.left.set(undefined);
    this.registration.set(registration);
    this.papers.load(registration.vehicle, papers);
  }

  /** Nothing is left to do for it. */
  finish(): void {
    this.registration.set(this.blank);
    this.papers.load({});
    this.store();
  }
}
