import { Component, computed, inject, resource, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { type FuelType, type VehicleBrand, type VehicleModel, VehicleService } from '#backend/vehicles';
import { brandPicker, modelPicker } from '../dialogs';

const FUELS: Record<FuelType, string> = {
  PETROL: text('Petrol'),
  DIESEL: text('Diesel'),
  HYBRID: text('Hybrid'),
  ELECTRIC: text('Electric'),
};

interface Params {
  brand_id: number;
  vehicle_type?: VehicleBrand['vehicle_type'];
  /** The name that the user has searched for without a result. */
  name?: string;
  /** The model to edit, which must be one of the garage's own. */
  model_data?: VehicleModel;
}

/** Adds or edits a model of the garage's own. It can be linked to another model, so that what fits that model also fits this one. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonCard, IonContent, IonFooter, IonIcon, IonInput, IonSelect, IonSelectOption],
  templateUrl: './create-model.dialog.html',
})
export default class CreateModelDialog {
  private readonly vehicles = inject(VehicleService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly garage = inject(StorageService).garage;
  readonly page = pageRef<Params, VehicleModel>();
  readonly t = t;
  readonly fuels = Object.entries(FUELS);
  readonly hasFuel = this.garage.country_code !== 'USA';
  /** For one garage, the backend copies the services of the other model and gives them new numbers. */
  readonly copiesServices = !!this.garage.website && this.garage.website === settings.SERVICE_COPY_GARAGE_WEBSITE;

  readonly edited = this.page.params.model_data;
  readonly name = signal(this.edited?.model_name ?? this.page.params.name ?? '');
  readonly fuel = signal(this.edited?.fuel_type);
  readonly classId = signal(this.edited?.car_class_id);
  /** If the classes can't be loaded, the model can be created without one. */
  private readonly classList = resource({ loader: () => this.vehicles.getVehicleClass().catch(() => []) });
  readonly classes = computed(() => this.classList.value() ?? []);

  readonly isLinked = signal(false);
  readonly sourceBrand = signal<VehicleBrand | undefined>(undefined);
  readonly source = signal<VehicleModel | undefined>(undefined);

  constructor() {
    askBeforeLosing(() => [this.name(), this.fuel(), this.classId(), this.source()?.model_id]);
  }

  chooseBrand = userAction(async () => {
    const brand = await this.dialogs.open(brandPicker, { selectedId: this.sourceBrand()?.brand_id });
    if (!brand || brand.brand_id === this.sourceBrand()?.brand_id) return;
    this.sourceBrand.set(brand);
    this.source.set(undefined);
  });

  chooseModel = userAction(async () => {
    const brand_id = this.sourceBrand()?.brand_id;
    if (!brand_id) return this.util.presentToast('Please select brand first');
    const chosen = await this.dialogs.open(modelPicker, { brand_id, selectedId: this.source()?.model_id, hide_add_model_option: true });
    if (chosen) this.source.set(chosen);
  });

  save = userAction(async () => {
    const source = this.isLinked() ? this.source() : undefined;
    if (!this.name().trim()) return this.util.presentToast('Model name should not be empty');
    if (this.isLinked() && !source) return this.util.presentToast('Please select brand and model');
    if (this.hasFuel && !this.fuel()) return this.util.presentToast('Please select fuel type');
    if (this.edited) return this.page.close(await this.update(this.edited));
    const created = await this.create(source);
    if (source && this.copiesServices) this.copyServices(created, source);
    this.page.close(created);
    await this.util.presentToast('Model created successfully', 'done');
  });

  private async create(source: VehicleModel | undefined): Promise<VehicleModel> {
    const { brand_id, vehicle_type } = this.page.params;
    const [created] = await this.vehicles.createModelForBrand(brand_id!, {
      garage_id: this.garage.garage_id,
      brand_id: brand_id!,
      enable_flag: true,
      vehicle_type,
      model_name: this.name().trim(),
      fuel_type: (this.hasFuel && this.fuel()) || null,
      vehicle_class_id: this.classId(),
      copy_from_model_id: source?.model_id,
    });
    return created!;
  }

  private async update({ display_name, ...model }: VehicleModel): Promise<VehicleModel> {
    const changed = {
      ...model,
      model_name: this.name().trim(),
      fuel_type: this.fuel(),
      garage_id: this.garage.garage_id,
      vehicle_class_id: this.classId(),
    };
    await this.vehicles.updateModelByModelId(model.model_id, changed);
    return changed;
  }

  private copyServices({ model_id, model_name }: VehicleModel, source: VehicleModel): void {
    const prefix = model_name.slice(0, 4).toUpperCase();
    this.vehicles.copyServicesFromModel(this.garage.garage_id, model_id, source.model_id, prefix).catch(() => undefined);
  }
}
