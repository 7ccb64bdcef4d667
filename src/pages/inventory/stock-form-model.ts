import { computed, inject } from '@angular/core';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { describeConflicts, toConflicts } from '#core/typed/describe-conflicts';
import { conflicting } from '#core/typed/conflicts';
import { EditedRecord } from '#core/typed/edited-record';
import type { PageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import type { PartRecord } from '#backend/catalogue';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { StockMaster } from '#backend/stock';
import { toNumber } from '#rules/money/rounding';
import { taxRateOf } from '#rules/money/tax';
import {
  recountStock,
  type CountedStock,
  countStock,
  errorIn,
  isCorrected,
  remainingCorrection,
  withSentCorrection,
  STOCK_NAMES,
  type StockForm,
  stockForm,
  stockRequest,
  stockText,
  type StoredStock,
  unshownStock,
} from '#rules/stock/stock-form';
import { StockLists } from './stock-lists';

export interface StockFormParams {
  mode?: 'CREATE' | 'EDIT';
  /** The stock to edit. Without it, a part is added to the inventory. */
  stock_data?: StockMaster;
  selected_part?: PartRecord;
  /** Whether to return to the previous page after saving, since it may contain unsaved input. */
  goesBack?: boolean;
  /** What the user had typed when the browser unloaded the page. */
  typed?: Partial<StockForm>;
}

/** Adds a part to the inventory or corrects its stock, on all pages with such a form. Must be created in an injection context. */
export class StockFormModel {
  private readonly inventory = inject(GarageInventoryService);
  private readonly util = inject(UtilService);
  readonly garage = inject(StorageService).garage;

  private readonly edited;
  readonly form;
  /** Undefined while a part is being added to the inventory. */
  readonly entry = computed(() => this.edited.record()?.entry);
  readonly movements = computed(() => this.edited.record()?.movements ?? []);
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
    const initial = stock_data && { entry: stock_data };
    const toForm = (stored?: StoredStock) => ({ ...stockForm(stored?.entry), ...(!stored && { part: selected_part }) });
    this.edited = new EditedRecord<StoredStock | undefined, StockForm>(page, {
      initial,
      read: () => this.read(),
      toForm,
      names: STOCK_NAMES,
      hiddenValues: (stored) => (stored ? unshownStock(stored.entry) : {}),
    });
    this.form = this.edited.form;
    askWhileUnsaved(() => this.edited.typed());
  }

  /** Reads the stock and the lists again. The form also works without the lists. */
  refresh(): void {
    this.edited.refresh();
    this.lists.refresh();
  }

  /** Also finds a part that was added to the inventory meanwhile, by a colleague or by an attempt whose response was lost. */
  private async read(): Promise<StoredStock | undefined> {
    const previous = this.entry();
    const part_id = this.part()?.part_id;
    if (!part_id) return undefined;
    const [[entry = previous], movements] = await Promise.all([
      this.inventory.getGarageStockInfo(this.garage.garage_id, false, [part_id]),
      this.inventory.getPartStockHistory(part_id),
    ]);
    if (!entry) return undefined;
    const stored = { entry, movements };
    const { stock } = this.form();
    if (stock) this.set({ stock: remainingCorrection(stock, stored) });
    return stored;
  }

  /** In percent. 0 if there is no such category. */
  taxOf(id: number | undefined): number {
    return taxRateOf(this.taxes()?.find(({ tax_category_id }) => tax_category_id === id));
  }

  set(changes: Partial<StockForm>): void {
    this.edited.set(changes);
  }

  count(typed: string): void {
    this.set({ stock: countStock(this.form(), typed, this.edited.record()) });
  }

  /** Changes the part. What the user typed for the previous one is dropped. */
  choosePart(part: PartRecord | undefined): void {
    const cleared = this.form().part && { ...stockForm(), stock: undefined, vendor: undefined, purchase_price: undefined, mrp: undefined };
    this.set({ ...cleared, part });
  }

  /** Tells the user what is wrong, and returns the name of the field, so that the page can show it. */
  error(): string | undefined {
    const error = errorIn(this.form(), this.entry());
    if (error) void this.util.presentToast(error.message);
    return error?.field;
  }

  /** Returns false if the user wants to check the stock again. */
  async save(): Promise<boolean> {
    const typed = this.form().stock?.typed;
    const stored = await this.edited.latest();
    const { stock } = this.form();
    if (stored && stock) {
      if (isCorrected(stock, stored)) {
        if (!(await this.confirmCount(stock, stored.entry))) return false;
        this.set({ stock: recountStock(stock, stored) });
        return this.save();
      }
      this.set({ stock: withSentCorrection(stock, stored) });
    }
    const entry = stored?.entry;
    if (!entry && !(await this.mergePrices())) return false;
    const request = stockRequest(this.form(), this.garage.garage_id, entry);
    const saved = await this.edited.trackSave(
      entry ? this.inventory.updateStock(entry.stock_master_id, request) : this.inventory.createStock(request),
    );
    // a user who returns to the form doesn't save the stock a second time
    this.edited.markSaved(entry && { entry: saved });
    if (entry) void this.util.presentToast('Stock updated successfully', 'done');
    if (typed !== undefined && toNumber(typed) !== request.running_stock)
      void this.util.presentToast(
        `${t('The stock has changed in the meantime. Current stock')}: ${request.running_stock}`,
        'warning',
        6000,
      );
    return true;
  }

  /**
   * Asks whose prices to keep if a colleague has changed the prices of a new part in the inventory. `edited` does so only for parts in
   * stock. Returns false if the user cancels.
   */
  private async mergePrices(): Promise<boolean> {
    const { part, mrp, purchase_price } = this.form();
    const replaced = { ...(mrp !== undefined && { mrp: part?.mrp }), ...(purchase_price && { purchase_price: part?.purchase_price }) };
    if (!part || !Object.keys(replaced).length) return true;
    const [latest = part] = await this.inventory.getPartsByIds([part.part_id]);
    const theirs = conflicting<{ mrp?: unknown; purchase_price?: unknown }>(replaced, latest, { mrp }) as Partial<StockForm>;
    const names = Object.keys(theirs);
    const keepsMine = !names.length || (await this.util.askToKeepMine(describeConflicts(toConflicts(STOCK_NAMES, theirs))));
    if (keepsMine === undefined) return false;
    this.set({ ...(!keepsMine && Object.fromEntries(names.map((name) => [name, undefined]))), part: latest });
    return true;
  }

  private confirmCount({ typed }: CountedStock, { running_stock = 0 }: StockMaster): Promise<boolean> {
    const figures = `${t('Current stock')}: ${running_stock}. ${t('Your count')}: ${typed}.`;
    return this.util.confirm(
      'A colleague has just corrected this stock',
      `${figures} ${t('Do you want to save your count anyway?')}`,
      'Save',
    );
  }
}
