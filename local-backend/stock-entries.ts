import type * as app from '#backend/stock';
import { round } from '#rules/money/rounding';
import { add, change, type Call } from './engine/call';
import { flag, ignored, defineRecord, numbers, text, texts, type RecordOf, type StoresAll } from './engine/records';

/** A garage's stock of a part. */
export const StockEntry = defineRecord('stock entry', 'stock_master_id', {
  ...numbers('part_id capacity alert_threshold running_stock vendor_id'),
  rack_id: text,
  active: flag,
  // stored with the part
  ...ignored('type'),
}) satisfies StoresAll<Omit<app.StockItemRequest, 'mrp' | 'purchase_price'>>;
export type StockEntry = RecordOf<typeof StockEntry>;

/** A change of stock: above 0 for parts that arrived, below 0 for parts that left. */
export const Movement = defineRecord(
  'stock movement',
  'id',
  {},
  { ...numbers('part_id order_id quantity purchase_price'), ...texts('modified_by_type branch_name vendor_name') },
);
export type Movement = RecordOf<typeof Movement>;

export const stockOf = (call: Call, part_id: number | undefined) =>
  call.store.all(StockEntry, { garage_id: call.garage_ids[0], part_id: part_id ?? 0 })[0];

/**
 * Changes the stock of a part. All changes have to use this function. Without a stock entry nothing happens, until the first delivery
 * creates one (`beginStock`).
 */
export function move(call: Call, part_id: number, unrounded: number, details: Partial<Movement>): void {
  const entry = stockOf(call, part_id);
  const quantity = round(unrounded, 3);
  if (!quantity || !entry) return;
  change(call, StockEntry, entry, { running_stock: round((entry.running_stock ?? 0) + quantity, 3) });
  add(call, Movement, { ...details, part_id, quantity });
}
