import { round } from '../src/domain/money/rounding';
import { creates, list, nothing, page, unavailable, type Requests } from './engine/answers';
import { add, change, type Call } from './engine/call';
import { flag, kind, number, numbers, text, texts, type RecordOf } from './engine/records';

const lostSale = kind('lost sale', 'lost_sale_id', { ...texts('part_name customer_name mobile_number reason'), part_id: number });

/** What a garage has of a part. */
export const stockEntry = kind('stock entry', 'stock_master_id', {
  ...numbers('part_id capacity alert_threshold running_stock vendor_id'),
  rack_id: text,
  active: flag,
});

/** Parts that came (above 0) or went. */
const movement = kind('stock movement', 'id', {}, { ...numbers('part_id order_id quantity'), modified_by_type: text });
type Movement = RecordOf<typeof movement>;

export const stockOf = (call: Call, part_id: number | undefined) =>
  call.store.all(stockEntry, { garage_id: call.garage_ids[0], part_id: part_id ?? 0 })[0];

/** The one way in which stock changes. Parts that the garage keeps no stock of come and go unseen. */
export function move(call: Call, part_id: number, quantity: number, why: Partial<Movement>): void {
  const entry = stockOf(call, part_id);
  if (!quantity || !entry) return;
  change(call, stockEntry, entry, { running_stock: round((entry.running_stock ?? 0) + quantity, 3) });
  add(call, movement, { ...why, part_id, quantity });
}

export const stock = (): Requests => ({
  'GET oms/stock/v2': page('stock_master_response_list'),
  'GET oms/stock': list(),
  'GET oms/stock/summary': nothing,
  'GET oms/stock/not_available/part': page('part_response_list'),
  'GET oms/stock_outflow/history': list(),
  'GET oms/stock_outflow/order_history': list(),
  'POST oms/stock': unavailable,
  'PUT oms/stock/:id': unavailable,
  'POST oms/lost_sale': creates(lostSale),
  'GET oms/stock/garage/:g/group/:group_id': list(),
});
