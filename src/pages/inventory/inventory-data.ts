import { withoutTax } from '#rules/money/tax';
import { computed, inject, Injectable, signal } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { isDesktop } from '#core/screen/device';
import { seesPurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import type { ListPage } from '#shared/paged-list';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { TaxCategory } from '#backend/lists';
import type { InventorySummary, StockFilter, StockMaster } from '#backend/stock';

/** What an inventory shows: its rows, and the figures beside them. */
@Injectable()
export class InventoryData {
  private readonly backend = inject(GarageInventoryService);
  private readonly storage = inject(StorageService);
  private readonly garage = this.storage.garage;
  private readonly garageId = this.garage.garage_id;

  readonly summary = signal<InventorySummary | undefined>(undefined);
  /** How many parts run out. */
  readonly low = signal(0);
  /** Those that purchase prices may hold. */
  private readonly taxes = signal<TaxCategory[]>([]);
  private readonly rates = computed(() => new Map(this.taxes().map(({ tax_category_id, total_value }) => [tax_category_id, total_value])));

  readonly loadRows = async (page_number: number, filter: StockFilter): Promise<ListPage<StockMaster>> => {
    const { stock_master_response_list: rows, last } = await this.backend.getStockMasterV2(this.garageId, { ...filter, page_number });
    return { rows, last };
  };

  /** Each figure stays as it was when its own request fails. */
  refresh(): void {
    void this.loadSummary();
    void this.countLow();
    void this.loadTaxes();
  }

  private readonly loadSummary = userAction(async () => this.summary.set(await this.backend.getInventorySummary(this.garageId)));
  private readonly countLow = userAction(async () => {
    const { total_elements = 0 } = await this.backend.getStockMasterV2(this.garageId, { is_below_threshold: true });
    this.low.set(total_elements);
  });
  private readonly loadTaxes = userAction(async () => {
    if (this.garage.is_tax_applicable) this.taxes.set(await this.backend.getGarageTaxCategories(this.garageId));
  });

  /** What a part costs without tax, where there is room for it, for those who may know it. The price as it is stored when its tax isn't known. */
  readonly purchasePrice =
    isDesktop() && seesPurchasePrices(this.storage.get('GARAGE_USER_INFO'))
      ? ({ part: { purchase_price: price, purchase_tax_category_id } }: StockMaster) =>
          price && withoutTax(price, this.rates().get(purchase_tax_category_id!) ?? 0)
      : undefined;
}
