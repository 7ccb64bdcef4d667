import { maySeePurchasePrices } from '#core/session/roles';
import { round } from '#rules/money/rounding';
import { withTax } from '#rules/money/tax';
import { storeMaster } from '../master-history';
import { add, change, type Call } from '../engine/call';
import { search } from '../engine/search';
import { Part, partView } from '../records/catalogue';
import { move, StockEntry, stockOf } from '../stock-entries';
import { amount, code, number, RowError, tableOf, text, word, type RowImporter } from './columns';
import { findOrAddCategory, findOrAddManufacturer, NEW_MASTER, changedValues, taxNameOf, findTax } from './names';
import { checkMay } from './rights';
import { MasterFinder } from './master-finder';

const NUMBER = code('Part number');
const NAME = word('Part name');
const COST = amount('Purchase price');
const PRICE = amount('Selling price');

const PARTS = {
  part_number: NUMBER,
  part_name: NAME,
  type: word('Type'),
  part_barcode: code('Barcode'),
  sku: code('SKU'),
  hsn: code('HSN'),
  unit: word('Unit'),
  component_category: word('Category'),
  manufacturer: word('Manufacturer'),
  description: text('Description'),
  purchase_price: COST,
  purchase_tax: word('Purchase tax'),
  mrp: PRICE,
  selling_tax: word('Selling tax'),
};
const TYRES = {
  size: word('Size'),
  pattern: word('Pattern'),
  manufacturing_year: word('Manufacturing date'),
  expire_year: word('Expiry date'),
};
const STOCK = {
  // below 0 if a part was sold before its delivery was entered
  running_stock: number('Current stock'),
  /** The stock when the file was exported. It shows whether `running_stock` is a new count or only the old value. */
  exported_stock: number('Stock when exported'),
  alert_threshold: amount('Minimum stock'),
  capacity: amount('Maximum stock'),
  rack_id: word('Rack'),
};
/** Files of parts may also contain their stock. */
export const partColumns = { ...PARTS, ...TYRES, ...STOCK };
export const keysOfPart = { part_number: NUMBER, part_name: NAME };

export const activeParts = (call: Call) => search(Part)(call).filter(({ active }) => active !== false);
export const partFinder = (call: Call) => new MasterFinder<Part>(activeParts(call), 'part_number', 'part_name', keysOfPart);

/** If a part has a margin, its selling price follows from it. If the file contains another selling price, the margin is removed. */
function priceByMargin(stored: Part, { purchase_price = stored.purchase_price, mrp }: Partial<Part>): Partial<Part> {
  if (!stored.margin) return {};
  const byMargin = round(withTax(purchase_price ?? 0, stored.margin));
  return mrp === undefined ? { mrp: byMargin } : mrp === byMargin ? {} : { margin: undefined };
}

/** Returns a function that stores a row as a part. */
export function partImporter(call: Call, defaultType: string): RowImporter<typeof partColumns> {
  const parts = partFinder(call);
  return (row, typed) => {
    const { running_stock, exported_stock, ...filledIn } = typed;
    const newCount = running_stock === exported_stock ? undefined : running_stock;
    if (newCount === undefined && !Object.keys(filledIn).length) return;

    const existing = parts.find(row.part_number, row.part_name);
    if (!existing) parts.checkNew(row, typed);
    const {
      manufacturer: maker,
      purchase_tax,
      selling_tax,
      running_stock: _count,
      exported_stock: _exported,
      alert_threshold,
      capacity,
      rack_id,
      ...own
    } = existing ? typed : row;
    const type = own.type?.toUpperCase() ?? (existing ? existing.type : defaultType);
    if (type && !['PART', 'BATTERY', 'TYRE'].includes(type)) throw new RowError(PARTS.type.label, 'UNKNOWN');

    const input: Partial<Part> = { ...own, type };
    if (selling_tax) {
      const tax = findTax(call, PARTS.selling_tax, selling_tax, existing?.tax_category_id);
      input.tax_category_id = tax?.tax_category_id;
      if (tax?.hsn_or_sac && tax.tax_category_id !== existing?.tax_category_id && !row.hsn) input.hsn = tax.hsn_or_sac;
    }
    if (purchase_tax) {
      const tax = findTax(call, PARTS.purchase_tax, purchase_tax, existing?.purchase_tax_category_id);
      input.purchase_tax_category_id = tax?.tax_category_id;
    }
    if (own.component_category) input.component_category = findOrAddCategory(call, 'PART', own.component_category);
    if (maker) input.manufacturer_id = findOrAddManufacturer(call, maker);

    const changes = existing ? changedValues(input, existing) : input;
    // tyres and batteries have their name in two members
    if (type !== 'PART' && changes.part_name) changes.non_spare_name = changes.part_name;
    const shelf = shelfChanges(call, existing, { alert_threshold, capacity, rack_id }, newCount);
    const isOutdated = exported_stock !== undefined && exported_stock !== (shelf?.entry?.running_stock ?? 0);
    if (shelf?.difference && isOutdated) throw new RowError(STOCK.running_stock.label, 'OUTDATED');
    if (existing && Object.keys(changes).length) checkMay(call, 'PUT oms/part/:id', NAME.label);
    if (shelf) checkMay(call, shelf.entry ? 'PUT oms/stock/:id' : 'POST oms/stock', STOCK.running_stock.label);

    // an exported file contains the selling price. If the user hasn't changed it, it stays, whatever the margin is
    const keepsPrice = row.mrp !== undefined && Object.keys(typed).length < Object.keys(row).length;
    const stored = existing
      ? changePart(call, existing, changes, keepsPrice)
      : storeMaster(call, Part, partView, { ...NEW_MASTER, ...changes });
    parts.put(stored, existing);
    if (shelf) fillShelf(call, stored.part_id, shelf);
    const isRecalculated = existing && !('mrp' in changes) && stored.mrp !== existing.mrp;
    return isRecalculated ? { part_name: stored.part_name, from: existing.mrp, to: stored.mrp } : undefined;
  };
}

function changePart(call: Call, stored: Part, changes: Partial<Part>, keepsPrice: boolean): Part {
  if (!Object.keys(changes).length) return stored;
  const isPriced = 'mrp' in changes || ('purchase_price' in changes && !keepsPrice);
  return storeMaster(call, Part, partView, { ...changes, ...(isPriced && priceByMargin(stored, changes)) }, stored);
}

interface ShelfChanges {
  entry: StockEntry | undefined;
  changes: Partial<StockEntry>;
  difference: number;
}

/** Returns undefined if the row doesn't change the stock entry. */
function shelfChanges(call: Call, existing: Part | undefined, values: Partial<StockEntry>, newCount?: number): ShelfChanges | undefined {
  const entry = existing && stockOf(call, existing.part_id);
  const present = entry?.running_stock ?? 0;
  const changes = changedValues(Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined)), entry ?? {});
  const difference = (newCount ?? present) - present;
  const isNew = !entry && newCount !== undefined;
  return isNew || difference || Object.keys(changes).length ? { entry, changes, difference } : undefined;
}

function fillShelf(call: Call, part_id: number, { entry, changes, difference }: ShelfChanges): void {
  if (entry) change(call, StockEntry, entry, changes);
  else add(call, StockEntry, { active: true, part_id, ...changes, running_stock: 0 });
  move(call, part_id, difference, { modified_by_type: 'CSV_UPLOAD' });
}

/** Leaves out the purchase price if the user may not see it. An upload without this column doesn't change the stored prices. */
export function visibleTo<C extends { purchase_price: unknown }>({ user }: Call, columns: C): C | Omit<C, 'purchase_price'> {
  const { purchase_price: _cost, ...others } = columns;
  return maySeePurchasePrices(user) ? columns : others;
}

/** A file of the garage's parts or tyres without their stock, which users can edit and upload again. */
export function partsTable(call: Call, type: 'PART' | 'TYRE'): string {
  const isTyre = type === 'TYRE';
  const rows = activeParts(call)
    .filter((activePart) => (activePart.type === 'TYRE') === isTyre)
    .map((activePart) => ({
      ...activePart,
      manufacturer: partView(activePart, call).part_manufacturer?.manufacturer_name,
      purchase_tax: taxNameOf(call, activePart.purchase_tax_category_id),
      selling_tax: taxNameOf(call, activePart.tax_category_id),
    }));
  return tableOf(visibleTo(call, isTyre ? { ...PARTS, ...TYRES } : PARTS), rows);
}

/** A file of the parts in stock, in which users can enter counts and prices. */
export function stockTable(call: Call, type?: string): string {
  const entries = new Map(search(StockEntry)(call).map((entry) => [entry.part_id, entry]));
  const rows = activeParts(call)
    .filter((activePart) => entries.has(activePart.part_id) && (!type || (activePart.type === 'TYRE') === (type === 'TYRE')))
    .map((activePart) => ({
      ...activePart,
      ...entries.get(activePart.part_id),
      exported_stock: entries.get(activePart.part_id)!.running_stock,
    }));
  const columns = visibleTo(call, { ...keysOfPart, purchase_price: COST, mrp: PRICE, ...STOCK });
  const { running_stock: _count, exported_stock: _exported, ...others } = columns;
  return tableOf(columns, rows, others);
}
