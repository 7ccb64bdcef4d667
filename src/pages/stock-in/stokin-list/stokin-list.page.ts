import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { Columns } from '#shared/columns';
import { ListPageComponent } from '#shared/list-page.component';
import { PagedList } from '#shared/paged-list';
import { CellDirective, TableComponent } from '#shared/table.component';
import { type PurchaseOrder, PurchaseOrderService } from '#backend/purchase-orders';
import '../icons';

/** Lists the purchase orders whose parts were added to the stock. */
@Component({
  imports: [CellDirective, IonButton, ListPageComponent, TableComponent],
  template: `
    <app-list-page
      [heading]="t('Stock in history')"
      [list]="orders"
      emptyIcon="truck"
      [emptyText]="t('Nothing has been stocked in yet')"
      [moreText]="t('Load more')"
    >
      <app-table key="purchase_order_id" [rows]="orders.rows()" [columns]="columns" [open]="open">
        <ng-template [cell]="columns.vendor" let-order>
          <bdi>{{ order.garage_vendor?.vendor_name }}</bdi>
          @if (order.external_order_id; as number) {
            <span class="vm-label"
              >RO NUMBER : <span dir="ltr">#{{ number }}</span></span
            >
          }
        </ng-template>
      </app-table>
      @if (mayStockIn) {
        <ion-button empty fill="outline" (click)="stockIn()">{{ t('Stock in') }}</ion-button>
      }
    </app-list-page>
  `,
})
export default class StokinListPage {
  private readonly backend = inject(PurchaseOrderService);
  private readonly navigation = inject(NavigationService);
  private readonly garage = inject(StorageService).garage;
  readonly t = t;

  readonly columns = {
    number: { label: text('PO number'), value: ({ purchase_order_id }) => `#${purchase_order_id}` },
    reference: { label: text('Reference number'), value: ({ purchase_reference_number }) => purchase_reference_number },
    vendor: { label: text('Vendor'), value: ({ garage_vendor, external_order_id }) => garage_vendor?.vendor_name ?? external_order_id },
    date: { label: text('Date'), value: ({ date }) => localTime(date, this.garage.time_zone) },
  } satisfies Columns<PurchaseOrder>;
  readonly orders = new PagedList<PurchaseOrder>(
    async (page) => {
      const filter = { statuses: ['COMPLETED', 'AUTO_GENERATED'] as const };
      const { purchase_order_responses, last } = await this.backend.getAllPurchaseOrders(this.garage.garage_id, page, filter);
      return { rows: purchase_order_responses, last };
    },
    { id: 'purchase_order_id' },
  );

  ionViewWillEnter(): void {
    void this.orders.reload({ keepRows: true });
  }

  readonly mayStockIn = this.navigation.canAccess('InventoryStockInNewPage');
  stockIn = userAction(() => this.navigation.push('InventoryStockInNewPage'));

  open = userAction((purchaseOrderData: PurchaseOrder) => {
    const { purchase_order_id: po_id, purchase_reference_number: ref_no } = purchaseOrderData;
    return this.navigation.push('StockPurchaseHistoryPage', { purchaseOrderData, po_id, ref_no });
  });
}
