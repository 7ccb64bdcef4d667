import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { pageRef } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import type { OrderStatus } from '#backend/value-types';
import { type SortField, sortFields } from './sort-fields';

export interface Sorting {
  sortBy: SortField;
  /** Whether the newest orders come first. */
  sortingType: boolean;
}

const LABELS: Record<SortField, string> = {
  orderId: text('Order number'),
  estimatedDeliveryTime: text('Estimated delivery time'),
  orderFulfilmentDateTime: text('Fulfilment date'),
  completionDate: text('Completion date'),
  invoiceId: text('Invoice number'),
};

@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonCard, IonContent, IonFooter, IonItem, IonRadio, IonRadioGroup],
  template: `
    <app-header [headerTitle]="t('Sort orders')" />
    <ion-content>
      <ion-card>
        <ion-radio-group [(ngModel)]="sortBy" [attr.aria-label]="t('Sort by')">
          @for (field of fields; track field) {
            <ion-item>
              <ion-radio labelPlacement="end" justify="start" [value]="field">{{ t(labels[field]) }}</ion-radio>
            </ion-item>
          }
        </ion-radio-group>
      </ion-card>
      <h2 class="vm-group">{{ t('Which orders come first?') }}</h2>
      <ion-card>
        <ion-radio-group [(ngModel)]="reverse" [attr.aria-label]="t('Which orders come first?')">
          @for (direction of directions; track direction.reverse) {
            <ion-item>
              <ion-radio labelPlacement="end" justify="start" [value]="direction.reverse">
                {{ t(direction.label) }}
                <p>{{ t(direction.hint) }}</p>
              </ion-radio>
            </ion-item>
          }
        </ion-radio-group>
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="sort()">{{ t('Sort') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class SortingDialog {
  private readonly util = inject(UtilService);
  readonly page = pageRef<{ status: OrderStatus | OrderStatus[] }, Sorting>();
  readonly t = t;

  readonly labels = LABELS;
  readonly fields = sortFields(this.page.params.status ?? []);
  readonly directions = [
    { reverse: true, label: text('Newest first'), hint: text('The latest date or highest number on top') },
    { reverse: false, label: text('Oldest first'), hint: text('The earliest date or lowest number on top') },
  ];
  readonly sortBy = signal<SortField | undefined>(undefined);
  readonly reverse = signal(true);

  sort(): void {
    const sortBy = this.sortBy();
    if (!sortBy) return void this.util.presentToast('Please select filter');
    this.page.close({ sortBy, sortingType: this.reverse() });
  }
}
