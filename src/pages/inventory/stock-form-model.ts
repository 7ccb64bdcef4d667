import { computed, inject } from '@angular/core';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { describeConflicts, told } from '#core/typed/both-changed';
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
  countAnew,
  type CountedStock,
  countStock,
  errorIn,
  isCorrected,
  leftToCorrect,
  nextTry,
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
  /** Without it a part is put into stock. */
  stock_data?: StockMaster;
  selected_part?: PartRecord;
  /** Once the stock is stored, the page below goes on, which may hold what isn't stored. */
  goesBack?: boolean;
  /** Left in the form when the browser dropped the page. */
  typed?: Partial<StockForm>;
}

/** The stock of a part being begun or corrected, whichever screen shows it. Must be made where the screen is built. */
export class StockFormModel {
  private readonly inventory = inject(GarageInventoryService);
  private readonly util = inject(UtilService);
  readonly garage = inject(StorageService).garage;

  private readonly edited;
  readonly form;
  /** Undefined while a part is put into stock. */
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
    const held = stock_data && { entry: stock_data };
    const toForm = (stored?: StoredStock) => ({ ...stockForm(stored?.entry), ...(!stored && { part: selected_part }) });
    this.edited = new EditedRecord<StoredStock | undefined, StockForm>(page, {
      held,
      read: () => this.read(),
      toForm,
      names: STOCK_NAMES,
      unshown: (stored) => (stored ? unshownStock(stored.entry) : {}),
    });
    this.form = this.edited.form;
    askWhileUnsaved(() => this.edited.typed());
  }

  /** Reads the stock and the lists again. The form also works without the lists. */
  refresh(): void {
    this.edited.refresh();
    this.lists.refresh();
  }

  /** A part may have come into stock meanwhile: by somebody else, or by a try whose answer was lost. */
  private async read(): Promise<StoredStock | undefined> {
    const held = this.entry();
    const part_id = this.part()?.part_id;
    if (!part_id) return undefined;
    const [[entry = held], movements] = await Promise.all([
      this.inventory.getGarageStockInfo(this.garage.garage_id, false, [part_id]),
      this.inventory.getPartStockHistory(part_id),
    ]);
    if (!entry) return undefined;
    const stored = { entry, movements };
    const { stock } = this.form();
    if (stock) this.set({ stock: leftToCorrect(stock, stored) });
    return stored;
  }

  /** In percent; 0 without such a category. */
  taxOf(id: number | undefined): number {
    return taxRateOf(this.taxes()?.find(({ tax_category_id }) => tax_category_id === id));
  }

  set(changes: Partial<StockForm>): void {
    this.edited.set(changes);
  }

  count(typed: string): void {
    this.set({ stock: countStock(this.form(), typed, this.edited.record()) });
  }

  /** Takes another part. What was typed for the former one is dropped. */
  choosePart(part: PartRecord | undefined): void {
    const others = this.form().part && { ...stockForm(), stock: undefined, vendor: undefined, purchase_price: undefined, mrp: undefined };
    this.set({ ...others, part });
  }

  /** What is wrong, said to the user. The name of its field is for the screen to show. */
  error(): string | undefined {
    const error = errorIn(this.form(), this.entry());
    if (error) void this.util.presentToast(error.message);
    return error?.field;
  }

  /** False when somebody would rather look at the stock again. */
  async save(): Promise<boolean> {
    const typed = this.form().stock?.typed;
    const stored = await this.edited.latest();
    const { stock } = this.form();
    if (stored && stock) {
      if (isCorrected(stock, stored)) {
        if (!(await this.confirmCount(stock, stored.entry))) return false;
        this.set({ stock: countAnew(stock, stored) });
        return this.save();
      }
      this.set({ stock: nextTry(stock, stored) });
    }
    const entry = stored?.entry;
    if (!entry && !(await this.settlePrices())) return false;
    const request = stockRequest(this.form(), this.garage.garage_id, entry);
    const saved = await this.edited.sending(
      entry ? this.inventory.updateStock(entry.stock_master_id, request) : this.inventory.createStock(request),
    );
    // whoever comes back now doesn't store it a second time
    this.edited.take(entry && { entry: saved });
    if (entry) void this.util.presentToast('Stock updated successfully', 'done');
    if (typed !== undefined && toNumber(typed) !== request.running_stock)
      void this.util.presentToast(`${t('Parts came or went meanwhile. Current stock')}: ${request.running_stock}`, 'warning', 6000);
    return true;
  }

  /** The same question for a part that isn't in stock yet: its prices are no part of the record that is edited here. */
  private async settlePrices(): Promise<boolean> {
    const { part, mrp, purchase_price } = this.form();
    const replaced = { ...(mrp !== undefined && { mrp: part?.mrp }), ...(purchase_price && { purchase_price: part?.purchase_price }) };
    if (!part || !Object.keys(replaced).length) return true;
    const [latest = part] = await this.inventory.getPartsByIds([part.part_id]);
    const theirs = conflicting<{ mrp?: unknown; purchase_price?: unknown }>(replaced, latest, { mrp }) as Partial<StockForm>;
    const names = Object.keys(theirs);
    const keepsMine = !names.length || (await this.util.askWhoseStays(describeConflicts(told(STOCK_NAMES, theirs))));
    if (keepsMine === undefined) return false;
    this.set({ ...(!keepsMine && Object.fromEntries(names.map((name) => [name, undefined]))), part: latest });
    return true;
  }

  private confirmCount({ typed }: CountedStock, { running_stock = 0 }: StockMaster): Promise<boolean> {
    const figures = `${t('Current stock')}: ${running_stock}. ${t('Your count')}: ${typed}.`;
    return this.util.confirm('Somebody corrected this stock meanwhile', `${figures} ${t('Save your count all the same?')}`, 'Save');
  }
}
