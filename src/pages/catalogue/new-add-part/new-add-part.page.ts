import { Component, inject, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { askBeforeLeaving } from '../../../app/core/ask-before-leaving';
import { guard } from '../../../app/core/busy';
import { NavigationService, pageRef } from '../../../app/core/navigation';
import type { PageParams } from '../../../app/core/page-table';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import { PartFieldsComponent } from '../../../domain/catalogue/part-fields.component';
import { PartFormModel } from '../../../domain/catalogue/part-form-model';
import { PartPricesComponent } from '../../../domain/catalogue/part-prices.component';

/** Adds a part to what the garage sells, or changes one. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonFooter, PartFieldsComponent, PartPricesComponent],
  template: `
    <app-header [headerTitle]="t(part ? 'Edit Part' : 'Add New Part')" />
    <ion-content>
      <app-part-fields canScan [model]="model">
        <app-part-prices [model]="model" />
      </app-part-fields>
      @if (model.stored()?.hasStock) {
        @if (canEditStock) {
          <ion-button fill="outline" expand="block" (click)="editStock()" [disabled]="editStock.busy()">{{ t('Edit Stock') }}</ion-button>
        }
      } @else if (model.stored()?.hasStock === false) {
        <ion-button fill="clear" color="danger" expand="block" (click)="delete()" [disabled]="delete.busy() || save.busy()">
          {{ t('Delete') }}
        </ion-button>
      }
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="save()" [disabled]="save.busy() || delete.busy()">{{
          t(part ? 'Save' : 'Add Part')
        }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class NewAddPartPage {
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly fields = viewChild.required(PartFieldsComponent);
  readonly page = pageRef<PageParams['NewAddPartPage']>();
  readonly t = t;

  readonly part = this.page.params.mode === 'EDIT' ? this.page.params.part_data : undefined;
  readonly model = new PartFormModel(this.page, { part: this.part, trimsName: true });
  readonly canEditStock = this.model.garage.inventory_enabled && this.navigation.isBuilt('InventoryEditStockPage');

  constructor() {
    askBeforeLeaving(async () => !this.model.edited.typed() || this.util.confirmLoss());
  }

  ionViewWillEnter(): void {
    this.model.refresh();
  }

  save = guard(async () => {
    if (await this.fields().save()) await this.leave();
  });

  delete = guard(async () => {
    if ((await this.model.confirmDeletion()) && (await this.fields().save({ active: false }))) await this.leave();
  });

  editStock = guard(async () => this.navigation.push('InventoryEditStockPage', await this.model.stockToEdit()));

  /** Whoever came from the stock of the part goes on with the inventory. */
  private async leave(): Promise<void> {
    if (this.page.params.isAddStockScreen && this.navigation.isBuilt('InventoryNewPage')) await this.navigation.push('InventoryNewPage');
    else this.page.close();
  }
}
