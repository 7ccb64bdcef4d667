import { computed, signal } from '@angular/core';
import type { TaxCategory } from '#backend/lists';
import type { UserCar } from '#backend/vehicles';
import { toNumber } from '#rules/money/rounding';
import { itemId, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';

type Row = ServiceLineItem | PartLineItem;

/** What a picker from the catalogue is opened with. */
export interface PickerParams<R extends Row> {
  already_selected?: readonly R[];
  /** Items to be chosen, of which only the ids are known. */
  already_selected_ids?: readonly number[];
  /** Narrows the list to what fits it. */
  user_car?: Pick<UserCar, 'maker_id' | 'model_id'>;
  /** Adds the prices agreed with this customer. */
  customerId?: number;
  /** The rows take their tax from here. */
  tax_categories?: readonly TaxCategory[];
  /** "4": one item, chosen with one tap, or all of them. */
  promotionType?: string;
}
export interface Picked<R extends Row> {
  cart: R[];
  selectedAll?: true;
}

export const isSingleChoice = ({ promotionType }: PickerParams<Row>) => promotionType === '4';

/** The rows chosen in a picker. The caller's own list stays as it is until the picker hands these back. */
export class PickerCart<R extends Row> {
  private readonly chosen;
  private readonly awaited;
  private readonly taxes;
  /** What was chosen before the user did anything. */
  private untouched;

  readonly rows = computed(() => this.chosen());
  /** The chosen rows by item: of several rows of one item, the first. */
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
    this.awaited = new Set(already_selected_ids);
    this.taxes = new Map(tax_categories.map((category) => [category.tax_category_id, category]));
    this.untouched = this.content;
  }

  private get content(): string {
    const items = this.chosen().map((row) => `${itemId(row)}:${toNumber(row.quantity)}`);
    return items.sort().join();
  }
  /** The caller's list would become another one. */
  get isChanged(): boolean {
    return this.content !== this.untouched;
  }

  /** What every new row starts with. */
  newRow({ tax_category_id }: { tax_category_id?: number }) {
    return { quantity: 1, discount: 0, tax_category: this.taxes.get(tax_category_id!) };
  }

  /** Whether the caller's tax categories lack that of the item, which is newer. */
  lacksTaxOf({ tax_category_id }: { tax_category_id?: number }): boolean {
    return this.taxes.size > 0 && !!tax_category_id && !this.taxes.has(tax_category_id);
  }
  learnTaxes(categories: readonly TaxCategory[]): void {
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

  /** Rows of a list have come: chosen ones take the stock from them, and the item's tax if they have none; awaited ones are chosen now. */
  meet(listed: readonly R[]): void {
    const fresh = new Map(listed.map((row) => [itemId(row), row]));
    const { isChanged } = this;
    const arrived = listed.filter((row) => this.awaited.delete(itemId(row)) && !this.byId().has(itemId(row)));
    this.chosen.update((rows) => [...rows.map((row) => refreshed(row, fresh.get(itemId(row)))), ...arrived]);
    if (!isChanged) this.untouched = this.content;
  }
}

function refreshed<R extends Row>(row: R, listed: R | undefined): R {
  if (!listed) return row;
  const stock = 'part' in listed && listed.stock_info ? { stock_info: listed.stock_info } : {};
  return { ...row, tax_category: row.tax_category ?? listed.tax_category, ...stock };
}
