import { computed, inject } from '@angular/core';
import { askBeforeLeaving } from '../../app/core/ask-before-leaving';
import { EditedRecord } from '../../app/core/edited-record';
import type { PageRef } from '../../app/core/navigation';
import { StorageService } from '../../app/core/session';
import { UtilService } from '../../app/core/util';
import type { PartRecord } from '../../backend/catalogue';
import { GarageInventoryService } from '../../backend/garage-inventory.service';
import type { StockMaster } from '../../backend/stock';
import { taxRateOf } from '../money/tax';
import { countStock, faultIn, nextTry, type StockForm, stockForm, stockRequest, stockText } from './stock-form';
import { StockLists } from './stock-lists';

export interface StockFormParams {
  mode?: 'CREATE' | 'EDIT';
  /** Without it a part is put into stock. */
  stock_data?: StockMaster;
  selected_part?: PartRecord;
  /** Once it is stored, the page below goes on, which may hold what isn't stored. */
  goesBack?: boolean;
  /** Left in the form when the browser dropped the page. */
  typed?: Partial<StockForm>;
}

/** The stock of a part being begun or corrected, whichever screen shows it. Must be made where the screen is built. */
export class StockFormModel {
  private readonly inventory = inject(GarageInventoryService);
  private readonly util = inject(UtilService);
  readonly garage = inject(StorageService).get('GARAGE_INFO')!;

  private readonly edited;
  /** Undefined while a part is put into stock. */
  readonly entry;
  readonly form;
  readonly part = computed(() => this.entry()?.part ?? this.form().part);
  readonly stock = computed(() => stockText(this.form(), this.entry()));

  private readonly lists = new StockLists();
  readonly taxes = this.lists.taxes;
  readonly vendor = computed(() => {
    const { vendor } = this.form();
    return vendor === undefined ? this.lists.vendorOf(this.entry()) : vendor;
  });

  constructor(page: Pick<PageRef<StockFormParams>, 'params' | 'keep'>) {
    const { stock_data, selected_part } = page.params;
    const toForm = (entry?: StockMaster) => ({ ...stockForm(entry), ...(!entry && { part: selected_part }) });
    this.edited = new EditedRecord<StockMaster | undefined, StockForm>(page, { held: stock_data, read: () => this.read(), toForm });
    this.entry = this.edited.record;
    this.form = this.edited.form;
    askBeforeLeaving(async () => !this.edited.typed() || this.util.confirmLoss());
  }

  /** Asks for all that may have changed since. Without the lists the form does, too. */
  refresh(): void {
    this.edited.refresh();
    this.lists.refresh();
  }

  private async read(): Promise<StockMaster | undefined> {
    const held = this.entry();
    if (!held) return undefined;
    const [entry = held] = await this.inventory.getGarageStockInfo(this.garage.garage_id, false, [held.part_id]);
    return entry;
  }

  /** In percent; 0 without such a category. */
  taxOf(id: number | undefined): number {
    return taxRateOf(this.taxes()?.find(({ tax_category_id }) => tax_category_id === id));
  }

  set(changes: Partial<StockForm>): void {
    this.edited.set(changes);
  }

  count(typed: string): void {
    this.set({ stock: countStock(this.form(), typed, this.entry()) });
  }

  /** What was typed for another part goes with it. */
  choosePart(part: PartRecord | undefined): void {
    const others = this.form().part && { ...stockForm(), stock: undefined, vendor: undefined, purchase_price: undefined, mrp: undefined };
    this.set({ ...others, part });
  }

  /** What is wrong, said to the user. The name of its field is for the screen to show. */
  fault(): string | undefined {
    const fault = faultIn(this.form(), this.entry());
    if (fault) void this.util.presentToast(fault.message);
    return fault?.field;
  }

  async save(): Promise<void> {
    const entry = await this.edited.latest();
    const { stock } = this.form();
    if (entry && stock) this.set({ stock: nextTry(stock, await this.inventory.getPartStockHistory(entry.part_id)) });
    const request = stockRequest(this.form(), this.garage.garage_id, entry);
    const saved = await (entry ? this.inventory.updateStock(entry.stock_master_id, request) : this.inventory.createStock(request));
    // whoever comes back now doesn't store it a second time
    this.edited.take(entry && saved);
    if (entry) void this.util.presentToast('stock updated successfully', 'done');
  }
}
