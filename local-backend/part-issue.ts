import { add, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { ignored, kind, numbers, read, texts } from './engine/records';
import { totals } from './money';
import { changeOrder } from './order-changes';
import { orderView } from './records/order-view';
import { order, type Order } from './records/orders';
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

const handover = kind('part handover', 'id', {}, { ...numbers('order_id part_id'), ...texts('issuer_name comment part_stock_status') });

/** Who took or brought back which part of an order, the latest first. */
export const handovers = ({ store }: Call, { order_id }: Order) =>
  store
    .all(handover, { order_id })
    .map(({ part_id, issuer_name, comment, part_stock_status }) => ({ part_id, issuer_name, comment, part_stock_status }));

/** What the parts desk decided; a line without quantity goes. */
export function approveParts(call: Call, before: Order) {
  const issuers = (call.body as { issuer_detail?: Record<string, unknown> }).issuer_detail ?? {};
  const stored = new Map(before.parts_break_up?.map((line) => [line.part_id, line]));
  const parts_break_up = (order.read(call.body).parts_break_up ?? []).filter(({ quantity }) => quantity);
  for (const { part_id = 0, part_name, quantity = 0, part_stock_status: next = 'REQUESTED' } of parts_break_up) {
    const known = stored.get(part_id);
    if (!leadsTo(known?.part_stock_status, next)) throw new Refusal(`${part_name} can't go from ${known?.part_stock_status} to ${next}`);
    const more = next === 'ISSUED' ? quantity - (known?.part_stock_status === 'ISSUED' ? (known.quantity ?? 0) : 0) : 0;
    const { running_stock = 0 } = stockOf(call, part_id) ?? { running_stock: more };
    if (more > running_stock) throw new Refusal('Can not issue more than available parts.');
    if (next === known?.part_stock_status || !['ISSUED', 'RETURNED'].includes(next)) continue;
    const by = read({ ...texts('issuer_name comment'), ...ignored('issuer_id') }, issuers[part_id] ?? {});
    add(call, handover, { ...by, order_id: before.order_id, part_id, part_stock_status: next });
  }
  const services = totals(before.services_break_up ?? []);
  const parts = totals(parts_break_up);
  const total_invoice_amount = totals([...(before.services_break_up ?? []), ...parts_break_up]).total;
  const sums = { labour_estimate: services.cost, parts_estimate: parts.cost, total_invoice_amount };
  return orderView(changeOrder(call, before, { parts_break_up, ...sums }), call);
}
