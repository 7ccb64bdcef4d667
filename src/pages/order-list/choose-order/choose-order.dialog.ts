import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPickerComponent } from '#shared/list-picker.component';
import { reloadingList, type ListPage } from '#shared/paged-list';
import { type Order, OrderSearchService } from '#backend/orders';
import type { OrderStatus } from '#backend/value-types';

interface Params {
  /** Missing: orders of every status. */
  statuses?: readonly OrderStatus[];
  /** Only orders with parts. */
  purchaseOrder?: boolean;
  /** The order that is selected when the dialog opens. */
  orderData?: Partial<Pick<Order, 'order_id' | 'external_order_id'>>;
  /** Tapping an order closes the dialog. Otherwise the user has to press "Apply". */
  closesOnTap?: boolean;
}

@Component({
  imports: [IonButton, IonFooter, ListPickerComponent],
  template: `
    <app-list-picker
      searchesBackend
      key="order_id"
      label="external_order_id"
      [minChars]="2"
      [hint]="t('Search by RO/jobcard no')"
      [heading]="t('Select repair order')"
      [emptyText]="t('No data found')"
      [list]="orders"
      [(query)]="query"
      [chosenId]="chosenId()"
      (choose)="choose($event)"
    >
      <ng-template #row let-order>
        <span class="vm-fact">
          <span class="vm-pair">
            <b dir="ltr">#{{ order.external_order_id }}</b> <bdi>{{ order.user_info_response?.display_name }}</bdi>
          </span>
          @if (order.user_vehicle_info_response; as vehicle) {
            <span class="vm-pair">
              <bdi class="vm-label">{{ vehicle.display_name }}</bdi>
              @if (vehicle.reg_number) {
                <span class="vm-plate">{{ vehicle.reg_number }}</span>
              }
            </span>
          }
        </span>
      </ng-template>
      @if (!page.params.closesOnTap) {
        <ion-footer>
          <div class="vm-foot">
            <ion-button expand="block" (click)="apply()">{{ t('Apply') }}</ion-button>
          </div>
        </ion-footer>
      }
    </app-list-picker>
  `,
})
export default class ChooseOrderDialog {
  private readonly backend = inject(OrderSearchService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef<Params, Order>();
  readonly t = t;

  readonly chosen = signal(this.page.params.orderData);
  readonly query = signal('');
  readonly orders = reloadingList(this.query, (page, query) => this.load(page, query), 'order_id');
  /** Expenses refer to their order by its number, not by its id. */
  readonly chosenId = computed(() => {
    const { order_id, external_order_id } = this.chosen() ?? {};
    return order_id ?? this.orders.rows().find((row) => row.external_order_id === external_order_id)?.order_id;
  });

  /** Continues until an order matches, because an empty page would look like the end of the list. */
  private async load(page: number, query: string): Promise<ListPage<Order>> {
    const { rows, last } = await (query ? this.find(query, page) : this.loadOpen(page));
    return rows.length || last ? { rows, last, next: page + 1 } : this.load(page + 1, query);
  }

  /** The backend can't filter a search by number, so the statuses are compared here. */
  private async find(query: string, page: number): Promise<ListPage<Order>> {
    const { statuses } = this.page.params;
    const external_order_id = query.replace(/[^\p{L}\p{N}]/gu, '');
    const { orders, last } = await this.backend.getOrderSearch({ external_order_id }, page, this.garageId);
    return { rows: orders.filter(({ order_status }) => statuses?.includes(order_status) ?? true), last };
  }

  private async loadOpen(page: number): Promise<ListPage<Order>> {
    const { statuses, purchaseOrder } = this.page.params;
    const { orders, last } = await this.backend.getOrdersForGarageV3(this.garageId, { statuses, page });
    return { rows: purchaseOrder ? orders.filter(({ parts_break_up }) => parts_break_up?.length) : orders, last };
  }

  choose(order: Order): void {
    if (this.page.params.closesOnTap) this.page.close(order);
    else this.chosen.set(order);
  }

  apply(): void {
    const order = this.chosen();
    if (order?.order_id) this.page.close(order as Order);
    else void this.util.presentToast('Please select repair order to continue');
  }
}
