import { withQuantity } from '#rules/money/line';
import { linesWithReturns } from '#rules/orders/returned';
import { add, change, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { ignored, defineRecord, numbers, read, texts } from './engine/records';
import { changeParts } from './order-changes';
import { isWaiting, stillOut, withStored, withWaiting } from './order-stock';
import { orderView } from './records/order-view';
import { billedLines, OPEN, Order, type PartLine } from './records/orders';
import { stockOf } from './shelf';

// Where the garage hands parts out one by one, each part of an order takes these steps. Elsewhere all leave the shelf with the order.
const NEXT: Record<string, string[]> = {
  REQUESTED: ['IN_PROCESS', 'PROCURED'],
  IN_PROCESS: ['PROCURED'],
  PROCURED: ['ISSUED'],
  RESERVED: ['ISSUED'],
  ISSUED: ['RETURNED'],
};
const leadsTo = (from = 'REQUESTED', to: string): boolean => from === to || !!NEXT[from]?.some((next) => leadsTo(next, to));
/** A part that stays on its bill can't be taken off the order instead. */
const isHandedOutAgain = (from: string | undefined, to: string) => from === 'RETURNED' && to === 'ISSUED';

const Handover = defineRecord(
  'part handover',
  'id',
  {},
  { ...numbers('order_id part_id'), ...texts('issuer_name comment part_stock_status') },
);

/** Who took or brought back which part of an order, the latest last. */
export const handovers = ({ store }: Call, { order_id }: Order) =>
  store
    .all(Handover, { order_id })
    .map(({ part_id, issuer_name, comment, part_stock_status }) => ({ part_id, issuer_name, comment, part_stock_status }))
    .reverse();

/** Stores what the parts desk decided: how many pieces a line has and how far they are, nothing else. A line without quantity goes. */
export function approveParts(call: Call, before: Order) {
  if (!OPEN.includes(before.order_status ?? '')) throw new Refusal('The parts of this order can no longer be changed');
  const input = Order.read(call.body).parts_break_up ?? [];
  const pairs = withStored(input, before.parts_break_up);
  if (input.length !== before.parts_break_up?.length || pairs.some(({ known }) => !known))
    throw new Refusal('Somebody else changed the parts of this order. Please refresh.');

  const billed = linesWithReturns<PartLine>(before.parts_break_up, billedLines(call, before));
  const parts_break_up = pairs.flatMap(({ line, known = {} }) => {
    const { quantity = 0 } = line;
    const { part_name, part_stock_status: previous } = known;
    const next = line.part_stock_status ?? previous ?? 'REQUESTED';
    if (quantity < 0) throw new Refusal('The quantity of a part can not be negative');
    if (!leadsTo(previous, next) && !(billed.includes(known) && isHandedOutAgain(previous, next)))
      throw new Refusal(`${part_name} can't go from ${previous} to ${next}`);
    if (!quantity) return [];
    const waitsAnew = next === previous && isWaiting(known) && quantity !== known.quantity;
    return { ...withQuantity(known, quantity), part_stock_status: waitsAnew ? undefined : next };
  });

  const [had, has] = [before, { ...before, parts_break_up }].map((item) => stillOut(call, item));
  for (const [part_id, quantity] of has!) {
    const more = quantity - (had!.get(part_id) ?? 0);
    if (more > (stockOf(call, part_id)?.running_stock ?? more)) throw new Refusal('Can not issue more than available parts.');
  }
  noteHandovers(call, before, pairs);

  // the shelf is counted without what was handed out just now
  const moved = changeParts(call, before, parts_break_up);
  return orderView(change(call, Order, moved, { parts_break_up: withWaiting(call, moved, moved.parts_break_up) }), call);
}

function noteHandovers(call: Call, { order_id }: Order, pairs: ReturnType<typeof withStored>): void {
  const issuers = (call.body as { issuer_detail?: Record<string, unknown> }).issuer_detail ?? {};
  for (const { line, known } of pairs) {
    const { part_id = 0, quantity, part_stock_status = '' } = line;
    if (!quantity || part_stock_status === known?.part_stock_status || !['ISSUED', 'RETURNED'].includes(part_stock_status)) continue;
    const { issuer_name, comment } = read({ ...texts('issuer_name comment'), ...ignored('issuer_id') }, issuers[part_id] ?? {});
    // of a part with two lines, one may be issued while the other is returned
    const details = part_stock_status === 'ISSUED' ? { issuer_name } : { comment };
    add(call, Handover, { ...details, order_id, part_id, part_stock_status });
  }
}
