import type { PartRecord, ServiceMaster } from '#backend/catalogue';
import type { TaxCategory } from '#backend/lists';
import type { Inspection } from '#backend/inspections';
import type { InspectedItem, Order } from '#backend/orders';
import { rateOf, type RateTerms } from '#rules/money/line';
import { type Amount, round, toNumber } from '#rules/money/rounding';
import { taxRateOf, withoutTax, withTax } from '#rules/money/tax';
import { cartFromOrder, itemId, type PartLineItem, type ServiceLineItem, withDefaultTax, withRate } from '#rules/orders/cart';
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
      const master = services.find((service) => service.service_id === service_id);
      return { service: { service_display_name: name, ...master, service_id, price: cost ?? master?.price }, quantity, discount: 0 };
    }),
  parts: items
    .filter(({ type }) => type === 'PART')
    .map(({ id: part_id, name, cost, quantity }) => {
      const master = parts.find((part) => part.part_id === part_id);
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
  sumOf(items.filter((item) => item.id === id && item.type === type));
const heldOf = (order: Order | undefined, { id, type }: ProposedItem) =>
  type === 'SERVICE'
    ? sumOf(order?.services_break_up.filter(({ service_id }) => service_id === id))
    : sumOf(order?.parts_break_up.filter(({ part_id }) => part_id === id));

/**
 * What of the inspection the order holds: the known items, or the present ones where somebody else has added just what was decided since.
 * `expected`: the quantity that the order would hold without that.
 */
function withAdded(
  existing: readonly ProposedItem[],
  items: readonly ProposedItem[],
  order: Order,
  expected: (item: ProposedItem) => number,
): ProposedItem[] {
  const isAdded = (item: ProposedItem) => {
    const change = round(approvedOf(items, item) - approvedOf(existing, item), 6);
    return change !== 0 && change === round(heldOf(order, item) - expected(item), 6);
  };
  return [...existing.filter((item) => !isAdded(item)), ...items.filter(isAdded)];
}

/** What an order is given of an inspection, beside what it was given of others. */
export const withGiven = (
  order: Order | undefined,
  { inspection_id }: Pick<Inspection, 'inspection_id'>,
  { services, parts }: Rows,
): InspectedItem[] => [
  ...(order?.inspected_items ?? []).filter((inspectedItem) => inspectedItem.inspection_id !== inspection_id),
  ...[...services, ...parts].map((row) => ({
    inspection_id,
    item_type: 'part' in row ? ('PART' as const) : ('SERVICE' as const),
    item_id: itemId(row),
    quantity: toNumber(row.quantity),
    estimated_cost: rateOf(row),
  })),
];
const givenTo = ({ inspected_items = [] }: Order, inspection_id: number): ProposedItem[] =>
  inspected_items
    .filter((inspectedItem) => inspectedItem.inspection_id === inspection_id)
    .map(({ item_type: type, item_id: id, quantity, estimated_cost: cost }) => ({ id, type, quantity, cost, name: '', isApproved: true }));

/**
 * What of an inspection an order holds already, as the order tells. Where it doesn't: what was approved before, or what was handed on since
 * the sheet was opened, if the order was stored with it. Perhaps nobody heard of that.
 */
export function itemsInOrder(
  order: Order,
  inspection_id: number,
  opened: Opened,
  items: readonly ProposedItem[],
  handedOn?: HandedOn,
): readonly ProposedItem[] {
  const input = givenTo(order, inspection_id);
  // an empty list tells as much: of what was proposed, nothing was approved yet
  if (input.length || order.inspected_items?.length === 0) return input;
  // an order names the last inspection that it took something from
  if ((order.inspection_id ?? 0) < inspection_id) return [];
  if (!handedOn) return withAdded(opened.items, items, order, (item) => heldOf(opened.order, item));
  const { former, order: before } = handedOn;
  if (before && contentOf(before) === contentOf(order)) return former;
  const stored = (item: ProposedItem) => heldOf(before, item) + approvedOf(handedOn.items, item) - approvedOf(former, item);
  return withAdded(handedOn.items, items, order, stored);
}

type Row = ServiceLineItem | PartLineItem;

/** Pieces of one item that the order was given before, as far as it still has so many. Those at a price that it knows count first. */
function stillHeld<R extends Row>(held: readonly R[], previous: readonly R[]): R[] {
  const isKnown = (row: R) => held.some((item) => rateOf(item) === rateOf(row));
  let left = sumOf(held);
  return [...previous.filter(isKnown), ...previous.filter((row) => !isKnown(row))].map((row) => {
    const quantity = Math.min(left, toNumber(row.quantity));
    left -= quantity;
    return { ...row, quantity };
  });
}

function changes<R extends Row>(held: readonly R[], previous: readonly R[], approved: readonly R[]): R[] {
  return [...new Set([...previous, ...approved].map(itemId))].flatMap((id) => {
    const isMeant = (row: R) => itemId(row) === id;
    const there = held.filter(isMeant);
    const now = approved.filter(isMeant);
    const before = stillHeld(there, previous.filter(isMeant));
    return [...new Set([...before, ...now].map(rateOf))].flatMap((rate) => {
      const at = (rows: readonly R[]) => rows.filter((row) => rateOf(row) === rate);
      const quantity = round(sumOf(at(now)) - sumOf(at(before)), 6);
      // the discount of a package is only for what it brought
      const own = there.filter(({ by_package }) => !toNumber(by_package));
      // what somebody has priced anew in the order can be taken off it all the same
      const row = at(own)[0] ?? (quantity < 0 ? (own[0] ?? at(there)[0] ?? there[0]) : at(now)[0]);
      return quantity && row ? [{ ...row, quantity }] : [];
    });
  });
}

/** How rates are entered as a rule, and the garage's tax categories. */
export interface Habits {
  terms: RateTerms;
  taxes: readonly TaxCategory[];
}

/** The same price where rates are meant otherwise: with tax, or without. */
function converted<R extends Row>(row: R, taxes: Habits['taxes'], hadTax: boolean, hasTax: boolean): R {
  if (hadTax === hasTax) return row;
  const tax = taxRateOf(withDefaultTax(row, taxes).tax_category);
  return withRate(row, round((hasTax ? withTax : withoutTax)(rateOf(row), tax), 4));
}

/**
 * How the lines of an order change with what is approved now, where it holds already what was approved before. What the order has at
 * another price stays as it is. A quantity below 0 takes so many off.
 */
export function changedRows(order: Order, { terms, taxes }: Habits, previous: Rows, approved: Rows): Rows {
  const { selected_services, selected_parts, service_inclusive, part_inclusive } = cartFromOrder(order, terms.isGstActive);
  // an order without such lines takes rates as the garage does
  const asMeant =
    (held: readonly Row[], hadTax: boolean, hasTax: boolean) =>
    <R extends Row>(row: R) =>
      terms.isGstActive && held.length ? converted(row, taxes, hadTax, hasTax) : row;
  const service = asMeant(selected_services, terms.serviceTaxInclusive, service_inclusive);
  const part = asMeant(selected_parts, terms.partTaxInclusive, part_inclusive);
  return {
    services: changes(selected_services, previous.services.map(service), approved.services.map(service)),
    parts: changes(selected_parts, previous.parts.map(part), approved.parts.map(part)),
  };
}
