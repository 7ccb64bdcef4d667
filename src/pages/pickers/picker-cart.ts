import { computed, signal } from '@angular/core';
import type { TaxCategory } from '#backend/lists';
import type { UserCar } from '#backend/vehicles';
import { toNumber } from '#rules/money/rounding';
import { itemId, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';

type Row = ServiceLineItem | PartLineItem;

/** The parameters of all pickers for services or parts. */
export interface PickerParams<R extends Row> {
  already_selected?: readonly R[];
  /** The ids of items to select as soon as the list contains them. */
  already_selected_ids?: readonly number[];
  /** Only items for this vehicle are listed. */
  user_car?: Pick<UserCar, 'maker_id' | 'model_id'>;
  /** The prices agreed with this customer are shown. */
  customerId?: number;
  /** The tax categories from which rows get their tax. */
  tax_categories?: readonly TaxCategory[];
  /** "4": the user selects one item with one tap, or all items. */
  promotionType?: string;
}
export interface PickerResult<R extends Row> {
  cart: R[];
  selectedAll?: true;
}

export const isSingleChoice = ({ promotionType }: PickerParams<Row>) => promotionType === '4';

/** The rows selected in a picker. The caller's list isn't changed until the picker returns these. */
export class PickerCart<R extends Row> {
  private readonly chosen;
  private readonly awaitedIds;
  private readonly taxes;
  /** The selection before the user changed anything, as text. */
  private initialContent;

  readonly rows = computed(() => this.chosen());
  /** The selected rows by item id. If an item has several rows, the first one. */
  readonly byId = computed(
    () =>
      new Map(
        this.chosen()
          .map((row) => [itemId(row), row] as const)
          .reverse(),
      ),
  );

  constructor({ already_selected = [], already_selected_ids, tax_categories = [] }: PickerParams<R>) {
    this.chosen = signal(already_selected);
    this.awaitedIds = new Set(already_selected_ids);
    this.taxes = new Map(tax_categories.map((category) => [category.tax_category_id, category]));
    this.initialContent = this.content;
  }

  private get content(): string {
    const items = this.chosen().map((row) => `${itemId(row)}:${toNumber(row.quantity)}`);
    return items.sort().join();
  }
  /** Whether the selection differs from the caller's list. */
  get isChanged(): boolean {
    return this.content !== this.initialContent;
  }

  /** The initial values of a new row. */
  newRow({ tax_category_id }: { tax_category_id?: number }) {
    return { quantity: 1, discount: 0, tax_category: this.taxes.get(tax_category_id!) };
  }

  /** Whether the caller's tax categories lack that of the item, because it is newer. */
  lacksTaxOf({ tax_category_id }: { tax_category_id?: number }): boolean {
    return this.taxes.size > 0 && !!tax_category_id && !this.taxes.has(tax_category_id);
  }
  addTaxes(categories: readonly TaxCategory[]): void {
    for (const category of categories) this.taxes.set(category.tax_category_id, category);
  }

  add(row: R): void {
    this.chosen.update((rows) => [...rows, row]);
  }

  remove(id: number): void {
    const removed = this.byId().get(id);
    this.chosen.update((rows) => rows.filter((row) => row !== removed));
  }

  change(id: number, changes: Partial<R>): void {
    const changed = this.byId().get(id);
    this.chosen.update((rows) => rows.map((row) => (row === changed ? { ...row, ...changes } : row)));
  }

  /**
   * Called with the rows of a newly loaded list. Selected rows get their stock from it, and their tax if they have none. Items of which
   * only the id was known are selected now.
   */
  updateFrom(listed: readonly R[]): void {
    const latest = new Map(listed.map((row) => [itemId(row), row]));
    const { isChanged } = this;
    const newRows = listed.filter((row) => this.awaitedIds.delete(itemId(row)) && !this.byId().has(itemId(row)));
    this.chosen.update((rows) => [...rows.map((row) => refreshRow(row, latest.get(itemId(row)))), ...newRows]);
    if (!isChanged) this.initialContent = this.content;
  }
}

function refreshRow<R extends Row>(row: R, listed: R | undefined): R {
  if (!listed) return row;
  const stock = 'part' in listed && listed.stock_info ? { stock_info: listed.stock_info } : {};
  return { ...row, tax_category: row.tax_category ?? listed.tax_category, ...stock };
}
