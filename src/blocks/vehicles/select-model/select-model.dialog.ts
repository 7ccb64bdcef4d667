import { Component, inject, signal } from '@angular/core';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ListPickerComponent } from '#shared/list-picker.component';
import { singlePageList } from '#shared/paged-list';
import { type VehicleModel, VehicleService } from '#backend/vehicles';

interface Params {
  /** The ids of the brands whose models are listed. */
  selectedBrands: readonly number[];
  /** The ids of the models that are selected at first. Models of other brands are dropped. */
  selectedModels?: readonly number[];
}

@Component({
  imports: [ListPickerComponent],
  template: `
    <app-list-picker
      key="model_id"
      label="display_name"
      [emptyText]="t('No models found')"
      multiple
      [heading]="t('Choose models')"
      [list]="models"
      [(ticked)]="chosen"
      (confirm)="page.close(isLoaded() ? [...chosen()] : undefined)"
    />
  `,
})
export default class SelectModelDialog {
  private readonly vehicles = inject(VehicleService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef<Params, VehicleModel[]>();
  readonly t = t;

  readonly chosen = signal<readonly VehicleModel[]>([]);
  /** Until the models are loaded, the selection is incomplete, so it isn't returned. */
  readonly isLoaded = signal(false);
  readonly models = singlePageList(async () => {
    const { selectedBrands = [], selectedModels = [] } = this.page.params;
    const rows = selectedBrands.length ? await this.vehicles.getModelByBrandIds(selectedBrands, this.garageId) : [];
    this.chosen.set(rows.filter(({ model_id }) => selectedModels.includes(model_id)));
    this.isLoaded.set(true);
    return rows;
  });

  constructor() {
    void this.models.reload();
  }
}
