import { computed, inject, Injectable, signal } from '@angular/core';
import { guard } from '#core/backend/busy';
import { isDesktop } from '#core/screen/device';
import { seesPurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import type { ListPage } from '#shared/paged-list';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { TaxCategory } from '#backend/lists';
import type { InventorySummary, StockFilter, StockMaster } from '#backend/stock';
import { withoutTax } from '#rules/money/tax';

/** What an inventory shows: its rows, and the figures beside them. */
@Injectable()
export class InventoryData {
  private readonly backend = inject(GarageInventoryService);
  private readonly storage = inject(StorageService);
  private readonly garageId = this.storage.get('GARAGE_INFO')!.garage_id;

  /** The purchase price is shown where there is room for it, to those who may know it. */
  readonly showsPurchasePrice = isDesktop() && seesPurchasePrices(this.storage.get('GARAGE_USER_INFO'));

  readonly summary = signal<InventorySummary | undefined>(undefined);
  /** How many parts run out. */
  readonly low = signal(0);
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

  private readonly loadSummary = guard(async () => this.summary.set(await this.backend.getInventorySummary(this.garageId)));
  private readonly countLow = guard(async () => {
    const { total_elements = 0 } = await this.backend.getStockMasterV2(this.garageId, { is_below_threshold: true });
    this.low.set(total_elements);
  });
  private readonly loadTaxes = guard(async () => this.taxes.set(await this.backend.getGarageTaxCategories(this.garageId)));

  /** The price as it is stored when its tax isn't known. */
  netPrice(price: number | undefined, taxCategory: number | undefined): number | undefined {
    const rate = this.rates().get(taxCategory!);
    return price === undefined || rate === undefined ? price : withoutTax(price, rate);
  }
}
