import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { openLink } from '#core/screen/device';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { EDIT_INVENTORY, GARAGE_OWNER, mayOpen } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { type SheetAction, UtilService } from '#core/messages/util';
import type { Columns } from '#shared/columns';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList, searchList } from '#shared/paged-list';
import { SearchBarComponent } from '#shared/search-bar.component';
import { CellDirective, RowEndDirective, RowFoldDirective, TableComponent } from '#shared/table.component';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { PurchaseOrder } from '#backend/purchase-orders';
import type { PurchaseOrderStatus } from '#backend/value-types';
import '../icons';
import { PurchaseOrderLinesComponent } from '../order-lines.component';
import { PurchaseOrdersService, STATUSES } from '../purchase-orders.service';
import { RejectionReasons } from '../rejection-reasons';

/** Lists purchase orders, from their approval to their delivery. */
@Component({
  imports: [
    CellDirective,
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    PurchaseOrderLinesComponent,
    RowEndDirective,
    RowFoldDirective,
    SearchBarComponent,
    TableComponent,
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonSegment,
    IonSegmentButton,
    IonTextarea,
    IonToggle,
  ],
  templateUrl: './purchase-order-approval-new.page.html',
  styleUrl: './purchase-order-approval-new.page.css',
})
export default class PurchaseOrdersPage {
  private readonly service = inject(PurchaseOrdersService);
  private readonly catalogue = inject(GarageInventoryService);
  private readonly navigation = inject(NavigationService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  private readonly page = pageRef<PageParams['PurchaseOrderApprovalNewPage']>();
  private readonly zone = this.storage.get('GARAGE_INFO')?.time_zone;
  readonly t = t;

  readonly statuses = STATUSES;
  readonly status = signal<PurchaseOrderStatus>(this.page.params.status ?? 'CREATED');
  readonly vendorId = signal(this.page.params.vendorId);
  readonly query = signal('');
  readonly orders = reloadingList(
    () => ({ status: this.status(), vendor_id: this.vendorId() }),
    (page, filter) => this.service.rowsOf(page, filter),
    'purchase_order_id',
  );
  /** Also finds the reference number that is printed on the purchase order. */
  readonly searchResults = searchList(this.orders, this.query, ({ purchase_order_id, purchase_reference_number }) =>
    [`#${purchase_order_id}`, purchase_reference_number].join('\n'),
  );
  readonly emptyText = computed(() => {
    if (this.query()) return text('No purchase order in this list has this number');
    return this.vendorId() ? text('No purchase orders of this vendor') : STATUSES.find(({ status }) => status === this.status())!.emptyText;
  });

  readonly columns = {
    number: { label: text('PO no.'), value: ({ purchase_order_id }) => purchase_order_id },
    vendor: { label: text('Vendor'), value: ({ garage_vendor }) => garage_vendor?.vendor_name },
    date: { label: text('Date'), value: ({ date }) => localTime(date, this.zone) },
  } satisfies Columns<PurchaseOrder>;

  /** Updates the list, since the user may have added, changed or received an order on another page. */
  ionViewWillEnter(): void {
    void this.orders.refresh();
  }

  showStatus(status: PurchaseOrderStatus): void {
    this.query.set('');
    this.opened.set(undefined);
    this.status.set(status);
    this.page.keep({ status });
  }

  chooseVendor = userAction(() =>
    this.navigation.push('FilterComponent', { isVendorItem: true, page: 'PurchaseOrderApprovalNewPage', status: this.status() }),
  );
  refresh(): void {
    if (this.vendorId()) this.clearFilter();
    else void this.orders.reload({ keepRows: true });
  }
  clearFilter(): void {
    this.vendorId.set(undefined);
    this.page.keep({ vendorId: undefined });
  }

  /** The id of the order whose lines are shown. */
  readonly opened = signal<number | undefined>(undefined);
  toggle = ({ purchase_order_id: id }: PurchaseOrder) => this.opened.update((opened) => (opened === id ? undefined : id));

  readonly mayDecide = this.service.mayDecide;
  readonly is_notification_required = signal(false);
  readonly isRejecting = signal(false);
  readonly reasons = new RejectionReasons(this.page);

  cancelRejection(order: PurchaseOrder): void {
    this.isRejecting.set(false);
    this.reasons.set(order, '');
  }

  approve = userAction(async (order: PurchaseOrder) => {
    if (await this.util.confirm('', 'Are you sure you want to approve the purchase order?', 'Confirm'))
      await this.decide(order, 'APPROVED');
  });
  reject = userAction(async (order: PurchaseOrder) => {
    if (!(await this.util.confirm('Confirm', 'Are you sure you want to reject the purchase order?', 'Confirm', 'Cancel', true))) return;
    await this.decide(order, 'REJECTED', this.reasons.of(order));
  });
  private async decide(order: PurchaseOrder, status: 'APPROVED' | 'REJECTED', comment?: string): Promise<void> {
    await this.service.decide(order, { status, comment, is_notification_required: this.is_notification_required() }, this.orders);
    this.opened.set(undefined);
    this.cancelRejection(order);
  }

  private readonly remove = userAction(async (order: PurchaseOrder) => {
    if (await this.util.confirm('', 'Are you sure you want to delete the purchase order?', 'Yes', 'No', true))
      await this.service.remove(order, this.orders);
  });

  readonly mayCreate = this.navigation.canAccess('CreatePurchaseOrderPage');
  create = userAction(() => this.navigation.push('CreatePurchaseOrderPage'));
  edit = userAction(async (purchaseOrder: PurchaseOrder) => {
    if (!mayOpen(this.storage.get('GARAGE_USER_INFO'), [GARAGE_OWNER, EDIT_INVENTORY]))
      return this.util.presentToast('You have no access. Please ask your garage owner.');
    const parts = await this.catalogue.getPartsByIds(purchaseOrder.items.map(({ part_id }) => part_id));
    const partMap = new Map(parts.map((part) => [part.part_id, part]));
    await this.navigation.push('CreatePurchaseOrderPage', { purchaseOrder, mode: 'Edit', partMap });
  });
  stockIn = userAction((purchaseOrder: PurchaseOrder) => this.navigation.push('InventoryStockInNewPage', { purchaseOrder }));

  showMenu = userAction((order: PurchaseOrder) => {
    const isNarrow = matchMedia('(max-width: 585px)').matches;
    const inRow: SheetAction[] = [{ text: text('View PO'), icon: 'eye', run: () => this.toggle(order) }];
    if (this.status() === 'CREATED') inRow.push({ text: text('Edit PO'), icon: 'edit', run: () => this.edit(order) });
    return this.util.showActions(`#${order.purchase_order_id}`, [...(isNarrow ? inRow : []), ...this.actionsOn(order)]);
  });

  /** The actions that are only in the menu of a row. The others are in the row itself, if there is room for them. */
  actionsOn(order: PurchaseOrder): SheetAction[] {
    const link = this.service.documentOf(order);
    const isCreated = this.status() === 'CREATED';
    const offered: [isOffered: boolean, SheetAction][] = [
      [!isCreated && !!link, { text: text('WhatsApp'), icon: 'whatsapp', immediate: true, run: () => this.service.share(order) }],
      [!!link, { text: text('Download PDF'), icon: 'download', immediate: true, run: () => openLink(link!) }],
      [
        isCreated && !order.external_id && this.mayDecide,
        { text: text('Delete'), icon: 'trash', destructive: true, run: () => this.remove(order) },
      ],
    ];
    return offered.flatMap(([isOffered, action]) => (isOffered ? action : []));
  }
}
