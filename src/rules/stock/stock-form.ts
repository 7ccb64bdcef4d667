import { withoutTax } from '#rules/money/tax';
import type { FieldLabels } from '#core/typed/describe-conflicts';
import { text } from '#core/words/text';
import type { PartRecord } from '#backend/catalogue';
import type { StockHistoryEntry, StockItemRequest, StockMaster } from '#backend/stock';
import type { GarageVendor } from '#backend/vendors';
import { round, toNumber } from '#rules/money/rounding';
import { priceWithTax } from '#rules/money/purchase-price';
import { isCorrection } from './corrections';

/** What is stored about the stock of a part. */
export interface StoredStock {
  entry: StockMaster;
  /** Undefined until they are loaded. */
  movements?: readonly StockHistoryEntry[];
}

/**
 * A stock that the user has counted and typed. Parts are sold and delivered while the form is open, so the difference to the stock that was
 * shown is applied, not the number itself. If a colleague has corrected the stock meanwhile, the difference isn't added to that, because
 * both have counted the same parts.
 */
export interface CountedStock {
  typed: string;
  /** The stock that was shown when the user typed. Undefined if the part wasn't in stock. */
  seen?: number;
  /** How often the stock had been corrected by then. Undefined if that wasn't loaded yet. */
  corrections?: number;
  /**
   * The correction in a request without a response, which may be stored: its quantity, and how many corrections with this quantity there
   * were before.
   */
  sent?: { change: number; before: number };
}

/** The form for the stock of a part. Undefined members stay as they are stored. */
export interface StockForm {
  /** The part that is added to the stock. It can't be changed for an existing entry. */
  part?: PartRecord;
  stock?: CountedStock;
  alert_threshold: string;
  capacity: string;
  rack_id: string;
  /** Null if the user has cleared the preferred vendor. */
  vendor?: GarageVendor | null;
  /** The typed price without tax, and the tax in percent. */
  purchase_price?: { typed: string; tax: number };
  mrp?: string;
}

export const STOCK_NAMES: FieldLabels<StockForm> = {
  withValue: { alert_threshold: text('Min stock'), capacity: text('Max stock'), rack_id: text('Rack ID'), mrp: text('Price') },
  // not in `withValue`, because the stored price includes tax and the typed one doesn't
  withoutValue: { vendor: text('Preferred vendor'), purchase_price: text('Purchase price') },
};

const asText = (value: string | number | null | undefined) => String(value ?? '');

export const stockForm = (entry?: StockMaster): StockForm => ({
  alert_threshold: asText(entry?.alert_threshold),
  capacity: asText(entry?.capacity),
  rack_id: asText(entry?.rack_id),
});

/** The stored values of those members that the form only contains after the user has changed them. */
export const unshownStock = ({ vendor_id, part }: StockMaster) => ({
  vendor: vendor_id,
  purchase_price: part?.purchase_price,
  mrp: part?.mrp,
});

export const stockText = ({ stock }: StockForm, entry?: StockMaster) => stock?.typed ?? asText(entry?.running_stock);

/** The number of all corrections, or of manual ones with exactly this quantity. */
const corrections = (movements: readonly StockHistoryEntry[], change?: number) =>
  movements.filter((movement) => {
    const { modified_by_type, stock_flow, quantity } = movement;
    return change === undefined
      ? isCorrection(movement)
      : modified_by_type === 'MANUAL' && (stock_flow === 'STOCK_IN' ? quantity : -quantity) === change;
  }).length;

/** Returns the typed stock. Undefined if it is the stock that was shown, because that isn't a change. */
export function countStock({ stock }: StockForm, typed: string, stored?: StoredStock): CountedStock | undefined {
  const first = { seen: stored && (stored.entry.running_stock ?? 0), corrections: stored?.movements && corrections(stored.movements) };
  const counted = { ...first, ...stock, typed };
  return stored && typed === asText(counted.seen) && !counted.sent ? undefined : counted;
}

/** Whether a colleague has corrected the stock since it was shown. */
export const isCorrected = ({ seen, corrections: previous = 0 }: CountedStock, { entry, movements = [] }: StoredStock) =>
  entry.running_stock !== seen && (seen === undefined || corrections(movements) > previous);

/**
 * What remains to be corrected after the stock was loaded again. Undefined if the stock is already correct, whether by this user or a
 * colleague.
 */
export function remainingCorrection(stock: CountedStock, stored: StoredStock): CountedStock | undefined {
  const { entry, movements = [] } = stored;
  const { typed, seen = 0, sent } = stock;
  if (sent && corrections(movements, sent.change) > sent.before) {
    const remaining = { typed, seen: round(seen + sent.change, 3), corrections: (stock.corrections ?? 0) + 1 };
    return remaining.seen === toNumber(typed) ? undefined : remaining;
  }
  if (isCorrected(stock, stored) && entry.running_stock === toNumber(typed)) return undefined;
  return entry.running_stock === stock.seen ? { ...stock, corrections: stock.corrections ?? corrections(movements) } : stock;
}

/** The typed stock, to replace whatever is stored now. */
export const recountStock = ({ typed }: CountedStock, { entry, movements = [] }: StoredStock): CountedStock => ({
  typed,
  seen: entry.running_stock ?? 0,
  corrections: corrections(movements),
});

/** Adds the correction that is about to be sent. The form has to store this before the request, in case there is no response. */
export function withSentCorrection(stock: CountedStock, { movements = [] }: StoredStock): CountedStock {
  const change = round(toNumber(stock.typed) - (stock.seen ?? 0), 3);
  return { ...stock, sent: { change, before: corrections(movements, change) } };
}

/** The price without tax. `tax` is in percent. */
export const netPrice = (price: number | undefined, tax: number) => (price && tax ? round(withoutTax(price, tax)) : price);

export const priceText = ({ purchase_price }: StockForm, part: PartRecord | undefined, tax: number) =>
  purchase_price?.typed ?? asText(netPrice(part?.purchase_price, tax));
export const sellingPriceText = ({ mrp }: StockForm, part: PartRecord | undefined) => mrp ?? asText(part?.mrp);

/** An empty selling price counts as 0. If the part never had one, there is no warning. */
export const sellsBelowCost = (form: StockForm, part: PartRecord | undefined, tax: number) =>
  (form.mrp !== undefined || part?.mrp !== undefined) && toNumber(sellingPriceText(form, part)) < toNumber(priceText(form, part, tax));

export function errorIn(form: StockForm, entry?: StockMaster): { message: string; field: string } | undefined {
  if (!entry && !form.part) return { message: text('Please select part'), field: 'part' };
  const typed = stockText(form, entry);
  const isNumber = typed !== '' && Number.isFinite(Number(typed));
  return isNumber ? undefined : { message: text('Please enter current stock available'), field: 'running_stock' };
}

const amount = (typed: string, change = (value: number) => value) => (typed ? change(toNumber(typed)) : null);

/** If the typed price is the one that was shown, it isn't sent, because adding the tax again could change it by a cent. */
const enteredPrice = ({ typed, tax }: NonNullable<StockForm['purchase_price']>, { purchase_price }: PartRecord) =>
  typed && toNumber(typed) === netPrice(purchase_price, tax) ? undefined : amount(typed, (price) => round(priceWithTax(price, tax)));

/**
 * The request that saves the form. Unchanged members of the stock are sent as they are stored now. Of the part, only changed members are
 * sent, because it is also edited on other pages.
 */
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
