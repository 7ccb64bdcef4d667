import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { userAction } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { PagedList } from '#shared/paged-list';
import { OrderService } from '#backend/order.service';
import { SalesReturnsComponent } from '#blocks/orders/sales-returns.component';
import { ReturnedOrderComponent } from '../returned-order.component';

/** What was returned of an order so far. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, ReturnedOrderComponent, SalesReturnsComponent],
  template: `
    <app-header [headerTitle]="t('Sales order return')">
      <ion-button fill="outline" (click)="create()" [disabled]="create.busy()">{{ t('Create sales return') }}</ion-button>
    </app-header>
    <ion-content>
      <app-returned-order [order]="order" />
      <app-sales-returns [list]="returns" />
    </ion-content>
  `,
})
export default class PartReturnPage {
  private readonly orders = inject(OrderService);
  private readonly navigation = inject(NavigationService);
  readonly order = pageRef<PageParams['PartReturnPage']>().params.orderData!;
  readonly t = t;

  readonly returns = new PagedList(async (page) => {
    const { garage_id, order_id } = this.order;
    const { content: rows, last } = await this.orders.getOrderReturnByOrderId(garage_id, page, order_id);
    return { rows, last };
  });

  /** The user may have created a return in the meantime. */
  ionViewWillEnter(): void {
    void this.returns.reload({ keepRows: true });
  }

  create = userAction(() => this.navigation.push('SalesOrderReturnPage', { orderData: this.order }));
}
