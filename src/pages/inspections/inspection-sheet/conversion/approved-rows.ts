import type { PartRecord, ServiceMaster } from '#backend/catalogue';
import type { Order } from '#backend/orders';
import { type Amount, round, toNumber } from '#rules/money/rounding';
import { cartFromOrder, itemId, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import { itemsOf } from '../items/items';
import type { ProposedItem, Section } from '../sheet';

export interface Rows {
  services: ServiceLineItem[];
  parts: PartLineItem[];
}
/** The catalogue's own records of what was approved. One that it no longer has is known by its name. */
export interface Masters {
  services: readonly ServiceMaster[];
  parts: readonly PartRecord[];
}

export const approvedItems = (sections: readonly Section[]) =>
  itemsOf(sections).filter(({ isApproved, quantity }) => isApproved && quantity > 0);

/** What was approved, at the price that the customer said yes to. */
export const approvedRows = (items: readonly ProposedItem[], { services, parts }: Masters): Rows => ({
  services: items
    .filter(({ type }) => type === 'SERVICE')
    .map(({ id: service_id, name, cost, quantity }) => {
      const master = services.find((one) => one.service_id === service_id);
      return { service: { service_display_name: name, ...master, service_id, price: cost ?? master?.price }, quantity, discount: 0 };
    }),
  parts: items
    .filter(({ type }) => type === 'PART')
    .map(({ id: part_id, name, cost, quantity }) => {
      const master = parts.find((one) => one.part_id === part_id);
      return { part: { part_display_name: name, ...master, part_id, mrp: cost ?? master?.mrp }, quantity, discount: 0 };
    }),
});

/** What was known when the sheet was opened. */
export interface Opened {
  /** The order that the inspection belonged to. */
  order?: Order;
  items: readonly ProposedItem[];
}

/** What was handed on to the order editor last. */
export interface HandedOn {
  /** The order as it was then; missing for a new one. */
  order?: Order;
  /** What of the inspection the order held already. */
  former: readonly ProposedItem[];
  items: readonly ProposedItem[];
}

const contentOf = ({ inspection_id, services_break_up, parts_break_up }: Order) =>
  JSON.stringify([
    inspection_id,
    services_break_up.map(({ service_id, quantity }) => [service_id, quantity]),
    parts_break_up.map(({ part_id, quantity }) => [part_id, quantity]),
  ]);

const sumOf = (counted: readonly { quantity: Amount }[] = []) => counted.reduce((sum, { quantity }) => sum + toNumber(quantity), 0);
const approvedOf = (items: readonly ProposedItem[], { id, type }: ProposedItem) =>
  sumOf(items.filter((one) => one.id === id && one.type === type));
const heldOf = (order: Order | undefined, { id, type }: ProposedItem) =>
  type === 'SERVICE'
    ? sumOf(order?.services_break_up.filter(({ service_id }) => service_id === id))
    : sumOf(order?.parts_break_up.filter(({ part_id }) => part_id === id));

/**
 * What of the inspection the order holds: the known items, or the present ones where somebody else has added just what was decided since.
 * `expected`: the quantity that the order would hold without that.
 */
function withAdded(
  known: readonly ProposedItem[],
  items: readonly ProposedItem[],
  order: Order,
  expected: (item: ProposedItem) => number,
): ProposedItem[] {
  const isAdded = (item: ProposedItem) => {
    const change = round(approvedOf(items, item) - approvedOf(known, item), 6);
    return change !== 0 && change === round(heldOf(order, item) - expected(item), 6);
  };
  return [...known.filter((item) => !isAdded(item)), ...items.filter(isAdded)];
}

/**
 * What of an inspection an order holds already: what was approved before, or what was handed on since the sheet was opened, if the order
 * was stored with it. Perhaps nobody heard of that.
 */
export function itemsInOrder(
  order: Order,
  inspection_id: number,
  opened: Opened,
  items: readonly ProposedItem[],
  handedOn?: HandedOn,
): readonly ProposedItem[] {
  // an order names the last inspection that it took something from
  if ((order.inspection_id ?? 0) < inspection_id) return [];
  if (!handedOn) return withAdded(opened.items, items, order, (item) => heldOf(opened.order, item));
  const { former, order: before } = handedOn;
  if (before && contentOf(before) === contentOf(order)) return former;
  const stored = (item: ProposedItem) => heldOf(before, item) + approvedOf(handedOn.items, item) - approvedOf(former, item);
  return withAdded(handedOn.items, items, order, stored);
}

const idsIn = (rows: readonly (ServiceLineItem | PartLineItem)[]) => new Set(rows.map(itemId));
const countOf = (rows: readonly (ServiceLineItem | PartLineItem)[], id: number) =>
  rows.reduce((sum, row) => (itemId(row) === id ? sum + toNumber(row.quantity) : sum), 0);

function changes<R extends ServiceLineItem | PartLineItem>(held: readonly R[], former: readonly R[], approved: readonly R[]): R[] {
  return [...idsIn([...former, ...approved])].flatMap((id) => {
    const own = Math.max(0, countOf(held, id) - countOf(former, id));
    const quantity = round(own + countOf(approved, id) - countOf(held, id), 6);
    const row = held.find((one) => itemId(one) === id);
    if (!quantity) return [];
    return row ? [{ ...row, quantity }] : approved.filter((one) => itemId(one) === id);
  });
}

/**
 * How the lines of an order change with what is approved now, where it holds already what was approved before. More pieces of an item that
 * the order has cost what they cost there; a quantity below 0 takes so many off.
 */
export function changedRows(order: Order, isGstActive: boolean, former: Rows, approved: Rows): Rows {
  const { selected_services, selected_parts } = cartFromOrder(order, isGstActive);
  return {
    services: changes(selected_services, former.services, approved.services),
    parts: changes(selected_parts, former.parts, approved.parts),
  };
}
