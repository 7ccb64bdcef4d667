import { Component, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { pageRef } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { StockFilter } from '#backend/stock';

export type StockOrder = Required<Pick<StockFilter, 'inventory_sort_by' | 'descending'>>;

@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonItem, IonRadio, IonRadioGroup, IonSegment, IonSegmentButton],
  template: `
    <app-header [headerTitle]="t('Sort by')" />
    <ion-radio-group [(ngModel)]="by" [attr.aria-label]="t('Sort by')">
      @for (choice of choices; track choice.by) {
        <ion-item>
          <ion-radio labelPlacement="end" justify="start" [value]="choice.by">{{ t(choice.label) }}</ion-radio>
        </ion-item>
      }
    </ion-radio-group>
    <ion-segment [(ngModel)]="direction">
      <ion-segment-button value="ascending">{{ t('Ascending') }}</ion-segment-button>
      <ion-segment-button value="descending">{{ t('Descending') }}</ion-segment-button>
    </ion-segment>
    <div class="vm-foot">
      <ion-button expand="block" (click)="apply()">{{ t('Apply') }}</ion-button>
    </div>
  `,
})
export default class InventorySortDialog {
  readonly page = pageRef<{ order?: StockOrder }, StockOrder>();
  readonly t = t;

  readonly choices: { by: StockOrder['inventory_sort_by']; label: string }[] = [
    { by: 'LAST_USED_DATE', label: text('Recently used/updated first') },
    { by: 'INVENTORY_COUNT', label: text('Stock quantity') },
  ];
  readonly by = signal(this.page.params.order?.inventory_sort_by ?? 'INVENTORY_COUNT');
  readonly direction = signal(this.page.params.order?.descending === false ? 'ascending' : 'descending');

  apply(): void {
    this.page.close({ inventory_sort_by: this.by(), descending: this.direction() === 'descending' });
  }
}
