import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction, succeeds } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { openLink } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { mayOpen, PURCHASE_ORDER_APPROVAL, STOCK_KEEPERS } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import type { Columns } from '#shared/columns';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import { CellDirective, RowEndDirective, TableComponent } from '#shared/table.component';
import type { PurchaseOrder } from '#backend/purchase-orders';
import type { PurchaseOrderStatus } from '#backend/value-types';
import { NarrowingComponent } from '#blocks/orders/narrowing.component';
import { newOrderFilter } from '#blocks/orders/order-filter';
import { orderFilter } from '#pages/order-list/dialogs';
import { purchaseOrderDecision } from '../dialogs';
import '../icons';
import { PurchaseOrdersService, STATUSES } from '../purchase-orders.service';
import { PurchaseStatusComponent } from '../purchase-status.component';
import { RejectionReasons } from '../rejection-reasons';

/** Lists the purchase orders of the older inventory. Users approve and reject them in a dialog. */
@Component({
  imports: [
    CellDirective,
    FormsModule,
    ListPageComponent,
    PurchaseStatusComponent,
    RowEndDirective,
    TableComponent,
    IonButton,
    IonIcon,
    IonSegment,
    IonSegmentButton,
    NarrowingComponent,
  ],
  templateUrl: './purchase-order-approval.page.html',
})
export default class OlderPurchaseOrdersPage {
  readonly service = inject(PurchaseOrdersService);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(NavigationService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  private readonly zone = this.storage.get('GARAGE_INFO')?.time_zone;
  readonly mayDelete = mayOpen(this.storage.get('GARAGE_USER_INFO'), [...STOCK_KEEPERS, PURCHASE_ORDER_APPROVAL]);
  readonly statuses = STATUSES;
  readonly openLink = openLink;
  readonly t = t;

  private readonly reasons = new RejectionReasons(pageRef<PageParams['PurchaseOrderApprovalPage']>());
  readonly status = signal<PurchaseOrderStatus>('CREATED');
  readonly filter = signal(newOrderFilter());
  readonly orders = reloadingList(
    () => ({ status: this.status(), vendor_id: this.filter().vendorIds }),
    (page, filter) => this.service.rowsOf(page, filter),
    'purchase_order_id',
  );

  readonly columns = {
    number: { label: text('PO no.'), value: ({ purchase_order_id }) => purchase_order_id },
    vendor: { label: text('Vendor'), value: ({ garage_vendor }) => garage_vendor?.vendor_name },
    repairOrder: { label: text('RO number'), value: ({ external_order_id }) => external_order_id },
    date: { label: text('Date'), value: ({ date }) => localTime(date, this.zone) },
    status: { label: text('Status'), value: ({ status }) => status },
  } satisfies Columns<PurchaseOrder>;

  ionViewWillEnter(): void {
    void this.orders.refresh();
  }

  refresh(): void {
    if (this.filter().vendorIds.length) this.filter.set(newOrderFilter());
    else void this.orders.reload({ keepRows: true });
  }
  chooseFilter = userAction(async () => {
    const filter = await this.dialogs.open(orderFilter, { filters: this.filter(), choices: ['vendors'] });
    if (filter) this.filter.set(filter);
  });

  show = userAction((order: PurchaseOrder) => this.askForDecision(order));

  /**
   * Asks for a decision on the order. If it can't be saved, asks again with the latest version, since a colleague may have changed the
   * order.
   */
  private async askForDecision(purchaseOrder: PurchaseOrder): Promise<void> {
    const { reasons } = this;
    const decision = await this.dialogs.open(purchaseOrderDecision, { purchaseOrder, reasons });
    if (!decision) return;
    if (await succeeds(this.service.decide(purchaseOrder, decision, this.orders))) return reasons.set(purchaseOrder, '');
    const latest = this.orders.rows().find(({ purchase_order_id: id }) => id === purchaseOrder.purchase_order_id);
    if (latest) await this.askForDecision(latest);
  }
  readonly mayCreate = this.navigation.canAccess('InventoryPurchaseOrderPage');
  create = userAction(() => this.navigation.push('InventoryPurchaseOrderPage'));
  edit = userAction((purchaseOrder: PurchaseOrder) => this.navigation.push('EditPurchaseOrderPage', { purchaseOrder }));
  remove = userAction(async (order: PurchaseOrder) => {
    const question = 'Are you sure you want to delete the purchase order?';
    if (await this.util.confirm('Are you sure?', question, 'Delete purchase order', 'Cancel', true))
      await this.service.remove(order, this.orders);
  });
}
