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
/** The catalogue's records of the approved items. An item that the catalogue no longer has keeps its name from the inspection. */
export interface Masters {
  services: readonly ServiceMaster[];
  parts: readonly PartRecord[];
}

export const approvedItems = (sections: readonly Section[]) =>
  itemsOf(sections).filter(({ isApproved, quantity }) => isApproved && quantity > 0);

/** Cart rows for the approved items, at the price that the customer has approved. */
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

/** The state when the sheet was opened. */
export interface InitialState {
  /** The order that the inspection belonged to. */
  order?: Order;
  items: readonly ProposedItem[];
}

/** What was last passed to the order editor. */
export interface HandedOn {
  /** The order at that time. Undefined for a new order. */
  order?: Order;
  /** The items of the inspection that the order already contained. */
  former: readonly ProposedItem[];
  items: readonly ProposedItem[];
}

const contentOf = ({ inspection_id, services_break_up, parts_break_up }: Order) =>
  JSON.stringify([
    inspection_id,
    services_break_up.map(({ service_id, quantity }) => [service_id, quantity]),
    parts_break_up.map(({ part_id, quantity }) => [part_id, quantity]),
  ]);

const sumQuantities = (lines: readonly { quantity: Amount }[] = []) => lines.reduce((sum, { quantity }) => sum + toNumber(quantity), 0);
const approvedQuantity = (items: readonly ProposedItem[], { id, type }: ProposedItem) =>
  sumQuantities(items.filter((item) => item.id === id && item.type === type));
const quantityInOrder = (order: Order | undefined, { id, type }: ProposedItem) =>
  type === 'SERVICE'
    ? sumQuantities(order?.services_break_up.filter(({ service_id }) => service_id === id))
    : sumQuantities(order?.parts_break_up.filter(({ part_id }) => part_id === id));

/**
 * Returns the items of the inspection that the order contains: `existing`, except where a colleague has already added the latest decisions
 * to the order. For those, the entries of `items` are returned. `expected` returns the quantity that the order would contain without the
 * colleague's change.
 */
function withAdded(
  existing: readonly ProposedItem[],
  items: readonly ProposedItem[],
  order: Order,
  expected: (item: ProposedItem) => number,
): ProposedItem[] {
  const isAdded = (item: ProposedItem) => {
    const change = round(approvedQuantity(items, item) - approvedQuantity(existing, item), 6);
    return change !== 0 && change === round(quantityInOrder(order, item) - expected(item), 6);
  };
  return [...existing.filter((item) => !isAdded(item)), ...items.filter(isAdded)];
}

/** The order's `inspected_items` after it has received these rows from an inspection. Entries of other inspections stay. */
export const withInspectedItems = (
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
const recordedItems = ({ inspected_items = [] }: Order, inspection_id: number): ProposedItem[] =>
  inspected_items
    .filter((inspectedItem) => inspectedItem.inspection_id === inspection_id)
    .map(({ item_type: type, item_id: id, quantity, estimated_cost: cost }) => ({ id, type, quantity, cost, name: '', isApproved: true }));

/**
 * Returns the items of an inspection that the order already contains, according to its `inspected_items`.
 *
 * If the order doesn't have that list, these are the items that were approved when the sheet was opened, or the items that were passed to
 * the editor since then, if the order was stored with them. Its contents show that, because the response may have been lost.
 */
export function itemsInOrder(
  order: Order,
  inspection_id: number,
  initial: InitialState,
  items: readonly ProposedItem[],
  handedOn?: HandedOn,
): readonly ProposedItem[] {
  const recorded = recordedItems(order, inspection_id);
  // an empty list is valid, too: nothing was approved when the order was created
  if (recorded.length || order.inspected_items?.length === 0) return recorded;
  // an order refers to the latest inspection from which it received items
  if ((order.inspection_id ?? 0) < inspection_id) return [];
  if (!handedOn) return withAdded(initial.items, items, order, (item) => quantityInOrder(initial.order, item));
  const { former, order: before } = handedOn;
  if (before && contentOf(before) === contentOf(order)) return former;
  const expected = (item: ProposedItem) =>
    quantityInOrder(before, item) + approvedQuantity(handedOn.items, item) - approvedQuantity(former, item);
  return withAdded(handedOn.items, items, order, expected);
}

type Row = ServiceLineItem | PartLineItem;

/**
 * Reduces the rows that the order received before to the quantity that it still contains. Rows with a price that occurs in the order come
 * first.
 */
function limitToOrder<R extends Row>(orderRows: readonly R[], previous: readonly R[]): R[] {
  const hasSamePrice = (row: R) => orderRows.some((item) => rateOf(item) === rateOf(row));
  let remaining = sumQuantities(orderRows);
  return [...previous.filter(hasSamePrice), ...previous.filter((row) => !hasSamePrice(row))].map((row) => {
    const quantity = Math.min(remaining, toNumber(row.quantity));
    remaining -= quantity;
    return { ...row, quantity };
  });
}

function changes<R extends Row>(orderRows: readonly R[], previous: readonly R[], approved: readonly R[]): R[] {
  return [...new Set([...previous, ...approved].map(itemId))].flatMap((id) => {
    const isSameItem = (row: R) => itemId(row) === id;
    const currentRows = orderRows.filter(isSameItem);
    const approvedNow = approved.filter(isSameItem);
    const before = limitToOrder(currentRows, previous.filter(isSameItem));
    return [...new Set([...before, ...approvedNow].map(rateOf))].flatMap((rate) => {
      const atSameRate = (rows: readonly R[]) => rows.filter((row) => rateOf(row) === rate);
      const quantity = round(sumQuantities(atSameRate(approvedNow)) - sumQuantities(atSameRate(before)), 6);
      // the discount of a package applies only to the lines of the package
      const rowsWithoutPackage = currentRows.filter(({ by_package }) => !toNumber(by_package));
      // a line can also be reduced if its price was changed in the order
      const row =
        atSameRate(rowsWithoutPackage)[0] ??
        (quantity < 0 ? (rowsWithoutPackage[0] ?? atSameRate(currentRows)[0] ?? currentRows[0]) : atSameRate(approvedNow)[0]);
      return quantity && row ? [{ ...row, quantity }] : [];
    });
  });
}

/** Whether the garage's rates include tax, and its tax categories. */
export interface TaxSettings {
  terms: RateTerms;
  taxes: readonly TaxCategory[];
}

/** Converts a rate with tax to one without, or the other way round, so that the price stays the same. */
function convertRate<R extends Row>(row: R, taxes: TaxSettings['taxes'], includesTax: boolean, shouldIncludeTax: boolean): R {
  if (includesTax === shouldIncludeTax) return row;
  const tax = taxRateOf(withDefaultTax(row, taxes).tax_category);
  return withRate(row, round((shouldIncludeTax ? withTax : withoutTax)(rateOf(row), tax), 4));
}

/**
 * Returns the rows by which the order has to change, so that it contains `approved` instead of `previous`. A negative quantity reduces a
 * line. Lines whose price was changed in the order keep that price.
 */
export function changedRows(order: Order, { terms, taxes }: TaxSettings, previous: Rows, approved: Rows): Rows {
  const { selected_services, selected_parts, service_inclusive, part_inclusive } = cartFromOrder(order, terms.isGstActive);
  // if the order has no such lines, the rates stay as the garage's setting says
  const conversion =
    (orderRows: readonly Row[], includesTax: boolean, shouldIncludeTax: boolean) =>
    <R extends Row>(row: R) =>
      terms.isGstActive && orderRows.length ? convertRate(row, taxes, includesTax, shouldIncludeTax) : row;
  const convertService = conversion(selected_services, terms.serviceTaxInclusive, service_inclusive);
  const convertPart = conversion(selected_parts, terms.partTaxInclusive, part_inclusive);
  return {
    services: changes(selected_services, previous.services.map(convertService), approved.services.map(convertService)),
    parts: changes(selected_parts, previous.parts.map(convertPart), approved.parts.map(convertPart)),
  };
}
