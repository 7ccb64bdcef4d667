import { computed, inject, Injectable, signal } from '@angular/core';
import { StorageService } from '#core/session/session';
import { VisitDraft } from '#core/typed/visit-draft';
import { newCustomer } from '#rules/customers/customer-form';
import { UploadService } from '#blocks/files/upload.service';
import type { GarageContext, Registration } from '#rules/registration/registration';
import { newVehicle } from '#rules/vehicles/vehicle-form';
import { VehiclePapers } from '#blocks/vehicles/vehicle-papers';

/** An unfinished registration, with the pictures that aren't uploaded yet. */
interface UnfinishedRegistration {
  registration: Registration;
  papers: ReturnType<VehiclePapers['sources']>;
}

/** The data of a new customer. It is kept when the browser reloads the page, and if it wasn't saved, the next visit offers it again. */
@Injectable()
export class RegistrationState {
  private readonly storage = inject(StorageService);
  readonly place: GarageContext = { country: this.storage.get('SYSTEM_COUNTRY')!, garage: this.storage.garage };

  private readonly draft = new VisitDraft<null, UnfinishedRegistration>('DRAFT_REGISTRATION');
  private readonly emptyRegistration: Registration = { customer: newCustomer(this.place.country), vehicle: newVehicle() };

  readonly registration = signal(this.draft.previous?.open?.registration ?? this.emptyRegistration);
  readonly unfinished = this.draft.unfinishedInput;
  readonly discard = () => this.draft.discard();

  private readonly uploads = inject(UploadService);
  readonly papers = new VehiclePapers((picture) => this.uploads.upload(picture, { background: true }));
  readonly isTouched = computed(
    () => JSON.stringify(this.registration()) !== JSON.stringify(this.emptyRegistration) || this.papers.isEdited(),
  );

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

  resume(unfinished: UnfinishedRegistration): void {
    const { registration, papers } = unfinished;
    this.draft.resume(unfinished);
    this.unfinished.set(undefined);
    this.registration.set(registration);
    this.papers.load(registration.vehicle, papers);
  }

  /** Called when everything is saved. */
  finish(): void {
    this.draft.end();
  }
}
