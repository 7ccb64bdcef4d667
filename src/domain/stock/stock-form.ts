import { text } from '../../app/core/translation';
import type { PartRecord } from '../../backend/catalogue';
import type { StockHistoryEntry, StockItemRequest, StockMaster } from '../../backend/stock';
import type { GarageVendor } from '../../backend/vendors';
import { round, toNumber } from '../money/rounding';
import { withoutTax, withTax } from '../money/tax';

/**
 * A stock that somebody typed. Parts come and go while the form is open, so what counts is by how much it differs from the stock that was
 * seen then.
 */
export interface CountedStock {
  typed: string;
  seen: number;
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

const asText = (value: string | number | null | undefined) => String(value ?? '');

export const stockForm = (entry?: StockMaster): StockForm => ({
  alert_threshold: asText(entry?.alert_threshold),
  capacity: asText(entry?.capacity),
  rack_id: asText(entry?.rack_id),
});

export const stockText = ({ stock }: StockForm, entry?: StockMaster) => stock?.typed ?? asText(entry?.running_stock);

/** The stock that was there before is no change, however it came into the field. */
export function countStock({ stock }: StockForm, typed: string, entry?: StockMaster): CountedStock | undefined {
  const seen = stock?.seen ?? entry?.running_stock ?? 0;
  return entry && typed === asText(seen) && !stock?.sent ? undefined : { ...stock, typed, seen };
}

/** Corrections by hand of just this quantity. */
const corrections = (movements: readonly StockHistoryEntry[], change: number) =>
  movements.filter(
    ({ modified_by_type, stock_flow, quantity }) =>
      modified_by_type === 'MANUAL' && (stock_flow === 'STOCK_IN' ? quantity : -quantity) === change,
  ).length;

/** What is left to correct, now that a former try may turn out to be stored. To be kept in the form before it is sent. */
export function nextTry(
  { typed, seen, sent }: CountedStock,
  movements: readonly StockHistoryEntry[],
): CountedStock & Required<Pick<CountedStock, 'sent'>> {
  const stored = sent && corrections(movements, sent.change) > sent.before ? sent.change : 0;
  const now = round(seen + stored, 3);
  const change = round(toNumber(typed) - now, 3);
  return { typed, seen: now, sent: { change, before: corrections(movements, change) } };
}

/** What a part costs without tax, in percent. */
export const netPrice = (price: number | undefined, tax: number) => (price && tax ? round(withoutTax(price, tax)) : price);

export const priceText = ({ purchase_price }: StockForm, part: PartRecord | undefined, tax: number) =>
  purchase_price?.typed ?? asText(netPrice(part?.purchase_price, tax));
export const sellingPriceText = ({ mrp }: StockForm, part: PartRecord | undefined) => mrp ?? asText(part?.mrp);

/** An emptied selling price counts as nothing; of a part that never had one, nobody knows. */
export const sellsBelowCost = (form: StockForm, part: PartRecord | undefined, tax: number) =>
  (form.mrp !== undefined || part?.mrp !== undefined) && toNumber(sellingPriceText(form, part)) < toNumber(priceText(form, part, tax));

export function faultIn(form: StockForm, entry?: StockMaster): { message: string; field: string } | undefined {
  if (!entry && !form.part) return { message: text('Please select part'), field: 'part' };
  const typed = stockText(form, entry);
  const isNumber = typed !== '' && Number.isFinite(Number(typed));
  return isNumber ? undefined : { message: text('Please enter current stock available'), field: 'running_stock' };
}

const amount = (typed: string, change = (value: number) => value) => (typed ? change(toNumber(typed)) : null);

/** What nobody touched goes back as it is stored at this moment. */
export function stockRequest(form: StockForm, garage_id: number, entry?: StockMaster): StockItemRequest {
  const part = (entry?.part ?? form.part)!;
  const { part_id, type, average_purchase_price, sku, unit, non_spare_name, size, pattern, manufacturing_year, expire_year } = part;
  const { purchase_price: price, mrp, stock, vendor, alert_threshold, capacity, rack_id } = form;
  const change = stock && toNumber(stock.typed) - stock.seen;
  return {
    ...{ part_id, garage_id, type, average_purchase_price, sku, unit, rack_id, active: true },
    ...(type === 'TYRE' && { non_spare_name, size, pattern, manufacturing_year, expire_year }),
    running_stock: round((entry?.running_stock ?? 0) + (change ?? 0), 3),
    alert_threshold: amount(alert_threshold, Math.trunc),
    capacity: amount(capacity),
    vendor_id: vendor === undefined ? entry?.vendor_id : (vendor?.garage_vendor_id ?? null),
    purchase_price: price ? amount(price.typed, (typed) => round(withTax(typed, price.tax))) : part.purchase_price,
    mrp: mrp === undefined ? part.mrp : amount(mrp),
  };
}
