import { withQuantity } from '#rules/money/line';
import { linesWithReturns } from '#rules/orders/returned';
import { add, change, type Call } from './engine/call';
import { NamingRefusal, Refusal } from './engine/errors';
import { ignored, defineRecord, numbers, read, texts } from './engine/records';
import { changeParts } from './order-changes';
import { isWaiting, stillOut, withStored, withWaiting } from './order-stock';
import { orderView } from './records/order-view';
import { billedLines, OPEN, Order, type PartLine } from './records/orders';
import { stockOf } from './stock-entries';

// The possible steps of a part in garages that issue parts one by one. In other garages, parts leave the shelf when they are added to the
// order.
const NEXT: Record<string, string[]> = {
  REQUESTED: ['IN_PROCESS', 'PROCURED'],
  IN_PROCESS: ['PROCURED'],
  PROCURED: ['ISSUED'],
  RESERVED: ['ISSUED'],
  ISSUED: ['RETURNED'],
};
const leadsTo = (from = 'REQUESTED', to: string): boolean => from === to || !!NEXT[from]?.some((next) => leadsTo(next, to));
/** Whether a returned part is issued again. This is allowed for billed parts, because they can't be removed from the order instead. */
const isHandedOutAgain = (from: string | undefined, to: string) => from === 'RETURNED' && to === 'ISSUED';

const Handover = defineRecord(
  'part handover',
  'id',
  {},
  { ...numbers('order_id part_id'), ...texts('issuer_name comment part_stock_status') },
);

/** Who took or returned which part of an order, oldest first. */
export const handovers = ({ store }: Call, { order_id }: Order) =>
  store
    .all(Handover, { order_id })
    .map(({ part_id, issuer_name, comment, part_stock_status }) => ({ part_id, issuer_name, comment, part_stock_status }))
    .reverse();

/** Stores the decisions of the parts desk: only the quantity and the status of each line. Lines with quantity 0 are removed. */
export function approveParts(call: Call, before: Order) {
  if (!OPEN.includes(before.order_status ?? '')) throw new Refusal('The parts of this order can no longer be changed');
  const input = Order.read(call.body).parts_break_up ?? [];
  const pairs = withStored(input, before.parts_break_up);
  if (input.length !== before.parts_break_up?.length || pairs.some(({ storedLine }) => !storedLine))
    throw new Refusal('A colleague has changed the parts of this order. Please refresh.');

  const billed = linesWithReturns<PartLine>(before.parts_break_up, billedLines(call, before));
  const parts_break_up = pairs.flatMap(({ line, storedLine = {} }) => {
    const { quantity = 0 } = line;
    const { part_name, part_stock_status: previous } = storedLine;
    const next = line.part_stock_status ?? previous ?? 'REQUESTED';
    if (quantity < 0) throw new Refusal("The quantity of a part can't be negative");
    if (!leadsTo(previous, next) && !(billed.includes(storedLine) && isHandedOutAgain(previous, next)))
      throw new NamingRefusal('The status of {{part}} has changed. Please refresh.', { part: part_name ?? '' });
    if (!quantity) return [];
    const hasToWaitAgain = next === previous && isWaiting(storedLine) && quantity !== storedLine.quantity;
    return { ...withQuantity(storedLine, quantity), part_stock_status: hasToWaitAgain ? undefined : next };
  });

  const [takenBefore, takenAfter] = [before, { ...before, parts_break_up }].map((item) => stillOut(call, item));
  for (const [part_id, quantity] of takenAfter!) {
    const more = quantity - (takenBefore!.get(part_id) ?? 0);
    if (more > (stockOf(call, part_id)?.running_stock ?? more)) throw new Refusal('Can not issue more than available parts.');
  }
  storeHandovers(call, before, pairs);

  // calculated after the parts above have left the shelf
  const moved = changeParts(call, before, parts_break_up);
  return orderView(change(call, Order, moved, { parts_break_up: withWaiting(call, moved, moved.parts_break_up) }), call);
}

function storeHandovers(call: Call, { order_id }: Order, pairs: ReturnType<typeof withStored>): void {
  const issuers = (call.body as { issuer_detail?: Record<string, unknown> }).issuer_detail ?? {};
  for (const { line, storedLine } of pairs) {
    const { part_id = 0, quantity, part_stock_status = '' } = line;
    if (!quantity || part_stock_status === storedLine?.part_stock_status || !['ISSUED', 'RETURNED'].includes(part_stock_status)) continue;
    const { issuer_name, comment } = read({ ...texts('issuer_name comment'), ...ignored('issuer_id') }, issuers[part_id] ?? {});
    // if a part has two lines, one may be issued while the other is returned
    const details = part_stock_status === 'ISSUED' ? { issuer_name } : { comment };
    add(call, Handover, { ...details, order_id, part_id, part_stock_status });
  }
}
