import { computed, signal } from '@angular/core';
import type { PagedList } from '#shared/paged-list';
import { toNumber, type Amount } from '#rules/money/rounding';

/** A part or service and its agreed price. */
export interface PriceRow {
  itemId: number;
  name: string;
  /** The part's selling price, which is shown if the agreed price is a purchase price. */
  mrp?: Amount;
  /** The regular price, which applies without an agreement. */
  masterPrice?: Amount;
  /** The id of the stored price. Undefined if the item was just picked. */
  priceId?: number;
  /** The stored price, or the initial price of an item that was just picked. Browsers store it by this name. */
  former?: Amount;
  /** The current content of the price field. */
  price: Amount;
}

/** Unsaved changes, which are restored after a reload. */
export interface PriceWork {
  unsaved: readonly PriceRow[];
  isAllOpen: boolean;
}

const isChanged = ({ price, former }: PriceRow) => toNumber(price) !== toNumber(former);
export const lacksPrice = ({ price }: PriceRow) => toNumber(price) <= 0;
const without = (rows: readonly PriceRow[], { itemId }: PriceRow) => rows.filter((row) => row.itemId !== itemId);
const idsOf = (rows: readonly PriceRow[]) => new Set(rows.map(({ itemId }) => itemId));

/** A price list while it is being edited: the stored rows, with the unsaved changes in them. */
export class PriceSheet {
  private readonly changes;
  /** Whether the price fields of all rows are open, not only that of the edited row. */
  readonly isAllOpen;
  /** The id of the item whose price field is open. */
  private readonly editedId = signal<number | undefined>(undefined);

  /** Includes all unsaved rows, even if they don't match the search text. */
  readonly rows = computed(() => {
    const listed = this.list.rows();
    const changed = new Map(this.changes().map((row) => [row.itemId, row]));
    const existing = idsOf(listed);
    const merged = listed.map((row) => {
      const change = changed.get(row.itemId);
      return change ? { ...row, price: change.price } : row;
    });
    return [...merged, ...this.changes().filter(({ itemId }) => !existing.has(itemId))];
  });
  readonly rowWithoutPrice = computed(() => this.rows().find(lacksPrice));
  readonly hasTyped = computed(() => this.changes().some(isChanged));
  /** Undefined if there are no unsaved changes. */
  readonly work = computed<PriceWork | undefined>(() =>
    this.changes().length ? { unsaved: this.changes(), isAllOpen: this.isAllOpen() } : undefined,
  );

  constructor(
    private readonly list: PagedList<PriceRow, string>,
    { unsaved = [], isAllOpen = false }: Partial<PriceWork> = {},
  ) {
    this.changes = signal(unsaved);
    this.isAllOpen = signal(isAllOpen);
  }

  /** Items that were just picked, and stored ones with a changed price. */
  get unsaved(): readonly PriceRow[] {
    return this.changes();
  }

  /** Whether the row shows an input field. A changed price always does, so that it never looks as if it were saved. */
  isOpen(row: PriceRow): boolean {
    return this.isAllOpen() || this.editedId() === row.itemId || isChanged(row);
  }

  edit({ itemId }: PriceRow): void {
    this.editedId.set(itemId);
  }

  type(row: PriceRow, price: string): void {
    const typed = { ...row, price };
    const hasChange = idsOf(this.changes()).has(row.itemId);
    if (row.priceId && !isChanged(typed)) this.drop(row);
    else if (hasChange) this.changes.update((rows) => rows.map((priceRow) => (priceRow.itemId === row.itemId ? typed : priceRow)));
    else this.changes.update((rows) => [...rows, typed]);
  }

  /** Removes a row that isn't stored, or undoes the change of a stored one. */
  drop(row: PriceRow): void {
    this.changes.update((rows) => without(rows, row));
  }

  /**
   * Applies the selection from the picker: hides the rows that are no longer selected, and adds the new items, whose prices the user has
   * yet to enter.
   */
  applySelection(picked: readonly PriceRow[]): void {
    const chosen = idsOf(picked);
    const shown = idsOf(this.rows());
    this.list.replace(
      ({ itemId }) => !chosen.has(itemId),
      () => undefined,
    );
    this.changes.update((rows) => [
      ...rows.filter(({ itemId }) => chosen.has(itemId)),
      ...picked.filter(({ itemId }) => !shown.has(itemId)),
    ]);
    this.isAllOpen.set(true);
  }

  /** Discards the changed prices. Items that were just picked stay, since their prices still have to be entered. */
  revert(): void {
    this.changes.update((rows) => rows.filter(({ priceId }) => !priceId).map((row) => ({ ...row, price: row.former })));
    this.close();
  }

  /** Removes these rows from the unsaved ones, because they were saved. */
  markSaved(stored: readonly PriceRow[]): void {
    this.changes.update((rows) => stored.reduce(without, rows));
    this.close();
  }

  close(): void {
    this.editedId.set(undefined);
    this.isAllOpen.set(false);
  }
}
