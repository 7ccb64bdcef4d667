import { computed, inject, signal } from '@angular/core';
import { EditedRecord } from '../../app/core/edited-record';
import { StorageService } from '../../app/core/session';
import { UtilService } from '../../app/core/util';
import type { PartRecord } from '../../backend/catalogue';
import { GarageInventoryService } from '../../backend/garage-inventory.service';
import type { TaxCategory, Unit } from '../../backend/lists';
import type { StockMaster } from '../../backend/stock';
import { confirmDuplicate } from './duplicate';
import {
  faultIn,
  needsClearance,
  openingStock,
  type PartForm,
  partForm,
  type PartFormRules,
  partRequest,
  type StoredPart,
} from './part-form';
import {
  enterMargin,
  enterPriceWithoutTax,
  enterPurchasePrice,
  enterPurchaseTax,
  enterSalesPrice,
  isMarginTooHigh,
  isPriceDerived,
} from './part-prices';

interface Visit {
  readonly params: { typed?: Partial<PartForm> };
  keep(params: { typed?: Partial<PartForm> }): void;
}
interface Given extends PartFormRules {
  /** The one to edit; without it a new one is made. */
  part?: PartRecord;
  /** Blanks around the name of a new part go. */
  trimsName?: true;
}

/** A part being created or edited, whichever screen shows it. Must be made where the screen is built. */
export class PartFormModel {
  private readonly inventory = inject(GarageInventoryService);
  private readonly util = inject(UtilService);
  readonly garage = inject(StorageService).get('GARAGE_INFO')!;

  readonly units = signal<readonly Unit[]>([]);
  readonly taxes = signal<readonly TaxCategory[]>([]);
  /** The part as it was last read. Missing for a new one. */
  readonly stored = signal<StoredPart | undefined>(undefined);
  readonly edited: EditedRecord<StoredPart | undefined, PartForm>;

  readonly form = computed(() => this.edited.form());
  readonly salesTax = computed(() => this.taxById(this.form().tax_category_id));
  readonly purchaseTax = computed(() => this.taxById(this.form().purchase_tax_category_id));
  /** Brands that are chosen before the stored ones have come would take their place. */
  readonly isFitmentKnown = computed(() => !this.stored() || !!this.stored()!.vehicles);
  readonly isPriceDerived = computed(() => isPriceDerived(this.form()));

  constructor(
    visit: Visit,
    private readonly given: Given,
  ) {
    const held = given.part && { part: given.part };
    this.stored.set(held);
    this.edited = new EditedRecord(visit, { held, read: () => this.read(), toForm: partForm });
  }

  /** Asks for all that may have changed since. Without the lists the form does, too. */
  refresh(): void {
    this.edited.refresh();
    this.inventory.getUnit(this.garage.garage_id).then(
      (units) => this.units.set(units),
      () => undefined,
    );
    this.inventory.getGarageTaxCategories().then(
      (taxes) => this.taxes.set(taxes),
      () => undefined,
    );
  }

  private async read(): Promise<StoredPart | undefined> {
    if (!this.given.part) return undefined;
    const { part_id } = this.given.part;
    const [parts, vehicles, stock] = await Promise.all([
      this.inventory.getPartsByIds([part_id]),
      this.inventory.getVehicleForPartId(part_id),
      this.inventory.getGarageStockInfo(this.garage.garage_id, false, [part_id]),
    ]);
    const stored = { part: parts[0] ?? this.given.part, vehicles, hasStock: stock.length > 0 };
    this.stored.set(stored);
    return stored;
  }

  private taxById(id: number | undefined): TaxCategory | undefined {
    return this.taxes().find(({ tax_category_id }) => tax_category_id === id);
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

  /** False when it was too high, and is emptied. */
  enterMargin(typed: string): boolean {
    this.set(enterMargin(this.form(), typed, partForm(this.stored()).mrp));
    if (!isMarginTooHigh(typed)) return true;
    void this.util.presentToast('Margin cannot be greater than 2 digit');
    return false;
  }

  chooseSalesTax({ tax_category_id, total_value, hsn_or_sac = '' }: TaxCategory): void {
    this.set({ tax_category_id, selling_tax: total_value, hsn: hsn_or_sac });
  }

  choosePurchaseTax({ tax_category_id, total_value }: TaxCategory): void {
    this.set({ ...enterPurchaseTax(this.form(), total_value), purchase_tax_category_id: tax_category_id, purchase_tax: total_value });
  }

  /** Where prices are typed each by itself, no margin goes from one to the other. */
  enterOwnPurchasePrice(typed: string): void {
    this.set(enterPurchasePrice({ ...this.form(), margin: '' }, typed, this.purchaseRate));
  }

  confirmDeletion(): Promise<boolean> {
    return this.util.confirm('Are you sure ?', 'you want to delete this part', 'Yes', 'No', true);
  }

  /** What the pages of the inventory need to show the stock of this part. */
  async stockToEdit(): Promise<{ stock_data: StockMaster } | { selected_part: PartRecord }> {
    const { part } = this.stored()!;
    const { stock_master_response_list } = await this.inventory.getStockMasterV2(this.garage.garage_id, { part_ids: [part.part_id] });
    const [stock_data] = stock_master_response_list;
    return stock_data ? { stock_data } : { selected_part: part };
  }

  /** What keeps it from being stored, looked at beside the latest of what is stored. */
  async fault(): Promise<ReturnType<typeof faultIn>> {
    await this.edited.latest();
    if (this.given.trimsName && !this.given.part) {
      const part_name = this.form().part_name.trim();
      if (part_name !== this.form().part_name) this.set({ part_name });
    }
    return faultIn(this.form(), { ...this.given, mayLackStock: this.given.mayLackStock || !!this.given.part });
  }

  /** Undefined when another part has the name and nobody wants a second one. */
  async save({ active }: { active?: false } = {}): Promise<PartRecord | undefined> {
    if (!(await this.isCleared())) return undefined;
    const form = this.form();
    const { garage_id } = this.garage;
    const part = this.stored()?.part;
    const request = { ...partRequest(form, garage_id, part), ...(active === false && { active }) };
    const saved = part ? await this.inventory.updateGaragePart(part.part_id, request) : await this.inventory.createGaragePart(request);
    // whoever comes back now doesn't store it a second time
    this.edited.take(part && { ...this.stored()!, part: saved, vehicles: request.vehicles });
    if (!part) void this.util.presentToast('Part created successfully', 'done');
    const stock = openingStock(form, saved, garage_id, !part);
    if (stock)
      await this.inventory.createStock(stock).then(
        () => this.util.presentToast('Stock info added successfully', 'done'),
        () => this.util.presentToast("Stock info can't be added."),
      );
    return saved;
  }

  private async isCleared(): Promise<boolean> {
    const form = this.form();
    const stored = this.stored();
    if (!needsClearance(form, stored && partForm(stored))) return true;
    const { garage_id } = this.garage;
    const isThere = await this.inventory.checkPartPresent(garage_id, form.part_name, form.part_number, stored?.part.part_id);
    if (isThere && !(await confirmDuplicate(this.util, 'PART'))) return false;
    // sent again after a lost answer, the part itself would be in its way
    this.edited.set({ isCleared: true });
    return true;
  }
}
