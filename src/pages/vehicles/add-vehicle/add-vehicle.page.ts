import { Component, inject, viewChild } from '@angular/core';
import { keepTyped } from '../../../app/core/keep-typed';
import { NavigationService, pageRef } from '../../../app/core/navigation';
import type { PageParams } from '../../../app/core/page-table';
import { t } from '../../../app/core/translation';
import { HeaderComponent } from '../../../app/shared/header.component';
import { VehicleInfoComponent } from '../../../domain/vehicles/vehicle-info.component';

@Component({
  imports: [HeaderComponent, VehicleInfoComponent],
  template: `
    <app-header [headerTitle]="t('Add New Vehicle')" [subtitle]="page.params.customer_data?.display_name" />
    @if (page.params.customer_data; as owner) {
      <app-vehicle-info [ownerId]="owner.user_id" [kept]="page.params.typed" (saved)="page.close()" />
    }
  `,
})
export default class AddVehiclePage {
  private readonly navigation = inject(NavigationService);
  private readonly info = viewChild(VehicleInfoComponent);
  readonly page = pageRef<PageParams['AddVehiclePage']>();
  readonly t = t;

  constructor() {
    keepTyped(this.page, () => this.info()?.typed());
  }

  ionViewDidEnter(): void {
    this.navigation.mayLeave = async () => this.info()?.mayLeave() ?? true;
  }

  ionViewWillLeave(): void {
    this.navigation.mayLeave = undefined;
  }
}
