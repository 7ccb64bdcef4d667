import { Component, effect, ElementRef, inject, input, output, resource, signal, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { Leaving } from '#core/pages/leaving';
import { userAction } from '#core/backend/busy';
import { EditedRecord } from '#core/typed/edited-record';
import { LoaderService } from '#core/backend/loader';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { MonthFieldComponent } from '#shared/month-field.component';
import { showField } from '#shared/show-field';
import { toGarageProperties } from '#backend/garage-properties';
import { GaragePropertyService } from '#backend/garage-property.service';
import { type UserCar, VehicleService } from '#backend/vehicles';
import { PicturesCardComponent } from '#blocks/files/pictures-card.component';
import { UploadService } from '#blocks/files/upload.service';
import { labelOf } from './field-label';
import { InsuranceFieldsComponent } from './insurance-fields.component';
import { vehiclesWithPlate } from '#rules/vehicles/vehicles-by-plate';
import { latestVehicle } from '#rules/vehicles/latest-vehicle';
import { MakeAndModelComponent } from './make-and-model.component';
import { RegistrationFieldsComponent } from './registration-fields.component';
import { VehicleDetailsComponent } from './vehicle-details.component';
import { formChanges, newVehicle, vehicleForm, type VehicleForm } from '#rules/vehicles/vehicle-form';
import { VehiclePapers } from './vehicle-papers';
import { VEHICLE_NAMES, vehicleError } from '#rules/vehicles/vehicle-rules';

/** What the user has entered but not saved. */
export interface TypedVehicle {
  /** Undefined for a new vehicle. */
  user_car_id?: number;
  /** The changed members. */
  form?: Partial<VehicleForm>;
  /** The previous values of the changed members. */
  replaced?: Partial<VehicleForm>;
  /** The changes that were sent in a request without a response. */
  sent?: Partial<VehicleForm>;
  papers: ReturnType<VehiclePapers['sources']>;
  papersBefore?: ReturnType<VehiclePapers['before']>;
  sentPlate?: string;
}

/** The content of a page that adds or edits a vehicle of a customer. Projected content comes first. */
@Component({
  selector: 'app-vehicle-info',
  imports: [
    MonthFieldComponent,
    InsuranceFieldsComponent,
    MakeAndModelComponent,
    RegistrationFieldsComponent,
    VehicleDetailsComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    PicturesCardComponent,
  ],
  styles: ':host { display: contents }',
  template: `
    <ion-content>
      <ng-content />
      <ion-card>
        <div class="vm-head">
          <h2>{{ t('Primary fields') }}</h2>
        </div>
        <app-registration-fields [(form)]="form" [switches]="switches.value()" [plateLabel]="t('Registration number') + ' *'" />
        <app-make-and-model [(form)]="form" />
      </ion-card>
      <ion-card>
        <div class="vm-head">
          <h2>{{ t('Vehicle internals') }}</h2>
        </div>
        <app-vehicle-details [(form)]="form" [switches]="switches.value()">
          <app-month-field
            data-field="purchase_date"
            [label]="labelOf('purchase_date', switches.value())"
            [time]="form().purchase_date"
            (timeChange)="form.set({ ...form(), purchase_date: $event })"
          />
        </app-vehicle-details>
      </ion-card>
      <ion-card>
        <div class="vm-head">
          <h2>{{ t('Insurance') }}</h2>
        </div>
        <app-insurance-fields [(form)]="form" [switches]="switches.value()" />
      </ion-card>
      <app-pictures-card [heading]="t('Registration certificate')" [queue]="papers.certificate" />
      <app-pictures-card [heading]="t('Insurance')" [queue]="papers.insurance" />
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="save()" [disabled]="save.busy()">{{ t('Save') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export class VehicleInfoComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly vehicles = inject(VehicleService);
  private readonly uploads = inject(UploadService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly leaving = inject(Leaving);
  private readonly storage = inject(StorageService);
  private readonly properties = inject(GaragePropertyService);
  private readonly garage = this.storage.garage;
  readonly t = t;
  readonly labelOf = labelOf;

  readonly ownerId = input.required<number>();
  /** The vehicle to edit. Undefined for a new one. */
  readonly vehicle = input<UserCar>();
  /** Unsaved input from before a reload. */
  readonly kept = input<TypedVehicle>();
  readonly saved = output<UserCar>();

  private readonly edited = new EditedRecord<UserCar | undefined, VehicleForm>(
    // the page keeps the input, because it includes the pictures
    { params: {}, keep: () => undefined },
    {
      initial: undefined,
      read: async () => {
        const latest = await latestVehicle(this.vehicles, this.ownerId(), this.vehicle()!);
        this.papers.follow(latest);
        return latest;
      },
      toForm: (vehicle) => (vehicle ? vehicleForm(vehicle, this.garage.time_zone) : newVehicle()),
      changes: formChanges,
      names: VEHICLE_NAMES,
    },
  );
  readonly form = this.edited.form;
  readonly papers = new VehiclePapers((picture) => this.uploads.upload(picture, { background: true }));
  /** Defines which fields are mandatory in this garage. None are until it is loaded. */
  readonly switches = resource({
    loader: () => this.properties.getGarageProperties().catch(() => toGarageProperties([])),
    defaultValue: toGarageProperties([]),
  });
  /** The plate of a request without a response. The vehicle may have been stored. */
  private readonly sentPlate = signal<string | undefined>(undefined);
  private isSaved = false;

  constructor() {
    let isBegun = false;
    effect(() => {
      const vehicle = this.vehicle();
      untracked(() => {
        if (isBegun && vehicle?.user_car_id === this.edited.record()?.user_car_id) this.edited.mergeLatest(vehicle);
        // input from before a reload is only restored once, for its own vehicle
        else this.begin(vehicle, isBegun ? undefined : this.kept());
        this.papers.follow(vehicle ?? {});
      });
      isBegun = true;
    });
  }

  private begin(vehicle: UserCar | undefined, kept?: TypedVehicle): void {
    const { form, replaced, sent, papers, papersBefore, sentPlate } = kept?.user_car_id === vehicle?.user_car_id ? { ...kept } : {};
    this.edited.open(vehicle, { typed: form, replaced, sent });
    this.papers.load(papersBefore ?? vehicle ?? {}, papers);
    this.sentPlate.set(sentPlate);
  }

  save = userAction(async () => {
    const error = vehicleError(this.form(), this.switches.value(), this.storage.get('SYSTEM_COUNTRY'));
    if (error) {
      showField(this.host, error.field);
      return this.util.presentToast(error.message);
    }
    const plate = this.form().reg_number!;
    const stored = this.vehicle() ?? (await this.findSentVehicle());
    const existing = this.vehicle() || stored?.reg_number === plate ? [] : await this.findPlate(plate);
    if (existing.length && !(await this.util.confirm('', 'Vehicle already exists. Do you want to continue?', 'OK'))) return;
    if (!(await this.loader.during(this.papers.send())))
      return this.util.presentToast('A picture could not be uploaded. Try again, or remove it.');
    const latest = this.vehicle() ? await this.edited.latest() : stored;
    const vehicle = { ...this.form(), ...this.papers.images(), updated_at: latest?.updated_at };
    const savedVehicle = await this.edited.trackSave(
      latest ? this.vehicles.updateUserVehicle(latest.user_car_id, vehicle) : this.create(vehicle),
    );
    this.isSaved = true;
    this.leaving.settle();
    this.saved.emit(savedVehicle);
    await this.util.presentToast(this.vehicle() ? 'Vehicle details updated successfully' : 'Vehicle created successfully', 'done');
  });

  /** Undefined if there is no unsaved input. */
  typed(): TypedVehicle | undefined {
    const { edited, papers } = this;
    const form = edited.typed();
    if (this.isSaved || (!form && !papers.isEdited())) return undefined;
    return {
      user_car_id: this.vehicle()?.user_car_id,
      form,
      replaced: edited.replaced(),
      sent: edited.sent(),
      papers: papers.sources(),
      papersBefore: papers.before(),
      sentPlate: this.sentPlate(),
    };
  }

  /** Asks the user before unsaved input is lost. */
  async confirmLeave(): Promise<boolean> {
    if (!this.typed()) return true;
    return this.util.confirm('Vehicle not saved', 'Do you want to continue without saving your changes?', 'Yes', 'Cancel', true);
  }

  /**
   * Finds the vehicle of an earlier request without a response, in case it was stored. The user may have corrected the plate or the model
   * since.
   */
  private async findSentVehicle(): Promise<UserCar | undefined> {
    const [plate, form] = [this.sentPlate(), this.form()];
    const existing = plate ? await this.findPlate(plate) : [];
    const isSameVehicle = (userCar: UserCar) => userCar.reg_number === form.reg_number || userCar.model_id === form.model_id;
    return existing.find((userCar) => userCar.reg_number === plate && userCar.user_id === this.ownerId() && isSameVehicle(userCar));
  }

  /** If the search fails, the user can still save the vehicle. */
  private findPlate(plate: string): Promise<UserCar[]> {
    return vehiclesWithPlate(this.vehicles, plate, this.garage.garage_id).catch(() => []);
  }

  private create(vehicle: VehicleForm): Promise<UserCar> {
    const { garage_id } = this.garage;
    this.sentPlate.set(vehicle.reg_number!);
    return this.vehicles.createCustomerVehicle(this.ownerId(), { ...vehicle, garage_id });
  }
}
