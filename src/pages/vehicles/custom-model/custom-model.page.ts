import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import type { VehicleModel } from '#backend/vehicles';
import { modelsOfBrand } from '#blocks/vehicles/models-of-brand';
import { brandPicker, modelEditor } from '#blocks/vehicles/dialogs';
import '../icons';

/** Lists the models of a brand. The user can edit those that the garage has added. */
@Component({
  imports: [IonButton, IonCard, IonIcon, IonItem, IonLabel, ListPageComponent],
  template: `
    <app-list-page
      [heading]="t('Vehicle make & model')"
      [list]="models"
      emptyIcon="car"
      [emptyText]="t(brand() ? 'No models found' : 'Please select brand')"
    >
      <ion-card>
        <button class="vm-pick" (click)="chooseBrand()" [disabled]="chooseBrand.busy()">
          <span class="vm-fact"
            ><small>{{ t('Choose make') }}</small
            ><bdi>{{ brand()?.brand_name }}</bdi></span
          >
          <ion-icon name="chevron-forward" />
        </button>
      </ion-card>
      <div class="vm-bar">
        <ion-button fill="outline" (click)="edit()" [disabled]="edit.busy()">
          <ion-icon slot="start" name="add" />{{ t('Create vehicle model') }}
        </ion-button>
      </div>
      @if (models.rows().length) {
        <ion-card>
          @for (model of models.rows(); track model.model_id) {
            <ion-item>
              <ion-label>
                <bdi>{{ model.display_name || model.brand_name + ' ' + model.model_name }}</bdi>
              </ion-label>
              @if (model.garage_id) {
                <ion-button slot="end" fill="clear" [attr.aria-label]="t('Edit')" (click)="edit(model)" [disabled]="edit.busy()">
                  <ion-icon slot="icon-only" name="edit" />
                </ion-button>
              }
            </ion-item>
          }
        </ion-card>
      }
    </app-list-page>
  `,
})
export default class CustomModelPage {
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly modelsOf = modelsOfBrand();
  readonly page = pageRef<PageParams['CustomModelPage']>();
  readonly t = t;

  readonly brand = signal(this.page.params.brand);
  readonly models = reloadingList(
    () => this.brand()?.brand_id,
    async (_, brandId) => ({ rows: brandId ? await this.modelsOf(brandId) : [], last: true }),
  );

  ionViewDidEnter(): void {
    if (!this.brand()) void this.chooseBrand();
  }

  chooseBrand = userAction(async () => {
    const brand = await this.dialogs.open(brandPicker, { selectedId: this.brand()?.brand_id });
    if (!brand) return;
    this.brand.set(brand);
    this.page.keep({ brand });
  });

  edit = userAction(async (model_data?: VehicleModel) => {
    const brand = this.brand();
    if (!brand) return this.util.presentToast('Please select brand');
    const { brand_id, vehicle_type } = brand;
    await this.dialogs.open(modelEditor, { brand_id, vehicle_type, model_data });
    // also after a failure, because only the response may have been lost
    await this.models.reload({ keepRows: true });
  });
}
