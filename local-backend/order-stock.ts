import { round } from '#rules/money/rounding';
import { isIssued } from '#rules/orders/allowed';
import { returnedQuantities } from '#rules/orders/returned';
import { Garage } from './engine/accounts';
import { add, zoneOf, type Call } from './engine/call';
import { NamingRefusal } from './engine/errors';
import { findBy } from './engine/search';
import { bound, utcToLocal } from './engine/times';
import { sum } from './money';
import { BILLED_AT, billedAt, Invoice } from './records/invoices';
import { cancellationOf, OPEN, Order, OrderReturn, OrderStep, ordersIn, type PartLine } from './records/orders';
import { move, Movement, StockEntry, stockOf } from './stock-entries';

/** An order with its garage, whose settings say whether parts are issued one by one. */
export const withGarage = ({ store }: Call, order: Order) => ({ order, garage: store.get(Garage, order.garage_id!)! });

/** The quantities that an order has taken from the shelf, by part. `onlyIssued`: for garages that issue parts one by one. */
export function takenParts(order: Order, onlyIssued: boolean): Map<number, number> {
  const parts = new Map<number, number>();
  if (order.order_status === 'CANCELLED') return parts;
  for (const { part_id = 0, quantity = 0, part_stock_status } of order.parts_break_up ?? [])
    if (!onlyIssued || part_stock_status === 'ISSUED') parts.set(part_id, (parts.get(part_id) ?? 0) + quantity);
  return parts;
}

/**
 * Like `takenParts`, without returned items, which are on the shelf again. If a part has two lines, one of them may never have left the
 * shelf.
 */
export function stillOut(call: Call, order: Order): Map<number, number> {
  const lines = order.parts_break_up ?? [];
  const returned = call.store.all(OrderReturn, { parent_order_id: order.order_id }).flatMap(({ parts_break_up = [] }) => parts_break_up);
  const counts = returnedQuantities(lines, returned);
  const parts_break_up = lines.map((line, index) => ({ ...line, quantity: round((line.quantity ?? 0) - counts[index]!, 4) }));
  return takenParts({ ...order, parts_break_up }, isIssued(withGarage(call, order)));
}

/**
 * The id of the movement with which the stock of a part began: its first count or delivery. It is undefined for an entry that was created
 * with 0 and is still waiting for its first delivery.
 */
const beginningOf = ({ store }: Call, part_id: number) => store.oldestWithout(Movement, 'order_id', { part_id })?.id;

/** How an order has changed the stock of a part. Searches by the order, because a part may have thousands of movements. */
const movementsFor = ({ store }: Call, { order_id }: Pick<Order, 'order_id'>, part_id: number) =>
  store.all(Movement, { order_id }).filter((movement) => movement.part_id === part_id);

/** How many pieces of a part have been booked off for an order and haven't come back. */
export const bookedFor = (call: Call, order: Pick<Order, 'order_id'>, part_id: number) =>
  round(-sum(movementsFor(call, order, part_id).map(({ quantity }) => quantity)), 3);

/** How many pieces of a part a cancelled order gave back when it was cancelled. */
function returnedByCancellation(call: Call, order: Order, part_id: number): number {
  // each change of an order moves its parts before it adds its step
  const previousStep = call.store.all(OrderStep, { order_id: order.order_id }).find(({ order_status }) => order_status !== 'CANCELLED');
  const since = movementsFor(call, order, part_id).filter(({ id }) => id > (previousStep?.id ?? 0));
  // the first delivery of the part may have booked off pieces in between, whose quantity is below 0
  return sum(since.map(({ quantity = 0 }) => Math.max(0, quantity)));
}

/**
 * How much of a quantity changes the stock: above 0 if the order gives parts back, below 0 if it takes them. Parts of an order that is
 * older than their stock may never have been booked off. They don't come back when the order is cancelled or its bill is voided, and don't
 * leave when it is reopened.
 */
function fromStock(call: Call, before: Order, part_id: number, quantity: number): number {
  const { order_id } = before;
  const beginning = beginningOf(call, part_id) ?? Infinity;
  const isOlder = beginning === Infinity || call.store.all(Invoice, { order_id }).some(({ invoice_id }) => invoice_id < beginning);
  if (!isOlder) return quantity;
  if (quantity > 0) return Math.min(quantity, Math.max(0, bookedFor(call, before, part_id)));
  const isVoidSince = (cancellationOf(call, before)?.id ?? 0) > beginning;
  return isVoidSince ? Math.max(quantity, -returnedByCancellation(call, before, part_id)) : quantity;
}

/** Changes the stock by the parts that an order took or gave back with a change. */
export function bookParts(call: Call, before: Order, after: Order): void {
  const [takenBefore, takenAfter] = [stillOut(call, before), stillOut(call, after)];
  for (const part_id of new Set([...takenBefore.keys(), ...takenAfter.keys()])) {
    const quantity = (takenBefore.get(part_id) ?? 0) - (takenAfter.get(part_id) ?? 0);
    if (quantity) move(call, part_id, fromStock(call, before, part_id, quantity), { modified_by_type: 'SYSTEM', order_id: after.order_id });
  }
}

const byBillDate = findBy(Invoice, ...BILLED_AT);

/** Open orders, and those that were billed on the day of `time` or later. */
function openSince(call: Call, time: string): Order[] {
  const zone = zoneOf(call);
  const day = bound(utcToLocal(time, zone).slice(0, 10), zone, 'start');
  const billed = byBillDate(call, (bill) => (billedAt(bill) ?? '') >= day).map(({ order_id = 0 }) => order_id);
  const open = ordersIn(call, ...OPEN).map(({ order_id }) => order_id);
  return call.store.read(Order, [...new Set([...open, ...billed])]);
}

/**
 * Begins the stock of parts that arrive for the first time. Orders may have used some of them already, because parts are often fitted, and
 * even billed, before their delivery is entered. Orders that were billed before the parts were requested (`askedAt`) are ignored, because
 * their parts came from elsewhere.
 */
export function beginStock(call: Call, part_ids: readonly (number | undefined)[], askedAt: string): void {
  const newParts = new Set(part_ids.filter((part_id) => part_id && !beginningOf(call, part_id)));
  if (!newParts.size) return;
  for (const part_id of newParts) if (!stockOf(call, part_id)) add(call, StockEntry, { part_id, running_stock: 0, active: true });
  for (const order of openSince(call, askedAt))
    for (const [part_id, quantity] of stillOut(call, order))
      if (newParts.has(part_id))
        move(call, part_id, bookedFor(call, order, part_id) - quantity, { modified_by_type: 'SYSTEM', order_id: order.order_id });
}

const RESERVED_STATUSES = ['RESERVED', 'PROCURED'];

/** The quantity on the shelf that isn't reserved for other orders. */
function freeStock(call: Call, { garage_id, order_id }: Order, part_id: number): number {
  const others = ordersIn({ ...call, garage_ids: [garage_id!] }, ...OPEN).filter((item) => item.order_id !== order_id);
  const reserved = others.flatMap(({ parts_break_up = [] }) =>
    parts_break_up.filter((line) => line.part_id === part_id && RESERVED_STATUSES.includes(line.part_stock_status ?? '')),
  );
  return (stockOf(call, part_id)?.running_stock ?? 0) - sum(reserved.map(({ quantity }) => quantity));
}

export const isWaiting = ({ part_stock_status }: PartLine) => ['REQUESTED', 'RESERVED'].includes(part_stock_status ?? '');

/**
 * Gives lines without a status to the parts desk. They are reserved if there is enough stock, also for the other reserved lines of the
 * order.
 */
export function withWaiting(call: Call, order: Order, lines: readonly PartLine[] = []): PartLine[] {
  const result = [...lines];
  for (const [index, line] of lines.entries()) {
    if (line.part_stock_status) continue;
    const reserved = result.filter(
      ({ part_id, part_stock_status }) => part_id === line.part_id && RESERVED_STATUSES.includes(part_stock_status ?? ''),
    );
    const isInStock = freeStock(call, order, line.part_id ?? 0) >= sum([line, ...reserved].map(({ quantity }) => quantity));
    result[index] = { ...line, part_stock_status: isInStock ? 'RESERVED' : 'REQUESTED' };
  }
  return result;
}

type IsMatch = (line: PartLine, stored: PartLine) => boolean;

/**
 * Pairs lines with the stored lines that they replace. If a part has several lines, pairs that match the first of `criteria` are formed
 * first, then those that match the next. The remaining lines are paired in their order.
 */
export function withStored(lines: readonly PartLine[], stored: readonly PartLine[] = [], ...criteria: IsMatch[]) {
  const remaining = [...stored];
  const pairs = lines.map((line): { line: PartLine; storedLine?: PartLine } => ({ line }));
  for (const isMatch of [...criteria, () => true])
    for (const pair of pairs.filter(({ storedLine }) => !storedLine)) {
      pair.storedLine = remaining.find((line) => line.part_id === pair.line.part_id && isMatch(pair.line, line));
      if (pair.storedLine) remaining.splice(remaining.indexOf(pair.storedLine), 1);
    }
  return pairs;
}

/** The part lines of an order that is being saved, with their stored status. Only the parts desk can change that status. */
export function withStockStatus(call: Call, before: Order, lines: PartLine[] = []): PartLine[] {
  if (!isIssued(withGarage(call, before))) return lines;
  const hasSameQuantity: IsMatch = (line, stored) => line.quantity === stored.quantity;
  const hasSameStatus: IsMatch = (line, stored) => line.part_stock_status === stored.part_stock_status;
  // the quantity of an issued line can't change, so it identifies the line even if the sender has seen an earlier status
  const pairs = withStored(
    lines,
    before.parts_break_up,
    (...pair) => hasSameQuantity(...pair) && hasSameStatus(...pair),
    hasSameQuantity,
    hasSameStatus,
  );
  const unchanged = new Set(pairs.map(({ line, storedLine }) => (line.quantity === storedLine?.quantity ? storedLine : undefined)));
  const changedLines = before.parts_break_up?.filter((line) => !isWaiting(line) && !unchanged.has(line)) ?? [];
  if (changedLines.length)
    throw new NamingRefusal('Only the parts counter can change this now. It has to stay in the order: {{items}}', {
      items: changedLines.map(({ quantity, part_name }) => `${quantity} × ${part_name}`).join(', '),
    });
  const statusOf = (existing?: PartLine) => (unchanged.has(existing) ? existing?.part_stock_status : undefined);
  return withWaiting(
    call,
    before,
    pairs.map(({ line, storedLine }) => ({ ...line, part_stock_status: statusOf(storedLine) })),
  );
}
