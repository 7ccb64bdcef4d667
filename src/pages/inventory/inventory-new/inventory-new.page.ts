import { Component, DestroyRef, inject, linkedSignal, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { GARAGE_OWNER, mayOpen, PARTS_APPROVAL, STOCK_KEEPERS } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList } from '#shared/paged-list';
import { SearchBarComponent } from '#shared/search-bar.component';
import type { StockFilter, StockMaster } from '#backend/stock';
import { afterUpload } from '#blocks/catalogue/after-upload';
import { filterQuery } from '#rules/stock/stock-filter';
import { csvUploadHistory } from '#pages/catalogue-import/dialogs';
import { inventorySort } from '../dialogs';
import type { StockOrder } from '../inventory-sort/inventory-sort.dialog';
import { KeptFilterService } from '../kept-filter.service';
import { stockColumns } from '../stock-columns';
import { InventoryData } from '../inventory-data';
import { type StockLink, StockLinksComponent } from '../stock-links.component';
import { StockTableComponent } from '../stock-table.component';
import { StockTotalsComponent } from '../stock-totals.component';

/** Lists the parts in stock, with links to the pages that change it. */
@Component({
  imports: [
    HeaderComponent,
    ListEndComponent,
    SearchBarComponent,
    StockLinksComponent,
    StockTableComponent,
    StockTotalsComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonIcon,
    IonToolbar,
  ],
  providers: [InventoryData],
  templateUrl: './inventory-new.page.html',
})
export default class InventoryNewPage {
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly afterUpload = afterUpload();
  readonly data = inject(InventoryData);
  readonly t = t;

  private readonly user = this.storage.get('GARAGE_USER_INFO');
  private readonly garage = this.storage.garage;

  readonly filter = inject(KeptFilterService).filter;
  readonly query = linkedSignal({ source: this.filter, computation: () => '' });
  /** The filter with which the rows are requested. */
  readonly stockQuery = linkedSignal<StockFilter>(() => filterQuery(this.filter() ?? {}));
  private order?: StockOrder;
  readonly list = reloadingList(this.stockQuery, this.data.loadRows, 'stock_master_id');

  readonly columns = stockColumns(
    {
      name: text('Part number, name'),
      stock: text('Stock'),
      price: this.garage.is_tax_applicable ? text('Purchase price (without tax)') : text('Purchase price'),
      sales: text('Selling price'),
      rack: text('Rack ID'),
    },
    this.data.purchasePrice,
  );
  readonly showsTotals = signal(false);
  readonly mayAdd = this.navigation.canAccess('InventoryEditStockPage', { mode: 'CREATE' });

  readonly links: StockLink[] = [
    { page: 'PurchaseOrderApprovalNewPage', icon: 'cart', label: text('Purchase order') },
    { page: 'InventoryStockInNewPage', icon: 'truck', label: text('Stock in') },
    ...(mayOpen(this.user, [GARAGE_OWNER, PARTS_APPROVAL])
      ? [{ page: 'PartApprovalNewPage' as const, icon: 'approval', label: text('Part approval') }]
      : []),
    this.garage.group_id
      ? { page: 'InterBranchStockTransferPage', icon: 'branches', label: text('Branch transfer'), title: text('Inter-branch transfer') }
      : { page: 'InventoryCounterSalePage', icon: 'shop', label: text('Counter sale') },
  ];

  constructor() {
    // the filter must not apply to the next user who signs in
    inject(DestroyRef).onDestroy(() => this.filter.set(undefined));
  }

  ionViewWillEnter(): void {
    this.data.refresh();
    void this.list.refresh();
  }

  search(searchText: string): void {
    if (!searchText) return this.showAll();
    this.query.set(searchText);
    this.stockQuery.set({ ...filterQuery(this.filter() ?? {}), search_string: searchText });
  }

  showAll(): void {
    this.filter.set(undefined);
    this.query.set('');
    this.stockQuery.set({});
    this.data.refresh();
  }

  chooseFilter = userAction(() =>
    this.navigation.push('FilterComponent', {
      isVendorItem: true,
      isGenericItem: true,
      isManufactureItem: true,
      isBrandItem: true,
      isCategory: true,
    }),
  );

  chooseOrder = userAction(async () => {
    const order = await this.dialogs.open(inventorySort, { order: this.order });
    if (order) this.sortAll(order);
  });

  /** Also removes filter and search. */
  sortAll(order: StockOrder): void {
    this.order = order;
    this.filter.set(undefined);
    this.query.set('');
    this.stockQuery.set(order);
  }

  show = userAction((stock_data: StockMaster) => this.navigation.push('InventoryNewStockPage', { stock_data, mode: 'EDIT' }));
  addPart = userAction(() => this.navigation.push('InventoryEditStockPage', { mode: 'CREATE' }));
  showAlerts = userAction(() => this.navigation.push('InventoryAlertsNewPage'));

  showMore = userAction(() =>
    this.util.showActions(
      'Select option',
      [
        { page: 'StockAuditPage' as const, text: text('Stock audit'), icon: 'audit' },
        { page: 'InventoryPartsAuditPage' as const, text: text('Stock report'), icon: 'chart' },
        { page: 'InventoryEditStockPage' as const, text: text('Add part to inventory'), icon: 'add', run: () => this.addPart() },
        { page: 'PartInquiryPage' as const, text: text('Part inquiry'), icon: 'search' },
        { page: 'CsvUploadHistoryPage' as const, text: text('Bulk inventory update (CSV)'), icon: 'upload', run: () => this.uploadCsv() },
        { page: 'StokinListPage' as const, text: text('Stock purchase history'), icon: 'history' },
        { page: 'InventoryPage' as const, text: text('Old inventory view'), icon: 'list' },
      ]
        .filter(({ page }) => this.navigation.canAccess(page))
        .map(({ page, run = () => this.navigation.push(page), ...action }) => ({ ...action, run })),
      'Cancel',
    ),
  );

  private async uploadCsv(): Promise<void> {
    if (!mayOpen(this.user, STOCK_KEEPERS)) return this.util.presentToast('You have no access. Please ask your garage owner.');
    const upload = await this.dialogs.open(csvUploadHistory, { type: 'inventory', heading: text('Bulk inventory update (CSV)') });
    if (upload) this.afterUpload(upload, () => this.list.refresh());
  }
}
