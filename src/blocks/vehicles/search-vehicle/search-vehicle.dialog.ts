import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { ListPickerComponent } from '#shared/list-picker.component';
import { singlePageList } from '#shared/paged-list';
import type { VehicleBrand, VehicleModel } from '#backend/vehicles';
import { modelsOfBrand } from '../models-of-brand';
import { modelEditor } from '../dialogs';

interface Params {
  brand_id: number;
  vehicle_type?: VehicleBrand['vehicle_type'];
  selectedId?: number;
  hide_add_model_option?: boolean;
}

@Component({
  imports: [IonButton, IonFooter, IonIcon, ListPickerComponent],
  template: `
    <app-list-picker
      #picker
      key="model_id"
      label="display_name"
      [emptyText]="t('No models found')"
      [heading]="t('Models')"
      [list]="models"
      [chosenId]="page.params.selectedId"
      (choose)="page.close($event)"
    >
      @if (!page.params.hide_add_model_option) {
        <ion-footer>
          <div class="vm-foot">
            <ion-button expand="block" fill="outline" (click)="add(picker.query())" [disabled]="add.busy()">
              <ion-icon slot="start" name="add" />{{ t('Add new model') }}
            </ion-button>
          </div>
        </ion-footer>
      }
    </app-list-picker>
  `,
})
export default class SearchVehicleDialog {
  private readonly dialogs = inject(DialogService);
  private readonly modelsOf = modelsOfBrand();
  readonly page = pageRef<Params, VehicleModel>();
  readonly t = t;

  readonly models = singlePageList(() => this.modelsOf(this.page.params.brand_id!));

  constructor() {
    void this.models.reload();
  }

  add = userAction(async (name?: string) => {
    const { brand_id, vehicle_type } = this.page.params;
    const added = await this.dialogs.open(modelEditor, { brand_id: brand_id!, vehicle_type, name });
    if (added) this.page.close(added);
  });
}
