import { Component, computed, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { localTime } from '#core/words/dates';
import { openLink } from '#core/screen/device';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { OrderService } from '#backend/order.service';
import { statusLabel } from '#rules/orders/status';
import '../icons';
import { documentsOf } from './pdf-history';

/** The statuses that an order has had, and all versions of its estimates and invoices. */
@Component({
  imports: [HeaderComponent, IonCard, IonContent, IonIcon, ListEndComponent],
  template: `
    <app-header [headerTitle]="t('Order edit history')" />
    <ion-content>
      @if (steps.rows().length) {
        <ion-card>
          @for (step of steps.rows(); track $index) {
            <div class="vm-bar vm-entry">
              <span class="vm-fact"
                ><b>{{ t(statusLabel(step.order_status)) }}</b
                ><small dir="ltr">{{ local(step.created_at) }}</small></span
              >
              <span class="vm-end"
                ><bdi>{{ step.created_by_name }}</bdi></span
              >
            </div>
          }
        </ion-card>
      }
      <app-list-end [list]="steps" emptyIcon="document" [emptyText]="t('No history yet')" />
      @for (group of documentGroups(); track group.label) {
        <ion-card>
          @for (item of group.documents; track item.link) {
            <button class="vm-pick" (click)="openLink(item.link)">
              <span class="vm-fact"
                ><b>{{ t(group.label) }}</b
                ><small dir="ltr">{{ local(item.date) }}</small></span
              >
              <ion-icon name="download" />
            </button>
          }
        </ion-card>
      }
      @if (steps.rows().length && !documentHistory.empty()) {
        <app-list-end [list]="documentHistory" emptyText="" />
      }
    </ion-content>
  `,
})
export default class PdfHistoryPage {
  private readonly orders = inject(OrderService);
  private readonly garage = inject(StorageService).garage;
  private readonly orderId = pageRef<PageParams['PdfHistoryPage']>().params.orderID;
  readonly openLink = openLink;
  readonly statusLabel = statusLabel;
  readonly t = t;

  readonly steps = singlePageList(() => this.orders.getTimeStamp(this.orderId!));
  readonly documentHistory = singlePageList(() => this.orders.getObjectOrderHistory(this.garage.garage_id, this.orderId!));
  readonly documentGroups = computed(() =>
    [
      { label: text('Download estimate'), documents: documentsOf(this.documentHistory.rows(), 'estimate') },
      { label: text('Download invoice'), documents: documentsOf(this.documentHistory.rows(), 'invoice') },
    ].filter(({ documents }) => documents.length),
  );

  constructor() {
    if (this.orderId) void Promise.all([this.steps.reload(), this.documentHistory.reload()]);
  }

  local(time: string): string {
    return localTime(time, this.garage.time_zone);
  }
}
