import { Component, viewChild } from '@angular/core';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { keepTyped } from '#core/typed/keep-typed';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { VehicleInfoComponent } from '#blocks/vehicles/vehicle-info.component';

@Component({
  imports: [HeaderComponent, VehicleInfoComponent],
  template: `
    <app-header [headerTitle]="t('Add new vehicle')" [subtitle]="page.params.customer_data?.display_name" />
    @if (page.params.customer_data; as owner) {
      <app-vehicle-info [ownerId]="owner.user_id" [kept]="page.params.typed" (saved)="page.close()" />
    }
  `,
})
export default class AddVehiclePage {
  private readonly info = viewChild(VehicleInfoComponent);
  readonly page = pageRef<PageParams['AddVehiclePage']>();
  readonly t = t;

  constructor() {
    askBeforeLeaving(async () => this.info()?.confirmLeave() ?? true);
    keepTyped(this.page, () => this.info()?.typed());
  }
}
