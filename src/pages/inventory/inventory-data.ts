import { withoutTax } from '#rules/money/tax';
import { computed, inject, Injectable, signal } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { isDesktop } from '#core/screen/device';
import { maySeePurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import type { ListPage } from '#shared/paged-list';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { TaxCategory } from '#backend/lists';
import type { InventorySummary, StockFilter, StockMaster } from '#backend/stock';

/** The rows and figures of the inventory, shared by its newer and its older page. */
@Injectable()
export class InventoryData {
  private readonly backend = inject(GarageInventoryService);
  private readonly storage = inject(StorageService);
  private readonly garage = this.storage.garage;
  private readonly garageId = this.garage.garage_id;

  readonly summary = signal<InventorySummary | undefined>(undefined);
  /** The number of parts that are running out. */
  readonly lowStockCount = signal(0);
  /** The tax categories that purchase prices can include. */
  private readonly taxes = signal<TaxCategory[]>([]);
  private readonly rates = computed(() => new Map(this.taxes().map(({ tax_category_id, total_value }) => [tax_category_id, total_value])));

  readonly loadRows = async (page_number: number, filter: StockFilter): Promise<ListPage<StockMaster>> => {
    const { stock_master_response_list: rows, last } = await this.backend.getStockMasterV2(this.garageId, { ...filter, page_number });
    return { rows, last };
  };

  /** Reads all figures again. If a request fails, its previous figure stays. */
  refresh(): void {
    void this.loadSummary();
    void this.countLowStock();
    void this.loadTaxes();
  }

  private readonly loadSummary = userAction(async () => this.summary.set(await this.backend.getInventorySummary(this.garageId)));
  private readonly countLowStock = userAction(async () => {
    const { total_elements = 0 } = await this.backend.getStockMasterV2(this.garageId, { is_below_threshold: true });
    this.lowStockCount.set(total_elements);
  });
  private readonly loadTaxes = userAction(async () => {
    if (this.garage.is_tax_applicable) this.taxes.set(await this.backend.getGarageTaxCategories(this.garageId));
  });

  /**
   * Returns the purchase price without tax, or the stored price if the tax isn't loaded. Undefined on phones, where there is no room for
   * it, and for users who may not see it.
   */
  readonly purchasePrice =
    isDesktop() && maySeePurchasePrices(this.storage.get('GARAGE_USER_INFO'))
      ? ({ part: { purchase_price: price, purchase_tax_category_id } }: StockMaster) =>
          price && withoutTax(price, this.rates().get(purchase_tax_category_id!) ?? 0)
      : undefined;
}
