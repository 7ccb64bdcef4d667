import type * as app from '#backend/stock';
import { round } from '#rules/money/rounding';
import { isIssued } from '#rules/orders/allowed';
import { partFilters } from './catalogue';
import { acrossGroup, creates, list, page, type Requests } from './engine/answers';
import { add, change, find, idList, once, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, where, type Filter, type Filters } from './engine/filters';
import { search } from './engine/search';
import { defineRecord, number, texts, type StoresAll } from './engine/records';
import { hoursBetween } from './engine/times';
import { branches } from './garages';
import { sum } from './money';
import { bookedFor, takenParts, withGarage } from './order-stock';
import { storeMaster } from './master-history';
import { handovers } from './part-issue';
import { Part, partAt, partView } from './records/catalogue';
import { ofOrder } from './records/order-view';
import { OPEN, Order, ordersIn } from './records/orders';
import { move, Movement, StockEntry, stockOf } from './stock-entries';

export const LostSale = defineRecord(
  'lost sale',
  'lost_sale_id',
  { ...texts('part_name customer_name mobile_number reason'), part_id: number },
  {},
  ['part_name'],
) satisfies StoresAll<app.LostSale>;

const partsOf = (call: Call) => once(call, 'parts', () => new Map(search(Part)(call).map((part) => [part.part_id, part])));

/** Filters stock entries with the filters of the parts catalogue. */
const ofPart =
  (key: string): Filter<StockEntry> =>
  (input, call) => {
    const parts = partsOf(call);
    const matches = partFilters[key]!(input, call);
    return ({ part_id }) => matches(parts.get(part_id!)!);
  };

const isLow = ({ running_stock = 0, alert_threshold }: StockEntry) => !!alert_threshold && running_stock < alert_threshold;
const stockFilters: Filters<StockEntry> = {
  is_below_threshold: where((entry, input) => input !== 'true' || isLow(entry)),
  is_out_of_stock: where(({ running_stock = 0 }, input) => input !== 'true' || running_stock < 1),
  part_ids: (input) => {
    const ids = new Set(idList(input));
    return ({ part_id }) => ids.has(part_id!);
  },
  vendor_id: among('vendor_id'),
  search_string: ofPart('part_name'),
  model_ids: ofPart('model_id'),
  brand_ids: ofPart('brand_id'),
  category_name: ofPart('category_name'),
  manufacturer_ids: ofPart('manufacturer_ids'),
  include_generic_parts: ofPart('include_generic_parts'),
};
const findEntries = search(StockEntry, stockFilters);

function sorted(call: Call): StockEntry[] {
  const { inventory_sort_by, sort_isDescending } = call.query;
  if (!inventory_sort_by) return findEntries(call);
  const direction = sort_isDescending === 'true' ? -1 : 1;
  const rank = ({ running_stock = 0, updated_at, created_at = '' }: StockEntry) =>
    inventory_sort_by === 'INVENTORY_COUNT' ? running_stock : Date.parse(`${updated_at ?? created_at}Z`);
  return findEntries(call).sort((a, b) => direction * (rank(a) - rank(b)));
}

export const stockView = (entry: StockEntry, call: Call) => ({ ...entry, part: partView(call.store.get(Part, entry.part_id!)!, call) });

/** Parts without a stock entry, which users can add to the inventory. */
function notInStock(call: Call): Part[] {
  const stockedIds = new Set(search(StockEntry)(call).map(({ part_id }) => part_id));
  return search(Part, { search_string: partFilters['part_name']! })(call).filter(
    ({ part_id, active }) => active !== false && !stockedIds.has(part_id),
  );
}

/** Updates the part's prices, which users can change together with its stock. */
function changePrices(call: Call, details: Part) {
  const { mrp, purchase_price } = { ...details, ...Part.read(call.body) };
  if (mrp !== details.mrp || purchase_price !== details.purchase_price) storeMaster(call, Part, partView, { mrp, purchase_price }, details);
}

function createEntry(call: Call) {
  const input = StockEntry.read(call.body);
  const details = find(call, Part, input.part_id);
  const { part_id } = details;
  if (stockOf(call, part_id)) throw new Refusal('This part is already in the inventory');
  changePrices(call, details);
  const entry = add(call, StockEntry, { active: true, ...input, running_stock: 0 });
  move(call, part_id, input.running_stock ?? 0, { modified_by_type: 'MANUAL' });
  return stockView(find(call, StockEntry, entry.stock_master_id), call);
}

function updateEntry(call: Call) {
  const stored = find(call, StockEntry, call.params['id']);
  const { running_stock = stored.running_stock ?? 0, part_id: _part, ...changes } = StockEntry.read(call.body);
  const details = find(call, Part, stored.part_id);
  changePrices(call, details);
  change(call, StockEntry, stored, changes);
  move(call, details.part_id, running_stock - (stored.running_stock ?? 0), { modified_by_type: 'MANUAL' });
  return stockView(find(call, StockEntry, stored.stock_master_id), call);
}

function historyEntry({ quantity = 0, order_id = 0, created_at: date, ...entry }: Movement, call: Call) {
  const { external_order_id, order_status } = call.store.get(Order, order_id) ?? {};
  // clients show each movement of a cancelled order as "-1 / +1", which is wrong if the order gave back more than was booked off for it
  const isEven = order_status !== 'CANCELLED' || !bookedFor(call, { order_id }, entry.part_id!);
  return {
    ...entry,
    date,
    stock_flow: quantity < 0 ? 'STOCK_OUT' : 'STOCK_IN',
    quantity: Math.abs(quantity),
    reference_number: external_order_id?.toString(),
    order_status: isEven ? order_status : undefined,
  };
}

function summary(call: Call) {
  const parts = partsOf(call);
  const entries = search(StockEntry)(call);
  const worth = (rows: { part_id?: number; quantity?: number }[]) =>
    round(sum(rows.map(({ part_id, quantity = 0 }) => quantity * (parts.get(part_id!)?.purchase_price ?? 0))));
  const inStock = entries.map(({ part_id, running_stock: quantity }) => ({ part_id, quantity }));
  const atWork = ordersIn(call, ...OPEN)
    .filter(({ invoice_id }) => !invoice_id)
    .flatMap((item) => [...takenParts(item, isIssued(withGarage(call, item)))].map(([part_id, quantity]) => ({ part_id, quantity })));
  return {
    total_parts: entries.length,
    total_stock_quantity: sum(inStock.map(({ quantity }) => quantity)),
    total_stock_value: worth(inStock),
    total_non_invoiced_stock_quantity: sum(atWork.map(({ quantity }) => quantity)),
    total_non_invoiced_stock_price: worth(atWork),
  };
}

/** The stock of the same part at other branches. */
function atBranches(call: Call) {
  const part = find(call, Part, call.query['part_id']);
  return branches(call).flatMap((branch) => {
    const counterpart = partAt(call, branch.garage_id, part);
    const entry = counterpart && stockOf({ ...call, garage_ids: [branch.garage_id] }, counterpart.part_id);
    return entry ? [{ garage: branch, stock_master_response: stockView(entry, call) }] : [];
  });
}

export const stock: Requests = {
  // branches that request parts from another one can see its stock
  'GET oms/stock/v2': acrossGroup(page('stock_master_response_list', sorted, stockView, 100)),
  'GET oms/stock': list(findEntries, stockView),
  'GET oms/stock/summary': summary,
  'GET oms/stock/not_available/part': page('part_response_list', notInStock, partView),
  'GET oms/stock_outflow/history': list((call) => {
    const { garage_id, part_id } = find(call, Part, call.query['part_id']);
    return call.store.all(Movement, { garage_id, part_id }).sort((a, b) => hoursBetween(a.created_at!, b.created_at!));
  }, historyEntry),
  'GET oms/stock_outflow/order_history': ofOrder(handovers, ({ query }) => query['order_id']),
  'POST oms/stock': createEntry,
  'PUT oms/stock/:id': updateEntry,
  'POST oms/lost_sale': creates(LostSale),
  'GET oms/stock/garage/:g/group/:group_id': acrossGroup(list(atBranches)),
};
