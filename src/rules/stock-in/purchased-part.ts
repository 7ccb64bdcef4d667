import type { PartRecord } from '#backend/catalogue';
import type { TaxCategory } from '#backend/lists';
import type { PurchaseOrderItem } from '#backend/purchase-orders';
import type { StockMaster } from '#backend/stock';
import type { PricesBefore, StockPurchase, StockPurchaseItem } from '#backend/stock-in';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { taxRateOf } from '#rules/money/tax';
import type { DiscountedPurchase } from './discount';
import { unitCost, type PriceBasis, type PurchaseTerms } from './pricing';
import type { SoldLine } from './selling-price';

/** A line of a purchase that is being edited. */
export interface PurchasedPart extends SoldLine, DiscountedPurchase {
  part: { part_id: number } & Pick<Partial<PartRecord>, 'part_name' | 'part_number' | 'unit' | 'description' | 'average_purchase_price'>;
  purchaseTax?: TaxCategory;
  sellingTax?: TaxCategory;
  /** Whether the price is the one agreed with the vendor. */
  vendor_specific?: boolean;
  rack_id?: string;
  /** The quantity in stock, without what this purchase added. */
  stock: number;
  /** The quantity on the purchase order. If the user enters more, they have to confirm it once. */
  ordered?: number;
  /** The id of the stored line that is being corrected. */
  stock_purchase_id?: number;
  before?: PricesBefore;
  /** The selling price was changed after this purchase. It only follows the margin again when the user types one. */
  isPricedSince?: boolean;
}

/** The data from which new lines are created. */
export interface LineSources {
  /** Whether the garage pays taxes. Then the prices of its parts include tax, even if this purchase has none. */
  isTaxed: boolean;
  taxes: readonly TaxCategory[];
  /** Undefined if the part was never in stock. */
  stock?: Pick<StockMaster, 'running_stock' | 'rack_id'>;
}

const taxWithId = (id: number | null | undefined, taxes: readonly TaxCategory[]) =>
  taxes.find(({ tax_category_id }) => tax_category_id === id);
/** If the part has no tax category and the garage has only one, that one is used. */
const taxOrOnlyOne = (id: number | null | undefined, taxes: readonly TaxCategory[]) =>
  taxWithId(id, taxes) ?? (taxes.length === 1 ? taxes[0] : undefined);

interface Priced {
  purchase_price?: number | null;
  purchase_tax_category_id?: number | null;
  mrp?: Amount;
  tax_category_id?: number | null;
}
function pricesOf(
  { purchase_price: price, purchase_tax_category_id, mrp, tax_category_id }: Priced,
  basis: PriceBasis,
  { taxes }: Pick<LineSources, 'taxes'>,
) {
  const sold = { sellingPrice: mrp ?? undefined, sellingTax: taxOrOnlyOne(tax_category_id, taxes) };
  return { price, basis, purchaseTax: taxOrOnlyOne(purchase_tax_category_id, taxes), ...sold, soldBefore: sold };
}
const originalPrices = ({ mrp, tax_category_id, purchase_price, purchase_tax_category_id }: Priced = {}): PricesBefore => ({
  mrp_per_quantity_original: toNumber(mrp) || undefined,
  tax_category_id_original: tax_category_id ?? undefined,
  purchase_price_original: purchase_price ?? undefined,
  purchase_tax_category_id_original: purchase_tax_category_id ?? undefined,
});
const shelfOf = ({ stock }: Pick<LineSources, 'stock'>) => ({ stock: stock?.running_stock ?? 0, rack_id: stock?.rack_id });
const partDetails = ({ part_id, part_name, part_number, unit, description, average_purchase_price }: PurchasedPart['part']) => ({
  part_id,
  part_name,
  part_number,
  unit,
  description,
  average_purchase_price,
});

export const fromCatalogue = (part: PurchasedPart['part'] & Priced, sources: LineSources, vendor_specific = false): PurchasedPart => ({
  part: partDetails(part),
  quantity: 1,
  vendor_specific,
  ...pricesOf(part, sources.isTaxed && taxWithId(part.purchase_tax_category_id, sources.taxes) ? 'gross' : 'untaxed', sources),
  ...shelfOf(sources),
  // a price agreed with the vendor isn't the part's regular price
  before: originalPrices(vendor_specific ? { ...part, purchase_price: undefined } : part),
});

/**
 * Creates a line from a purchase order. `master` is the part in the catalogue. Its taxes and selling price are used, because they are more
 * recent than those of the order. If the order had no purchase tax, the line has none, and keeps the price.
 */
export function fromOrder(item: PurchaseOrderItem, master: Partial<PartRecord> | undefined, sources: LineSources): PurchasedPart {
  const { quantity, vendor_specific = false, purchase_tax_category_id } = item;
  const own = { ...master, mrp: master?.mrp && round(master.mrp) };
  const taxes = {
    tax_category_id: master?.tax_category_id ?? item.tax_category_id,
    purchase_tax_category_id: purchase_tax_category_id && (master?.purchase_tax_category_id ?? purchase_tax_category_id),
  };
  const basis = !purchase_tax_category_id ? 'net' : sources.isTaxed ? 'gross' : 'untaxed';
  return {
    part: partDetails(item),
    quantity,
    ordered: quantity,
    vendor_specific,
    ...pricesOf({ ...item, mrp: own.mrp || (item.mrp && round(item.mrp)), ...taxes }, basis, sources),
    ...shelfOf(sources),
    before: originalPrices(own),
  };
}

/**
 * Creates a line to correct a stored one. The purchase price is that of the day of the purchase, and the selling price is the current one.
 * If the purchase had no tax, the line gets the tax of the part, in case tax is switched on. `namesTaxes`: whether the purchase contains
 * which of its lines are taxed.
 */
export function fromStored(
  row: StockPurchase,
  part: PurchasedPart['part'] & Priced,
  sources: Omit<LineSources, 'isTaxed'> & { namesTaxes?: boolean },
): PurchasedPart {
  const { stock_purchase_id, purchase_quantity: quantity, margin, vendor_specific, tax_value } = row;
  const wasTaxed = !!row.purchase_tax_category_id || toNumber(row.tax_amount) > 0;
  // if no line contains a purchase tax, the sales tax was used for both
  const taxOfRow = row.purchase_tax_category_id ?? (sources.namesTaxes ? undefined : row.tax_category_id);
  const purchase_tax_category_id = wasTaxed ? taxOfRow : part.purchase_tax_category_id;
  const sold = { mrp: part.mrp ?? row.mrp_per_quantity, tax_category_id: part.tax_category_id ?? row.tax_category_id };
  const prices = pricesOf({ ...row, purchase_tax_category_id, ...sold }, wasTaxed ? 'gross' : 'net', sources);
  const { purchaseTax, sellingTax } = prices;
  const shelf = shelfOf(sources);
  return {
    part: partDetails(part),
    stock_purchase_id,
    quantity,
    margin,
    vendor_specific,
    ...prices,
    purchaseTax: purchaseTax && { ...purchaseTax, total_value: tax_value ?? purchaseTax.total_value },
    ...shelf,
    stock: round(shelf.stock - quantity, 3),
    isPricedSince: toNumber(sold.mrp) !== toNumber(row.mrp_per_quantity),
    before: originalPrices({ mrp: sold.mrp, tax_category_id: sellingTax?.tax_category_id }),
  };
}

const TYPED = ['quantity', 'price', 'purchaseTax', 'sellingPrice', 'sellingTax', 'margin', 'priceBefore', 'discount'] as const;
/** Whether the user hasn't changed the line since it was loaded. */
export const isUnchanged = (line: PurchasedPart, loaded: PurchasedPart) =>
  line.part.part_id === loaded.part.part_id && TYPED.every((name) => JSON.stringify(line[name]) === JSON.stringify(loaded[name]));

/** Updates the selling price of a line from a draft to the current one, unless the user has changed it. */
export function withCurrentPrice(line: PurchasedPart, { mrp }: PartRecord): PurchasedPart {
  if (!mrp || toNumber(line.sellingPrice) !== line.before?.mrp_per_quantity_original) return line;
  const soldBefore = { ...line.soldBefore, sellingPrice: mrp };
  return { ...line, sellingPrice: mrp, soldBefore, before: { ...line.before, mrp_per_quantity_original: mrp } };
}

/** The request for a line. Without a selling price, the part keeps its own. */
export function purchaseItem(line: PurchasedPart, terms: PurchaseTerms & { hasMargins: boolean }): StockPurchaseItem {
  const { part, vendor_specific = false, stock_purchase_id, margin, purchaseTax, sellingTax } = line;
  const quantity = toNumber(line.quantity);
  const taxed = terms.isTaxed ? purchaseTax : undefined;
  // a page without margins keeps the loaded margin, unless the user has changed the selling price
  const hasMargin = terms.hasMargins || toNumber(line.sellingPrice) === toNumber(line.soldBefore?.sellingPrice);
  return {
    part_id: part.part_id,
    vendor_specific,
    stock_purchase_id,
    purchase_quantity: quantity,
    purchase_quantity_original: line.ordered ?? quantity,
    purchase_price: unitCost(line, terms),
    purchase_tax_category_id: taxed?.tax_category_id ?? null,
    tax_value: taxed ? taxRateOf(taxed) : null,
    mrp_per_quantity: toNumber(line.sellingPrice) || undefined,
    tax_category_id: sellingTax?.tax_category_id,
    ...line.before,
    margin: !hasMargin || margin === undefined || margin === null || margin === '' ? null : toNumber(margin),
  };
}
