import { withoutTax } from '#rules/money/tax';
import type { FormNames } from '#core/typed/both-changed';
import { text } from '#core/words/text';
import type { PartRecord } from '#backend/catalogue';
import type { StockHistoryEntry, StockItemRequest, StockMaster } from '#backend/stock';
import type { GarageVendor } from '#backend/vendors';
import { round, toNumber } from '#rules/money/rounding';
import { priceWithTax } from '#rules/money/purchase-price';
import { isCorrection } from './corrections';

/** What is known of a part that is in stock. */
export interface StoredStock {
  entry: StockMaster;
  /** Missing until they have been read. */
  movements?: readonly StockHistoryEntry[];
}

/**
 * A stock that somebody typed. Parts are sold and delivered while the form is open, so what counts is by how much it differs from the
 * stock that was seen then. Somebody else's correction isn't added to: both counted the same shelf.
 */
export interface CountedStock {
  typed: string;
  /** Missing for a part that wasn't in stock. */
  seen?: number;
  /** How often the stock had been corrected until then. Missing while the page still asked. */
  corrections?: number;
  /** What was sent and may be stored though no answer came: by how much, and how many such corrections there were before. */
  sent?: { change: number; before: number };
}

/** The stock of one part as it is typed. What is missing is as it is stored. */
export interface StockForm {
  /** What is put into stock. An entry keeps its part. */
  part?: PartRecord;
  stock?: CountedStock;
  alert_threshold: string;
  capacity: string;
  rack_id: string;
  /** Null: from nobody in particular any more. */
  vendor?: GarageVendor | null;
  /** Without tax, and how much that was in percent. */
  purchase_price?: { typed: string; tax: number };
  mrp?: string;
}

export const STOCK_NAMES: FormNames<StockForm> = {
  written: { alert_threshold: text('Min stock'), capacity: text('Max stock'), rack_id: text('Rack ID'), mrp: text('Price') },
  // with tax, other than it is typed
  chosen: { vendor: text('Preferred vendor'), purchase_price: text('Purchase price') },
};

const asText = (value: string | number | null | undefined) => String(value ?? '');

export const stockForm = (entry?: StockMaster): StockForm => ({
  alert_threshold: asText(entry?.alert_threshold),
  capacity: asText(entry?.capacity),
  rack_id: asText(entry?.rack_id),
});

/** What the form holds only once it is typed. */
export const unshownStock = ({ vendor_id, part }: StockMaster) => ({
  vendor: vendor_id,
  purchase_price: part?.purchase_price,
  mrp: part?.mrp,
});

export const stockText = ({ stock }: StockForm, entry?: StockMaster) => stock?.typed ?? asText(entry?.running_stock);

/** All corrections, or those by hand of just one quantity. */
const corrections = (movements: readonly StockHistoryEntry[], change?: number) =>
  movements.filter((movement) => {
    const { modified_by_type, stock_flow, quantity } = movement;
    return change === undefined
      ? isCorrection(movement)
      : modified_by_type === 'MANUAL' && (stock_flow === 'STOCK_IN' ? quantity : -quantity) === change;
  }).length;

/** The stock that was there before is no change, however it came into the field. */
export function countStock({ stock }: StockForm, typed: string, stored?: StoredStock): CountedStock | undefined {
  const first = { seen: stored && (stored.entry.running_stock ?? 0), corrections: stored?.movements && corrections(stored.movements) };
  const counted = { ...first, ...stock, typed };
  return stored && typed === asText(counted.seen) && !counted.sent ? undefined : counted;
}

/** Whether somebody else has corrected the stock since it was seen. */
export const isCorrected = ({ seen, corrections: existing = 0 }: CountedStock, { entry, movements = [] }: StoredStock) =>
  entry.running_stock !== seen && (seen === undefined || corrections(movements) > existing);

/** What is left to correct, now that the stock was read again. Undefined once it is stored, by whomever. */
export function leftToCorrect(stock: CountedStock, stored: StoredStock): CountedStock | undefined {
  const { entry, movements = [] } = stored;
  const { typed, seen = 0, sent } = stock;
  if (sent && corrections(movements, sent.change) > sent.before) {
    const left = { typed, seen: round(seen + sent.change, 3), corrections: (stock.corrections ?? 0) + 1 };
    return left.seen === toNumber(typed) ? undefined : left;
  }
  if (isCorrected(stock, stored) && entry.running_stock === toNumber(typed)) return undefined;
  return entry.running_stock === stock.seen ? { ...stock, corrections: stock.corrections ?? corrections(movements) } : stock;
}

/** The count, to take the place of whatever is stored now. */
export const countAnew = ({ typed }: CountedStock, { entry, movements = [] }: StoredStock): CountedStock => ({
  typed,
  seen: entry.running_stock ?? 0,
  corrections: corrections(movements),
});

/** The count with the correction that is about to be sent: the form keeps it before that. */
export function nextTry(stock: CountedStock, { movements = [] }: StoredStock): CountedStock {
  const change = round(toNumber(stock.typed) - (stock.seen ?? 0), 3);
  return { ...stock, sent: { change, before: corrections(movements, change) } };
}

/** What a part costs without tax, in percent. */
export const netPrice = (price: number | undefined, tax: number) => (price && tax ? round(withoutTax(price, tax)) : price);

export const priceText = ({ purchase_price }: StockForm, part: PartRecord | undefined, tax: number) =>
  purchase_price?.typed ?? asText(netPrice(part?.purchase_price, tax));
export const sellingPriceText = ({ mrp }: StockForm, part: PartRecord | undefined) => mrp ?? asText(part?.mrp);

/** An emptied selling price counts as nothing; of a part that never had one, nobody knows. */
export const sellsBelowCost = (form: StockForm, part: PartRecord | undefined, tax: number) =>
  (form.mrp !== undefined || part?.mrp !== undefined) && toNumber(sellingPriceText(form, part)) < toNumber(priceText(form, part, tax));

export function errorIn(form: StockForm, entry?: StockMaster): { message: string; field: string } | undefined {
  if (!entry && !form.part) return { message: text('Please select part'), field: 'part' };
  const typed = stockText(form, entry);
  const isNumber = typed !== '' && Number.isFinite(Number(typed));
  return isNumber ? undefined : { message: text('Please enter current stock available'), field: 'running_stock' };
}

const amount = (typed: string, change = (value: number) => value) => (typed ? change(toNumber(typed)) : null);

/** A price that stands as it was shown is no change: with the tax on it again, it may be a cent more. */
const enteredPrice = ({ typed, tax }: NonNullable<StockForm['purchase_price']>, { purchase_price }: PartRecord) =>
  typed && toNumber(typed) === netPrice(purchase_price, tax) ? undefined : amount(typed, (price) => round(priceWithTax(price, tax)));

/** What nobody touched in the stock goes back as it is stored at this moment. Of the part only what was typed is sent: it has other pages. */
export function stockRequest(form: StockForm, garage_id: number, entry?: StockMaster): StockItemRequest {
  const part = (entry?.part ?? form.part)!;
  const { purchase_price: price, mrp, stock, vendor, alert_threshold, capacity, rack_id } = form;
  const change = stock && toNumber(stock.typed) - (stock.seen ?? 0);
  return {
    updated_at: entry?.updated_at,
    part_id: part.part_id,
    garage_id,
    type: part.type,
    rack_id,
    active: true,
    running_stock: round((entry?.running_stock ?? 0) + (change ?? 0), 3),
    alert_threshold: amount(alert_threshold, Math.trunc),
    capacity: amount(capacity),
    vendor_id: vendor === undefined ? entry?.vendor_id : (vendor?.garage_vendor_id ?? null),
    purchase_price: price && enteredPrice(price, part),
    mrp: mrp === undefined || mrp === asText(part.mrp) ? undefined : amount(mrp),
  };
}
