import { computed, signal } from '@angular/core';
import type { PagedList } from '#shared/paged-list';
import { toNumber, type Amount } from '#rules/money/rounding';

/** A part or a service, and the price that was agreed for it. */
export interface PriceRow {
  itemId: number;
  name: string;
  /** The selling price of a part, beside the agreed purchase price. */
  mrp?: Amount;
  /** What it costs without an agreement. */
  masterPrice?: Amount;
  /** Of the stored price. Missing for an item that was just picked. */
  priceId?: number;
  /** The price as it is stored, or as it came with a picked item. */
  former?: Amount;
  /** As it stands in its field. */
  price: Amount;
}

/** What outlives a reload. */
export interface PriceWork {
  unsaved: readonly PriceRow[];
  isAllOpen: boolean;
}

const isChanged = ({ price, former }: PriceRow) => toNumber(price) !== toNumber(former);
export const lacksPrice = ({ price }: PriceRow) => toNumber(price) <= 0;
const without = (rows: readonly PriceRow[], { itemId }: PriceRow) => rows.filter((row) => row.itemId !== itemId);
const idsOf = (rows: readonly PriceRow[]) => new Set(rows.map(({ itemId }) => itemId));

/** A price list as it is worked on: what is stored, with what isn't yet. */
export class PriceSheet {
  private readonly changes;
  /** All fields are open, not only that of one row. */
  readonly isAllOpen;
  /** The item whose field is open. */
  private readonly edited = signal<number | undefined>(undefined);

  /** What isn't stored stays in sight, whatever is searched for. */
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
  readonly priceless = computed(() => this.rows().find(lacksPrice));
  readonly hasTyped = computed(() => this.changes().some(isChanged));
  /** Undefined while nothing would be lost. */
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

  /** Picked items, and stored ones whose price was changed. */
  get unsaved(): readonly PriceRow[] {
    return this.changes();
  }

  /** Whether the price stands in a field. One that isn't stored always does, and never looks as if it were. */
  isOpen(row: PriceRow): boolean {
    return this.isAllOpen() || this.edited() === row.itemId || isChanged(row);
  }

  edit({ itemId }: PriceRow): void {
    this.edited.set(itemId);
  }

  type(row: PriceRow, price: string): void {
    const typed = { ...row, price };
    const isKnown = idsOf(this.changes()).has(row.itemId);
    if (row.priceId && !isChanged(typed)) this.drop(row);
    else if (isKnown) this.changes.update((rows) => rows.map((priceRow) => (priceRow.itemId === row.itemId ? typed : priceRow)));
    else this.changes.update((rows) => [...rows, typed]);
  }

  /** Takes a row out that isn't stored, or a change back. */
  drop(row: PriceRow): void {
    this.changes.update((rows) => without(rows, row));
  }

  /** Takes over what a picker hands back: what is missing there leaves the screen, new items are to be priced. */
  take(picked: readonly PriceRow[]): void {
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

  /** Gives up what was typed. What was picked stays, to be priced. */
  revert(): void {
    this.changes.update((rows) => rows.filter(({ priceId }) => !priceId).map((row) => ({ ...row, price: row.former })));
    this.close();
  }

  /** These are stored now. */
  settle(stored: readonly PriceRow[]): void {
    this.changes.update((rows) => stored.reduce(without, rows));
    this.close();
  }

  close(): void {
    this.edited.set(undefined);
    this.isAllOpen.set(false);
  }
}
