import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { localTime } from '#core/words/dates';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { PurchaseOrder } from '#backend/purchase-orders';
import { PurchaseOrderLinesComponent } from '../order-lines.component';

/** Shows a purchase order. */
@Component({
  imports: [HeaderComponent, IonContent, PurchaseOrderLinesComponent],
  template: `
    <app-header [headerTitle]="t('Order details')" />
    <ion-content class="vm-plain">
      <div class="vm-facts">
        <span class="vm-fact"
          ><small>{{ t('Date') }}</small
          ><span dir="ltr">{{ date }}</span></span
        >
        <span class="vm-fact"
          ><small>{{ t('Ref no') }}</small
          ><bdi>{{ order.purchase_reference_number ?? order.purchase_order_id }}</bdi></span
        >
        <span class="vm-fact"
          ><small>{{ t('Vendor') }}</small
          ><bdi>{{ order.garage_vendor?.vendor_name }}</bdi></span
        >
      </div>
      <app-purchase-order-lines [order]="order" />
      @if (order.comment) {
        <div class="vm-body">
          <span class="vm-label">{{ t('Comment') }}</span>
          <p class="vm-written">
            <bdi>{{ order.comment }}</bdi>
          </p>
        </div>
      }
    </ion-content>
  `,
})
export default class PurchaseOrderDetailDialog {
  readonly page = pageRef<{ data: PurchaseOrder }>();
  readonly order = this.page.params.data!;
  readonly date = localTime(this.order.date, inject(StorageService).get('GARAGE_INFO')?.time_zone);
  readonly t = t;
}
