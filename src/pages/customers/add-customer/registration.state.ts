import { computed, inject, Injectable, signal } from '@angular/core';
import { StorageService } from '#core/session/session';
import { VisitDraft } from '#core/typed/visit-draft';
import { newCustomer } from '#rules/customers/customer-form';
import { UploadService } from '#blocks/files/upload.service';
import type { Place, Registration } from '#rules/registration/registration';
import { newVehicle } from '#rules/vehicles/vehicle-form';
import { VehiclePapers } from '#blocks/vehicles/vehicle-papers';

/** A registration that waits to be finished, with the pictures that aren't stored yet. */
interface Left {
  registration: Registration;
  papers: ReturnType<VehiclePapers['sources']>;
}

/** What is taken down of a new customer. It outlives a reload, and another visit offers it. */
@Injectable()
export class RegistrationState {
  private readonly storage = inject(StorageService);
  readonly place: Place = { country: this.storage.get('SYSTEM_COUNTRY')!, garage: this.storage.garage };

  private readonly draft = new VisitDraft<null, Left>('DRAFT_REGISTRATION');
  private readonly blank: Registration = { customer: newCustomer(this.place.country), vehicle: newVehicle() };

  readonly registration = signal(this.draft.previous?.open?.registration ?? this.blank);
  readonly left = this.draft.left;
  readonly throwAway = () => this.draft.throwAway();

  private readonly uploads = inject(UploadService);
  readonly papers = new VehiclePapers((picture) => this.uploads.upload(picture, { background: true }));
  readonly isTouched = computed(() => JSON.stringify(this.registration()) !== JSON.stringify(this.blank) || this.papers.isEdited());

  constructor() {
    const { open } = this.draft.previous ?? {};
    if (open) this.papers.load(open.registration.vehicle, open.papers);
    this.draft.keep(() => ({
      view: null,
      open: { registration: this.registration(), papers: this.papers.sources() },
      isTouched: this.isTouched(),
    }));
  }

  keep(changes: Partial<Registration>): void {
    this.registration.update((registration) => ({ ...registration, ...changes }));
  }

  takeUp(left: Left): void {
    const { registration, papers } = left;
    this.draft.takeUp(left);
    this.left.set(undefined);
    this.registration.set(registration);
    this.papers.load(registration.vehicle, papers);
  }

  /** Nothing is left to do for the registration. */
  finish(): void {
    this.draft.end();
  }
}
