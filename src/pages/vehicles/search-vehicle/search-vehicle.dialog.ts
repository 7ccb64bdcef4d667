import { Component, inject } from '@angular/core';
import { pageRef } from '../../../app/core/navigation';
import { t } from '../../../app/core/translation';
import { ListPickerComponent } from '../../../app/shared/list-picker.component';
import { PagedList } from '../../../app/shared/paged-list';
import { GaragePropertyService } from '../../../backend/garage-property.service';
import { type VehicleModel, VehicleService } from '../../../backend/vehicles';

@Component({
  imports: [ListPickerComponent],
  template: `
    <app-list-picker
      key="model_id"
      label="display_name"
      [emptyText]="t('No models found')"
      [heading]="t('Models')"
      [list]="models"
      [chosenId]="page.params.selectedId"
      (choose)="page.close($event)"
    />
  `,
})
export default class SearchVehicleDialog {
  private readonly vehicles = inject(VehicleService);
  private readonly properties = inject(GaragePropertyService);
  readonly page = pageRef<{ brand_id: number; selectedId?: number }, VehicleModel>();
  readonly t = t;

  readonly models = new PagedList(async () => {
    // the garage's taste in names: models can be chosen without it
    const { hide_brand, hide_fuel } = await this.properties.getGarageProperties().catch(() => ({ hide_brand: false, hide_fuel: false }));
    return { rows: await this.vehicles.getModelForBrand(this.page.params.brand_id!, hide_brand, hide_fuel), last: true };
  });

  constructor() {
    void this.models.reload();
  }
}
