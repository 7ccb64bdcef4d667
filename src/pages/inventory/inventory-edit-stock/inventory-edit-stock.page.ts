import { Component, computed, inject, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { nameOf } from '#rules/catalogue/part-form';
import { StockFactsComponent } from '../stock-facts.component';
import { StockFieldsComponent } from '../stock-fields.component';
import { StockFormModel } from '../stock-form-model';
import { partSelection } from '../dialogs';

/** Adds a part to the inventory or corrects its stock. */
@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonContent, IonFooter, StockFactsComponent, StockFieldsComponent],
  template: `
    <app-header [headerTitle]="title()" />
    <ion-content>
      @if (!model.entry()) {
        <div class="vm-bar">
          <ion-button fill="outline" data-field="part" (click)="choosePart()" [disabled]="choosePart.busy()">{{
            t('Select part')
          }}</ion-button>
        </div>
      }
      @if (model.part(); as part) {
        <app-stock-facts [part]="part" [stock]="figures()" [vendor]="model.vendor()?.vendor_name" [taxes]="model.taxes()">
          @if (model.entry() && canEditPart) {
            <div class="vm-head">
              <ion-button class="vm-end" fill="clear" size="small" (click)="editPart()" [disabled]="editPart.busy()">{{
                t('Edit part master')
              }}</ion-button>
            </div>
          }
        </app-stock-facts>
      }
      <ion-card>
        <app-stock-fields [model]="model" />
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot vm-halves">
        <ion-button data-leaves fill="outline" (click)="page.close()">{{ t('Cancel') }}</ion-button>
        <ion-button (click)="save()" [disabled]="save.busy()">{{ t('Save') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class InventoryEditStockPage {
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly fields = viewChild.required(StockFieldsComponent);
  readonly page = pageRef<PageParams['InventoryEditStockPage']>();
  readonly t = t;

  readonly model = new StockFormModel(this.page);
  readonly title = computed(() => {
    const part = this.model.part();
    return part ? nameOf(part) : t('Add part to inventory');
  });
  readonly figures = computed(() => ({ ...this.model.form(), running_stock: this.model.stock() }));
  readonly canEditPart = this.navigation.canAccess('NewAddPartPage');

  constructor() {
    if (this.page.params.mode === 'CREATE' && !this.model.part()) void this.choosePart();
  }

  ionViewWillEnter(): void {
    this.model.refresh();
  }

  choosePart = userAction(async () => {
    const part = await this.dialogs.open(partSelection, {});
    if (part) this.model.choosePart(part);
  });

  editPart = userAction(() => this.navigation.push('NewAddPartPage', { mode: 'EDIT', part_data: this.model.part()!, addStock: true }));

  save = userAction(async () => {
    const error = this.model.error();
    if (error) return this.fields().show(error);
    if (!(await this.model.save())) return;
    if (this.page.params.goesBack) this.page.close();
    else await this.navigation.backTo('InventoryNewPage');
  });
}
