import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { isDesktop } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { GARAGE_OWNER, mayOpen, PARTS_APPROVAL } from '#core/session/roles';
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
import { filterQuery, type InventoryFilterData } from '#rules/stock/stock-filter';
import { csvUploadHistory } from '#pages/catalogue-import/dialogs';
import type { FilterOrOrder } from '../brand-model-filter/brand-model-filter.dialog';
import { brandModelFilter } from '../dialogs';
import { namesIn } from '../filter-kinds';
import type { StockOrder } from '../inventory-sort/inventory-sort.dialog';
import { InventoryData } from '../inventory-data';
import { stockColumns } from '../stock-columns';
import { type StockLink, StockLinksComponent } from '../stock-links.component';
import { StockTableComponent } from '../stock-table.component';
import { StockTotalsComponent } from '../stock-totals.component';

/** The older inventory, for users who are used to it. */
@Component({
  imports: [
    HeaderComponent,
    ListEndComponent,
    SearchBarComponent,
    StockLinksComponent,
    StockTableComponent,
    StockTotalsComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
  ],
  providers: [InventoryData],
  templateUrl: './inventory.page.html',
})
export default class InventoryPage {
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly afterUpload = afterUpload();
  readonly data = inject(InventoryData);
  readonly t = t;

  private readonly garage = this.storage.garage;
  private readonly mayApprove = mayOpen(this.storage.get('GARAGE_USER_INFO'), [GARAGE_OWNER, PARTS_APPROVAL]);
  readonly isDesktop = isDesktop();

  /** The chosen filter. It is kept while the whole list is shown, because it applies to each search. */
  private chosenFilter: FilterOrOrder = { filter: {} };
  readonly query = signal('');
  /** The filter of the current list. `more` contains the search text or the sort order. */
  private readonly applied = signal<{ filter: InventoryFilterData; more?: StockFilter }>({ filter: {} });
  readonly names = computed(() => namesIn(this.applied().filter));
  readonly stockQuery = computed((): StockFilter => ({ ...filterQuery(this.applied().filter), ...this.applied().more }));
  readonly list = reloadingList(this.stockQuery, this.data.loadRows, 'stock_master_id');

  readonly columns = stockColumns(
    {
      name: text('Part number, name'),
      stock: text('Stock'),
      price: text('Purchase price (without tax)'),
      sales: text('Selling price'),
      rack: text('Rack ID'),
    },
    this.data.purchasePrice,
  );
  readonly showsDetails = signal(false);

  readonly links = computed((): StockLink[] => [
    { page: 'PurchaseOrderApprovalPage', icon: 'cart', label: text('Purchase order') },
    { page: 'InventoryAlertsPage', icon: 'bell', label: text('View alerts'), count: this.data.lowStockCount() },
    ...(!this.garage.part_issuance_enabled
      ? [{ page: 'InventoryCounterSalePage' as const, icon: 'shop', label: text('Counter sale') }]
      : this.mayApprove
        ? [{ page: 'PartApprovalPage' as const, icon: 'approval', label: text('Parts approval') }]
        : []),
    { page: 'InventoryStockInPage', icon: 'truck', label: text('Stock in') },
  ]);
  readonly options = [
    ...(this.garage.group_id
      ? [{ page: 'InterBranchStockTransferPage' as const, text: text('Inter-branch transfer'), icon: 'branches' }]
      : []),
    { page: 'CreateStockAuditPage' as const, text: text('Stock audit'), icon: 'audit' },
    { page: 'InventoryPartsAuditPage' as const, text: text('Stock reports'), icon: 'chart' },
  ].filter(({ page }) => this.navigation.canAccess(page));

  ionViewWillEnter(): void {
    this.data.refresh();
    void this.list.refresh();
  }

  refresh(): void {
    this.query.set('');
    this.applied.set({ filter: {} });
    this.data.refresh();
  }

  search(search_string: string): void {
    this.query.set(search_string);
    this.applied.set(search_string ? { filter: this.chosenFilter.filter, more: { search_string } } : { filter: {} });
  }

  chooseFilter = userAction(async () => {
    const chosen = await this.dialogs.open(brandModelFilter, this.chosenFilter);
    if (!chosen) return;
    this.chosenFilter = chosen;
    this.query.set('');
    this.applied.set({ filter: chosen.filter, more: chosen.by && { inventory_sort_by: chosen.by, descending: true } });
  });

  /** Also removes filter and search, like choosing the order in the filter dialog. */
  sortAll(more: StockOrder): void {
    this.query.set('');
    this.applied.set({ filter: {}, more });
  }

  inquire = userAction(() => this.navigation.push('PartInquiryPage'));
  add = userAction(() => this.navigation.push('InventoryAddStockPage', { mode: 'CREATE' }));
  show = userAction((stock_data: StockMaster) => this.navigation.push('InventoryAddStockPage', { stock_data, mode: 'EDIT' }));

  uploadCsv = userAction(async () => {
    const upload = await this.dialogs.open(csvUploadHistory, { type: 'inventory', heading: text('Inventory CSV upload history') });
    if (upload) this.afterUpload(upload, () => this.list.refresh());
  });

  showOptions = userAction(() =>
    this.util.showActions(
      'Inventory',
      this.options.map(({ page, ...action }) => ({ ...action, run: () => this.navigation.push(page) })),
    ),
  );
}
