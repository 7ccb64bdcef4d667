import { Component, inject, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { userAction } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { PartFieldsComponent } from '../part-form/part-fields.component';
import { PartFormModel } from '../part-form/part-form-model';
import { PartPricesComponent } from '../part-form/part-prices.component';

/** Adds or edits a part that the garage sells. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonFooter, PartFieldsComponent, PartPricesComponent],
  template: `
    <app-header [headerTitle]="t(model.part ? 'Edit part' : 'Add new part')" />
    <ion-content>
      <app-part-fields canScan [model]="model">
        <app-part-prices [model]="model" />
      </app-part-fields>
      @if (canEditStock && model.stored()?.hasStock) {
        <ion-button fill="outline" expand="block" (click)="editStock()" [disabled]="editStock.busy()">{{ t('Edit stock') }}</ion-button>
      }
    </ion-content>
    <ion-footer>
      @if (model.part) {
        <div class="vm-foot vm-halves">
          @if (model.stored()?.hasStock === false) {
            <ion-button fill="outline" color="danger" (click)="delete()" [disabled]="delete.busy() || save.busy()">{{
              t('Delete')
            }}</ion-button>
          }
          <ion-button (click)="save()" [disabled]="delete.busy() || save.busy()">{{ t('Save') }}</ion-button>
        </div>
      } @else {
        <div class="vm-foot">
          <ion-button expand="block" (click)="add()" [disabled]="add.busy()">{{ t('Add part') }}</ion-button>
        </div>
      }
    </ion-footer>
  `,
})
export default class NewAddPartPage {
  private readonly navigation = inject(NavigationService);
  private readonly fields = viewChild.required(PartFieldsComponent);
  readonly page = pageRef<PageParams['NewAddPartPage']>();
  readonly t = t;

  readonly model = new PartFormModel(this.page);
  /**
   * Whether the user can go on to the stock of the part. They can't if they came from the stock form, since it would be out of date when
   * they return to it.
   */
  readonly canEditStock = this.model.garage.inventory_enabled && !this.page.params.addStock;

  ionViewWillEnter(): void {
    this.model.refresh();
  }

  add = userAction(async () => {
    this.model.edited.set({ part_name: this.model.form().part_name.trim() });
    if (await this.model.save(this.fields())) this.page.close();
  });

  save = userAction(async () => {
    if (await this.model.save(this.fields())) this.page.close();
  });

  delete = userAction(async () => {
    if (await this.model.delete(this.fields())) this.page.close();
  });

  editStock = userAction(async () =>
    this.navigation.push('InventoryEditStockPage', { ...(await this.model.stockToEdit()), goesBack: true }),
  );
}
