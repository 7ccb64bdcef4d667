import { computed, inject, signal } from '@angular/core';
import { succeeds } from '#core/backend/busy';
import { orFirstTry } from '#core/backend/changed-meanwhile';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { EditedRecord } from '#core/typed/edited-record';
import type { PageRef } from '#core/pages/navigation';
import { seesPurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { UtilService } from '#core/messages/util';
import type { PartRecord } from '#backend/catalogue';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { TaxCategory, Unit } from '#backend/lists';
import type { StockMaster } from '#backend/stock';
import { deletionOf } from '#rules/catalogue/deletion';
import { stockRequest } from '#rules/stock/stock-form';
import type { FormFields } from '#rules/catalogue/form-fields';
import {
  changedPart,
  costOf,
  errorIn,
  needsClearance,
  openingStock,
  PART_LISTS,
  PART_NAMES,
  type PartForm,
  partForm,
  type PartFormRules,
  partRequest,
  type StoredPart,
  taxOfPart,
} from '#rules/catalogue/part-form';
import {
  enterMargin,
  enterPriceWithoutTax,
  enterPurchasePrice,
  enterPurchaseTax,
  enterSalesPrice,
  isPriceDerived,
} from '#rules/catalogue/part-prices';
import { confirmDuplicate } from '../duplicate';
import { tellUntaxed } from '../tell-untaxed';

export interface PartFormParams {
  mode: 'CREATE' | 'EDIT';
  part_data?: PartRecord;
  /** What a new part may be called: it was searched for. */
  name?: string;
  /** Whoever opened it goes on with the stock of the part. */
  addStock?: boolean;
  /** Left in the form when the browser dropped the page. */
  typed?: Partial<PartForm>;
}
/** A part being created or edited, whichever screen shows it. Must be made where the screen is built. */
export class PartFormModel {
  private readonly inventory = inject(GarageInventoryService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  readonly garage = this.storage.garage;
  /** Purchase prices, and what they could be reckoned from. Hidden ones are stored as they were. */
  readonly showsPurchasePrices = seesPurchasePrices(this.storage.get('GARAGE_USER_INFO'));

  /** The part that is edited; none while a new one is made. */
  readonly part;
  readonly units = signal<readonly Unit[]>([]);
  readonly taxes = signal<readonly TaxCategory[]>([]);
  /** The part as it was last read. Missing for a new one. */
  readonly stored = signal<StoredPart | undefined>(undefined);
  readonly edited;
  /** The part that is stored but for its first stock: of the form only that is left. */
  readonly lacksStock = signal<PartRecord | undefined>(undefined);
  /** The first stock, which was stored after all. */
  private begun?: StockMaster;
  private taxesRead?: Promise<void>;

  /** A new part begins with the garage's first tax category. A typed margin is one on what the part costs by now. */
  readonly form = computed((): PartForm => {
    const [tax] = this.garage.is_tax_applicable && !this.part ? this.taxes() : [];
    const { margin } = this.edited.typed() ?? {};
    const form = { ...this.edited.form(), ...(margin && enterMargin(this.edited.form(), margin, '')) };
    return tax && !form.tax_category_id ? { ...form, ...taxOfPart(tax, form.hsn) } : form;
  });
  readonly salesTax = computed(() => this.taxById(this.form().tax_category_id));
  readonly purchaseTax = computed(() => this.taxById(this.form().purchase_tax_category_id));
  /** Brands that are chosen before the stored ones have come would take their place. */
  readonly isFitmentKnown = computed(() => !this.stored() || !!this.stored()!.vehicles);
  readonly isPriceDerived = computed(() => isPriceDerived(this.form()));

  constructor(
    readonly page: Pick<PageRef<PartFormParams>, 'params' | 'keep'>,
    private readonly rules: PartFormRules = {},
  ) {
    this.part = page.params.mode === 'EDIT' ? page.params.part_data : undefined;
    const held: StoredPart | undefined = this.part && { part: this.part };
    this.stored.set(held);
    const toForm = (stored?: StoredPart) => ({ ...partForm(stored), ...(!stored && { part_name: page.params.name ?? '' }) });
    const { margin, ...written } = PART_NAMES.written;
    // with the sales price, a margin tells what the part costs
    const names = { ...PART_NAMES, written: this.showsPurchasePrices ? { margin, ...written } : written };
    this.edited = new EditedRecord(page, { held, read: () => this.read(), toForm, changes: changedPart, names, lists: PART_LISTS });
    askWhileUnsaved(() => this.edited.typed());
  }

  /** Reads the part and the lists again. The form also works without the lists. */
  refresh(): void {
    this.edited.refresh();
    this.inventory.getUnit(this.garage.garage_id).then(
      (units) => this.units.set(units),
      () => undefined,
    );
    this.taxesRead = this.inventory.getGarageTaxCategories().then(
      (taxes) => this.taxes.set(taxes),
      () => undefined,
    );
  }

  private async read(): Promise<StoredPart | undefined> {
    if (!this.part) return undefined;
    const { part_id } = this.part;
    const [parts, vehicles, stock] = await Promise.all([
      this.inventory.getPartsByIds([part_id]),
      this.inventory.getVehicleForPartId(part_id),
      this.inventory.getGarageStockInfo(this.garage.garage_id, false, [part_id]),
    ]);
    const stored = { part: parts[0] ?? this.part, vehicles, hasStock: stock.length > 0 };
    this.stored.set(stored);
    return stored;
  }

  private taxById(id: number | undefined): TaxCategory | undefined {
    return this.taxes().find(({ tax_category_id }) => tax_category_id === id);
  }

  /** Adds a picked tax that the form's own list lacks: that of the picker may be newer. */
  private listed(tax: TaxCategory): TaxCategory {
    if (!this.taxById(tax.tax_category_id)) this.taxes.update((taxes) => [...taxes, tax]);
    return tax;
  }

  set(changes: Partial<PartForm>): void {
    this.edited.set({ ...changes, isCleared: undefined });
  }

  private get purchaseRate(): number {
    return this.form().purchase_tax ?? 0;
  }

  enterPurchasePrice(typed: string): void {
    this.set(enterPurchasePrice(this.form(), typed, this.purchaseRate));
  }

  enterPriceWithoutTax(typed: string): void {
    this.set(enterPriceWithoutTax(this.form(), typed, this.purchaseRate));
  }

  enterSalesPrice(typed: string): void {
    this.set(enterSalesPrice(this.form(), typed));
  }

  /** False when the margin was too high, and is emptied. */
  enterMargin(typed: string): void {
    this.set(enterMargin(this.form(), typed, partForm(this.stored()).mrp));
  }

  chooseSalesTax(tax: TaxCategory): void {
    this.set(taxOfPart(this.listed(tax), partForm(this.stored()).hsn));
  }

  choosePurchaseTax(tax: TaxCategory): void {
    const { tax_category_id, total_value } = this.listed(tax);
    this.set({ ...enterPurchaseTax(this.form(), total_value), purchase_tax_category_id: tax_category_id, purchase_tax: total_value });
  }

  /** What the pages of the inventory need to show the stock of this part. */
  async stockToEdit(): Promise<{ stock_data: StockMaster } | { selected_part: PartRecord }> {
    const { part } = this.stored()!;
    const { stock_master_response_list } = await this.inventory.getStockMasterV2(this.garage.garage_id, { part_ids: [part.part_id] });
    const [stock_data] = stock_master_response_list;
    return stock_data ? { stock_data } : { selected_part: part };
  }

  /** The stored part. Undefined when it wasn't stored, and the user knows why. */
  async save(fields: FormFields, isDeletion = false): Promise<PartRecord | undefined> {
    const unstocked = this.lacksStock();
    if (unstocked) return (await this.beginStock(this.form(), unstocked)) ? unstocked : undefined;
    await Promise.all([fields.settled(), this.taxesRead]);
    const { mrp } = this.edited.typed() ?? {};
    const stored = await this.edited.latest();
    const isTheirs = mrp !== undefined && mrp !== this.edited.form().mrp;
    // somebody else's sales price was taken over: their margin leads to it from their cost alone
    this.edited.set(isTheirs && isPriceDerived(partForm(stored)) ? costOf(partForm(stored)) : { mrp: this.form().mrp });
    // whatever is wrong in the form needn't be put right for a part that goes
    const form = isDeletion ? partForm(stored) : this.form();
    const error = isDeletion ? undefined : errorIn(form, { ...this.rules, mayLackStock: this.rules.mayLackStock || !!stored });
    if (error) {
      fields.show(error.field);
      return void this.util.presentToast(error.message);
    }
    if (needsClearance(form, stored && partForm(stored)) && !(await this.clear(form))) return undefined;
    const whole = partRequest(form, this.garage.garage_id, stored?.part);
    // the form keeps its own value: a refused deletion must not be made up for by the next save
    const request = isDeletion ? deletionOf(whole) : whole;
    const saved = stored
      ? await this.edited.sending(this.inventory.updateGaragePart(stored.part.part_id, request))
      : await this.inventory.createGaragePart(request);
    // whoever comes back now doesn't store it a second time
    this.edited.take(stored && { ...stored, part: saved, vehicles: request.vehicles });
    if (!stored) void this.util.presentToast('Part created successfully', 'done');
    if (!isDeletion) tellUntaxed(this.util, this.garage, form);
    return (await this.beginStock(form, saved, !stored)) ? saved : undefined;
  }

  /** Undefined when it wasn't deleted after all. */
  async delete(fields: FormFields): Promise<PartRecord | undefined> {
    const stored = await this.edited.latest();
    if (stored?.hasStock) return void this.util.alert('Delete part', 'A part in stock cannot be deleted');
    const isSure = await this.util.confirm('Are you sure?', 'Do you want to delete this part?', 'Yes', 'No', true);
    return isSure ? this.save(fields, true) : undefined;
  }

  /** Puts a part into stock that is stored already. If that fails, its fields stay open. */
  private async beginStock(form: PartForm, part: PartRecord, isNew = true): Promise<boolean> {
    const stock = openingStock(form, part, this.garage.garage_id, isNew);
    if (!stock) return true;
    const saving = this.begun
      ? this.correctStock(form, this.begun)
      : orFirstTry(this.inventory.createStock(stock), (first) => (this.begun = first));
    if (await succeeds(saving)) {
      this.edited.take(this.stored());
      void this.util.presentToast('Stock info added successfully', 'done');
      return true;
    }
    if (!this.begun) void this.util.presentToast("Stock info can't be added.");
    const { hasOpeningStock, running_stock, rack_id, alert_threshold, capacity } = form;
    this.edited.set({ hasOpeningStock, running_stock, rack_id, alert_threshold, capacity });
    // after a reload it is a stored part like others
    this.page.keep({ mode: 'EDIT', part_data: part });
    this.lacksStock.set(part);
    return false;
  }

  private async correctStock({ running_stock: typed, alert_threshold, capacity, rack_id }: PartForm, begun: StockMaster): Promise<void> {
    const { garage_id } = this.garage;
    const [entry = begun] = await this.inventory.getGarageStockInfo(garage_id, false, [begun.part_id]);
    const form = { alert_threshold, capacity, rack_id, stock: { typed, seen: entry.running_stock } };
    await this.inventory.updateStock(entry.stock_master_id, stockRequest(form, garage_id, entry));
  }

  /** Whether the part may have a name or number that is taken. Asked once: after a lost answer it might be the part itself that has it. */
  private async clear({ part_name, part_number }: PartForm): Promise<boolean> {
    const isTaken = await this.inventory.checkPartPresent(this.garage.garage_id, part_name, part_number, this.part?.part_id);
    if (isTaken && !(await confirmDuplicate(this.util, 'PART'))) return false;
    this.edited.set({ isCleared: true });
    return true;
  }
}
