import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { TaxCategory } from '#backend/lists';

@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonContent, IonFooter, IonItem, IonRadio, IonRadioGroup, ListEndComponent],
  template: `
    <app-header [headerTitle]="t('Select tax')" />
    <ion-content class="vm-plain">
      <ion-radio-group [(ngModel)]="chosenId" [attr.aria-label]="t('Select tax')">
        @for (tax of taxes.rows(); track tax.tax_category_id) {
          <ion-item>
            <ion-radio labelPlacement="end" justify="start" [value]="tax.tax_category_id"
              >{{ tax.total_value }}% {{ tax.tax_name }}</ion-radio
            >
          </ion-item>
        }
      </ion-radio-group>
      <app-list-end [list]="taxes" [emptyText]="t('No tax categories found')" />
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="apply()">{{ t('Apply') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class SelectTaxDialog {
  private readonly inventory = inject(GarageInventoryService);
  readonly page = pageRef<{ selectedTax?: TaxCategory }, TaxCategory>();
  readonly t = t;

  readonly chosenId = signal(this.page.params.selectedTax?.tax_category_id);
  readonly taxes = singlePageList(() => this.inventory.getGarageTaxCategories());

  constructor() {
    void this.taxes.reload();
  }

  apply(): void {
    const chosen = this.taxes.rows().find(({ tax_category_id }) => tax_category_id === this.chosenId());
    this.page.close(chosen ?? this.page.params.selectedTax);
  }
}
