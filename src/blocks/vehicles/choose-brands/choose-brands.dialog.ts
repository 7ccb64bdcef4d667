import { Component, inject, signal } from '@angular/core';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { ListPickerComponent } from '#shared/list-picker.component';
import { singlePageList } from '#shared/paged-list';
import { type VehicleBrand, VehicleService } from '#backend/vehicles';

/** A stored selection may contain only the ids. */
type ChosenBrand = Pick<VehicleBrand, 'brand_id'> & Partial<VehicleBrand>;

@Component({
  imports: [ListPickerComponent],
  template: `
    <app-list-picker
      key="brand_id"
      label="brand_name"
      [emptyText]="t('No brands found')"
      multiple
      [heading]="t('Choose brands')"
      [list]="brands"
      [(ticked)]="chosen"
      (confirm)="page.close([...chosen()])"
    />
  `,
})
export default class ChooseBrandsDialog {
  private readonly vehicles = inject(VehicleService);
  readonly page = pageRef<{ selected?: readonly ChosenBrand[] }, ChosenBrand[]>();
  readonly t = t;

  readonly chosen = signal<readonly ChosenBrand[]>(this.page.params.selected ?? []);
  readonly brands = singlePageList<ChosenBrand>(() => this.vehicles.getAllBrand());

  constructor() {
    void this.brands.reload();
  }
}
