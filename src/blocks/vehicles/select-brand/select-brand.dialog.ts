import { Component, inject } from '@angular/core';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { ListPickerComponent } from '#shared/list-picker.component';
import { singlePageList } from '#shared/paged-list';
import { type VehicleBrand, VehicleService } from '#backend/vehicles';

@Component({
  imports: [ListPickerComponent],
  template: `
    <app-list-picker
      key="brand_id"
      label="brand_name"
      [emptyText]="t('No brands found')"
      [heading]="t('Select brand')"
      [list]="brands"
      [chosenId]="page.params.selectedId"
      [isLastResort]="isOther"
      (choose)="page.close($event)"
    />
  `,
})
export default class SelectBrandDialog {
  private readonly vehicles = inject(VehicleService);
  readonly page = pageRef<{ selectedId?: number }, VehicleBrand>();
  readonly t = t;

  readonly brands = singlePageList(() => this.vehicles.getAllBrand());
  /** Offered if no make matches the search. */
  readonly isOther = ({ brand_name }: VehicleBrand) => brand_name === 'Other';

  constructor() {
    void this.brands.reload();
  }
}
