import { text } from '#core/words/text';
import { round } from '#rules/money/rounding';
import { isIssued } from '#rules/orders/allowed';
import { returnedOf } from '#rules/orders/returned';
import { Garage } from './engine/accounts';
import { add, zoneOf, type Call } from './engine/call';
import { NamingRefusal } from './engine/errors';
import { choose } from './engine/search';
import { bound, utcToLocal } from './engine/times';
import { sum } from './money';
import { BILLED_AT, billedAt, Invoice } from './records/invoices';
import { cancellationOf, OPEN, Order, OrderReturn, ordersIn, type PartLine } from './records/orders';
import { move, Movement, StockEntry, stockOf } from './shelf';

/** An order with its garage, which may hand out parts one by one. */
export const withGarage = ({ store }: Call, order: Order) => ({ order, garage: store.get(Garage, order.garage_id!)! });

/** What an order has from the shelf, by part. */
export function taken(order: Order, issued: boolean): Map<number, number> {
  const parts = new Map<number, number>();
  if (order.order_status === 'CANCELLED') return parts;
  for (const { part_id = 0, quantity = 0, part_stock_status } of order.parts_break_up ?? [])
    if (!issued || part_stock_status === 'ISSUED') parts.set(part_id, (parts.get(part_id) ?? 0) + quantity);
  return parts;
}

/** The same without what the customer returned, which is on the shelf again. Of a part with two lines, one may never have left it. */
export function stillOut(call: Call, order: Order): Map<number, number> {
  const lines = order.parts_break_up ?? [];
  const returned = call.store.all(OrderReturn, { parent_order_id: order.order_id }).flatMap(({ parts_break_up = [] }) => parts_break_up);
  const counts = returnedOf(lines, returned);
  const parts_break_up = lines.map((line, index) => ({ ...line, quantity: round((line.quantity ?? 0) - counts[index]!, 4) }));
  return taken({ ...order, parts_break_up }, isIssued(withGarage(call, order)));
}

/**
 * The stock of a part begins with the first pieces that are counted or arrive. Returns the id of that movement, which is undefined for an
 * entry that was created with 0 and is still waiting for its first delivery.
 */
const beginningOf = (call: Call, part_id: number) => call.store.all(Movement, { part_id }).findLast(({ order_id }) => !order_id)?.id;

/** How many pieces of a part have been booked off for an order and not come back. */
export const bookedFor = (call: Call, { order_id }: Pick<Order, 'order_id'>, part_id: number) =>
  round(-sum(call.store.all(Movement, { order_id, part_id }).map(({ quantity }) => quantity)), 3);

/**
 * How many of the parts that an order gives back (above 0) or takes change the stock. Those in an order from before their stock began may
 * never have been booked off: then they don't come back when it is cancelled or its bill made void, nor leave when it is opened again.
 */
function fromStock(call: Call, before: Order, part_id: number, quantity: number): number {
  const { order_id } = before;
  const beginning = beginningOf(call, part_id) ?? Infinity;
  const isOlder = beginning === Infinity || call.store.all(Invoice, { order_id }).some(({ invoice_id }) => invoice_id < beginning);
  if (!isOlder) return quantity;
  if (quantity > 0) return Math.min(quantity, Math.max(0, bookedFor(call, before, part_id)));
  const isVoidSince = (cancellationOf(call, before)?.id ?? 0) > beginning;
  return isVoidSince && !call.store.all(Movement, { order_id, part_id }).length ? 0 : quantity;
}

/** Books into stock what an order took or gave back with a change. */
export function bookParts(call: Call, before: Order, after: Order): void {
  const [had, has] = [stillOut(call, before), stillOut(call, after)];
  for (const part_id of new Set([...had.keys(), ...has.keys()])) {
    const quantity = (had.get(part_id) ?? 0) - (has.get(part_id) ?? 0);
    if (quantity) move(call, part_id, fromStock(call, before, part_id, quantity), { modified_by_type: 'SYSTEM', order_id: after.order_id });
  }
}

const byBillDate = choose(Invoice, ...BILLED_AT);

/** Orders in work, and those that were billed on the day of this time or later. */
function openSince(call: Call, time: string): Order[] {
  const zone = zoneOf(call);
  const day = bound(utcToLocal(time, zone).slice(0, 10), zone, 'start');
  const billed = byBillDate(call, (bill) => (billedAt(bill) ?? '') >= day).map(({ order_id = 0 }) => order_id);
  const open = ordersIn(call, ...OPEN).map(({ order_id }) => order_id);
  return call.store.read(Order, [...new Set([...open, ...billed])]);
}

/**
 * Begins the stock of parts that arrive for the first time. Orders may have some of them already: a part is often fitted, and even billed,
 * before its delivery is typed in. What was billed before the parts were asked for came from elsewhere.
 */
export function beginStock(call: Call, part_ids: readonly (number | undefined)[], askedAt: string): void {
  const begun = new Set(part_ids.filter((part_id) => part_id && !beginningOf(call, part_id)));
  if (!begun.size) return;
  for (const part_id of begun) if (!stockOf(call, part_id)) add(call, StockEntry, { part_id, running_stock: 0, active: true });
  for (const order of openSince(call, askedAt))
    for (const [part_id, quantity] of stillOut(call, order))
      if (begun.has(part_id))
        move(call, part_id, bookedFor(call, order, part_id) - quantity, { modified_by_type: 'SYSTEM', order_id: order.order_id });
}

const HELD = ['RESERVED', 'PROCURED'];

/** What lies on the shelf and is promised to no other order. */
function free(call: Call, { garage_id, order_id }: Order, part_id: number): number {
  const others = ordersIn({ ...call, garage_ids: [garage_id!] }, ...OPEN).filter((item) => item.order_id !== order_id);
  const held = others.flatMap(({ parts_break_up = [] }) =>
    parts_break_up.filter((line) => line.part_id === part_id && HELD.includes(line.part_stock_status ?? '')),
  );
  return (stockOf(call, part_id)?.running_stock ?? 0) - sum(held.map(({ quantity }) => quantity));
}

export const isWaiting = ({ part_stock_status }: PartLine) => ['REQUESTED', 'RESERVED'].includes(part_stock_status ?? '');

/** Lines without a status wait for the parts desk, with stock held for them if there is enough beside what the others of their order hold. */
export function withWaiting(call: Call, order: Order, lines: readonly PartLine[] = []): PartLine[] {
  const result = [...lines];
  for (const [at, line] of lines.entries()) {
    if (line.part_stock_status) continue;
    const held = result.filter(({ part_id, part_stock_status }) => part_id === line.part_id && HELD.includes(part_stock_status ?? ''));
    const isThere = free(call, order, line.part_id ?? 0) >= sum([line, ...held].map(({ quantity }) => quantity));
    result[at] = { ...line, part_stock_status: isThere ? 'RESERVED' : 'REQUESTED' };
  }
  return result;
}

type Likeness = (line: PartLine, stored: PartLine) => boolean;

/**
 * Pairs lines with the stored lines that they replace. Where a part has several lines, the pairs that match the first of `likenesses` are
 * made first, then those of the next. What is left is paired in its order.
 */
export function withStored(lines: readonly PartLine[], stored: readonly PartLine[] = [], ...likenesses: Likeness[]) {
  const left = [...stored];
  const pairs = lines.map((line): { line: PartLine; known?: PartLine } => ({ line }));
  for (const isLike of [...likenesses, () => true])
    for (const pair of pairs.filter(({ known }) => !known)) {
      pair.known = left.find((line) => line.part_id === pair.line.part_id && isLike(pair.line, line));
      if (pair.known) left.splice(left.indexOf(pair.known), 1);
    }
  return pairs;
}

/** The part lines of an order as it is saved. They wait for the parts desk, which alone moves them on. */
export function withStockStatus(call: Call, before: Order, lines: PartLine[] = []): PartLine[] {
  if (!isIssued(withGarage(call, before))) return lines;
  const isAsMany: Likeness = (line, stored) => line.quantity === stored.quantity;
  const isAsFar: Likeness = (line, stored) => line.part_stock_status === stored.part_stock_status;
  // the quantity of an issued line can't change, so it identifies the line even if the sender has seen an earlier status
  const pairs = withStored(lines, before.parts_break_up, (...pair) => isAsMany(...pair) && isAsFar(...pair), isAsMany, isAsFar);
  const kept = new Set(pairs.map(({ line, known }) => (line.quantity === known?.quantity ? known : undefined)));
  const touched = before.parts_break_up?.filter((line) => !isWaiting(line) && !kept.has(line)) ?? [];
  if (touched.length)
    throw new NamingRefusal(text('Only the parts counter can change this now. It has to stay in the order: {{items}}'), {
      items: touched.map(({ quantity, part_name }) => `${quantity} × ${part_name}`).join(', '),
    });
  const statusOf = (existing?: PartLine) => (kept.has(existing) ? existing?.part_stock_status : undefined);
  return withWaiting(
    call,
    before,
    pairs.map(({ line, known }) => ({ ...line, part_stock_status: statusOf(known) })),
  );
}
