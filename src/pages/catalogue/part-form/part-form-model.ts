import { computed, inject, signal } from '@angular/core';
import { succeeds } from '#core/backend/busy';
import { continueIfStored } from '#core/backend/changed-meanwhile';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { EditedRecord } from '#core/typed/edited-record';
import type { PageRef } from '#core/pages/navigation';
import { maySeePurchasePrices } from '#core/session/roles';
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
  needsDuplicateCheck,
  openingStock,
  PART_LISTS,
  partLabels,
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
  /** The suggested name of a new part: the text that the user has searched for. */
  name?: string;
  /** Set if the page that opened the form continues with the stock of the part. */
  addStock?: boolean;
  /** What the user had typed when the browser unloaded the page. */
  typed?: Partial<PartForm>;
}
/** Creates or edits a part, in all pages and dialogs with a part form. Must be created in an injection context. */
export class PartFormModel {
  private readonly inventory = inject(GarageInventoryService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  readonly garage = this.storage.garage;
  /** Whether the user sees purchase prices, and values from which they could be calculated. Hidden values stay as they are stored. */
  readonly showsPurchasePrices = maySeePurchasePrices(this.storage.get('GARAGE_USER_INFO'));

  /** The edited part. Undefined for a new one. */
  readonly part;
  readonly units = signal<readonly Unit[]>([]);
  readonly taxes = signal<readonly TaxCategory[]>([]);
  /** The part as it was last read. Undefined for a new one. */
  readonly stored = signal<StoredPart | undefined>(undefined);
  readonly edited;
  /** The saved part, if its first stock couldn't be saved. Then only the fields for the stock are left. */
  readonly partWithoutStock = signal<PartRecord | undefined>(undefined);
  /** The first stock, if an earlier attempt saved it although the response was lost. */
  private existingStock?: StockMaster;
  private taxesRead?: Promise<void>;

  /** A new part gets the garage's first tax category. A margin that the user has typed applies to the current purchase price. */
  readonly form = computed((): PartForm => {
    const [tax] = this.garage.is_tax_applicable && !this.part ? this.taxes() : [];
    const { margin } = this.edited.typed() ?? {};
    const form = { ...this.edited.form(), ...(margin && enterMargin(this.edited.form(), margin, '')) };
    return tax && !form.tax_category_id ? { ...form, ...taxOfPart(tax, form.hsn) } : form;
  });
  readonly salesTax = computed(() => this.taxById(this.form().tax_category_id));
  readonly purchaseTax = computed(() => this.taxById(this.form().purchase_tax_category_id));
  /** Whether the stored vehicles are loaded. Brands chosen before that would replace them. */
  readonly isFitmentKnown = computed(() => !this.stored() || !!this.stored()!.vehicles);
  readonly isPriceDerived = computed(() => isPriceDerived(this.form()));

  constructor(
    readonly page: Pick<PageRef<PartFormParams>, 'params' | 'keep'>,
    private readonly rules: PartFormRules = {},
  ) {
    this.part = page.params.mode === 'EDIT' ? page.params.part_data : undefined;
    const initial: StoredPart | undefined = this.part && { part: this.part };
    this.stored.set(initial);
    const toForm = (stored?: StoredPart) => ({ ...partForm(stored), ...(!stored && { part_name: page.params.name ?? '' }) });
    this.edited = new EditedRecord(page, {
      initial,
      read: () => this.read(),
      toForm,
      changes: changedPart,
      names: partLabels(this.showsPurchasePrices),
      lists: PART_LISTS,
    });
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

  /** Adds a chosen tax category to the list of the form if it is missing there, since the picker's list may be newer. */
  private addIfMissing(tax: TaxCategory): TaxCategory {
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

  enterMargin(typed: string): void {
    this.set(enterMargin(this.form(), typed, partForm(this.stored()).mrp));
  }

  chooseSalesTax(tax: TaxCategory): void {
    this.set(taxOfPart(this.addIfMissing(tax), partForm(this.stored()).hsn));
  }

  choosePurchaseTax(tax: TaxCategory): void {
    const { tax_category_id, total_value } = this.addIfMissing(tax);
    this.set({ ...enterPurchaseTax(this.form(), total_value), purchase_tax_category_id: tax_category_id, purchase_tax: total_value });
  }

  /** The parameters with which the inventory pages show the stock of this part. */
  async stockToEdit(): Promise<{ stock_data: StockMaster } | { selected_part: PartRecord }> {
    const { part } = this.stored()!;
    const { stock_master_response_list } = await this.inventory.getStockMasterV2(this.garage.garage_id, { part_ids: [part.part_id] });
    const [stock_data] = stock_master_response_list;
    return stock_data ? { stock_data } : { selected_part: part };
  }

  /** Returns the saved part, or undefined if it wasn't saved and the user was told why. */
  async save(fields: FormFields, isDeletion = false): Promise<PartRecord | undefined> {
    const savedPart = this.partWithoutStock();
    if (savedPart) return (await this.createFirstStock(this.form(), savedPart)) ? savedPart : undefined;
    await Promise.all([fields.settled(), this.taxesRead]);
    const { mrp } = this.edited.typed() ?? {};
    const stored = await this.edited.latest();
    const isColleaguesPrice = mrp !== undefined && mrp !== this.edited.form().mrp;
    // a colleague's sales price was merged: it matches their margin only together with their purchase price
    this.edited.set(isColleaguesPrice && isPriceDerived(partForm(stored)) ? costOf(partForm(stored)) : { mrp: this.form().mrp });
    // a part can be deleted although the form contains errors
    const form = isDeletion ? partForm(stored) : this.form();
    const error = isDeletion ? undefined : errorIn(form, { ...this.rules, mayLackStock: this.rules.mayLackStock || !!stored });
    if (error) {
      fields.show(error.field);
      return void this.util.presentToast(error.message);
    }
    if (needsDuplicateCheck(form, stored && partForm(stored)) && !(await this.confirmIfDuplicate(form))) return undefined;
    const fullRequest = partRequest(form, this.garage.garage_id, stored?.part);
    // the form itself isn't changed, because after a refused deletion the next save would delete the part
    const request = isDeletion ? deletionOf(fullRequest) : fullRequest;
    const saved = stored
      ? await this.edited.trackSave(this.inventory.updateGaragePart(stored.part.part_id, request))
      : await this.inventory.createGaragePart(request);
    // a user who returns to the form doesn't save the part a second time
    this.edited.markSaved(stored && { ...stored, part: saved, vehicles: request.vehicles });
    if (!stored) void this.util.presentToast('Part created successfully', 'done');
    if (!isDeletion) tellUntaxed(this.util, this.garage, form);
    return (await this.createFirstStock(form, saved, !stored)) ? saved : undefined;
  }

  /** Returns undefined if the part wasn't deleted. */
  async delete(fields: FormFields): Promise<PartRecord | undefined> {
    const stored = await this.edited.latest();
    if (stored?.hasStock) return void this.util.alert('Delete part', 'A part in stock cannot be deleted');
    const isSure = await this.util.confirm('Are you sure?', 'Do you want to delete this part?', 'Yes', 'No', true);
    return isSure ? this.save(fields, true) : undefined;
  }

  /** Creates the first stock of a saved part. If that fails, its fields stay open. */
  private async createFirstStock(form: PartForm, part: PartRecord, isNew = true): Promise<boolean> {
    const stock = openingStock(form, part, this.garage.garage_id, isNew);
    if (!stock) return true;
    const saving = this.existingStock
      ? this.correctStock(form, this.existingStock)
      : continueIfStored(this.inventory.createStock(stock), (first) => (this.existingStock = first));
    if (await succeeds(saving)) {
      this.edited.markSaved(this.stored());
      void this.util.presentToast('Stock info added successfully', 'done');
      return true;
    }
    if (!this.existingStock) void this.util.presentToast("Stock info can't be added.");
    const { hasOpeningStock, running_stock, rack_id, alert_threshold, capacity } = form;
    this.edited.set({ hasOpeningStock, running_stock, rack_id, alert_threshold, capacity });
    // after a reload, the form shows the part like any existing one
    this.page.keep({ mode: 'EDIT', part_data: part });
    this.partWithoutStock.set(part);
    return false;
  }

  private async correctStock(
    { running_stock: typed, alert_threshold, capacity, rack_id }: PartForm,
    existingStock: StockMaster,
  ): Promise<void> {
    const { garage_id } = this.garage;
    const [entry = existingStock] = await this.inventory.getGarageStockInfo(garage_id, false, [existingStock.part_id]);
    const form = { alert_threshold, capacity, rack_id, stock: { typed, seen: entry.running_stock } };
    await this.inventory.updateStock(entry.stock_master_id, stockRequest(form, garage_id, entry));
  }

  /**
   * Asks for confirmation if another part has the same name or number. Asks only once, because after a lost response the other part may be
   * this one.
   */
  private async confirmIfDuplicate({ part_name, part_number }: PartForm): Promise<boolean> {
    const isTaken = await this.inventory.checkPartPresent(this.garage.garage_id, part_name, part_number, this.part?.part_id);
    if (isTaken && !(await confirmDuplicate(this.util, 'PART'))) return false;
    this.edited.set({ isCleared: true });
    return true;
  }
}
