import { Component, inject, signal } from '@angular/core';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ListPickerComponent } from '#shared/list-picker.component';
import { wholeList } from '#shared/paged-list';
import { type VehicleModel, VehicleService } from '#backend/vehicles';

interface Params {
  /** Ids of the brands whose models are offered. */
  selectedBrands: readonly number[];
  /** Ids of the models chosen so far. Those of other brands go. */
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
  /** Until the models are loaded nobody knows the choice, and it stays what it was. */
  readonly isLoaded = signal(false);
  readonly models = wholeList(async () => {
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
