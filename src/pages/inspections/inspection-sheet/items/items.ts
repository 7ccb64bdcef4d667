import { proposedTotal } from '#rules/inspections/proposed-total';
import { type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import { quantityError } from '#rules/orders/row-error';
import { checkpointsOf, type ProposedItem, type Section } from '../sheet';

export const itemsOf = (sections: readonly Section[]): ProposedItem[] => checkpointsOf(sections).flatMap(({ items }) => items);

export const isRejected = ({ isApproved, rejectionId, reason }: ProposedItem) => !isApproved && !!(rejectionId ?? reason);
export const isDecided = (item: ProposedItem) => item.isApproved || isRejected(item);

/** The error in an item's quantity. Items with an error can't be offered to the customer. */
export const itemError = ({ quantity, type }: ProposedItem) => quantityError(quantity, type === 'PART');

export const asApproved = (item: ProposedItem): ProposedItem => ({ ...item, isApproved: true, rejectionId: undefined, reason: undefined });
export const asRejected = (item: ProposedItem, { rejection_id, reason }: { rejection_id: number; reason: string }): ProposedItem => ({
  ...item,
  isApproved: false,
  rejectionId: rejection_id,
  reason,
});

/** Whether two items are the same offer for the customer, who approves a quantity at a price. */
export const isSameOffer = (proposedItem: ProposedItem, other: ProposedItem) =>
  proposedItem.quantity === other.quantity && proposedItem.cost === other.cost;

/** Restores the stored decision if the item has the same quantity and price again. Otherwise the item is undecided. */
export function withStoredDecision(item: ProposedItem, stored: readonly ProposedItem[]): ProposedItem {
  const existing = stored.find(
    (proposedItem) => proposedItem.id === item.id && proposedItem.type === item.type && isSameOffer(proposedItem, item),
  );
  const { isApproved = false, rejectionId, reason } = existing ?? {};
  return { ...item, isApproved, rejectionId, reason };
}

export const totalOf = (sections: readonly Section[]) =>
  proposedTotal(itemsOf(sections).map((item) => ({ ...item, isRejected: isRejected(item) })));

type Row = ServiceLineItem | PartLineItem;

/** The services that are already proposed for a checkpoint, in the format of the service picker. */
export const serviceRows = (items: readonly ProposedItem[]): ServiceLineItem[] =>
  items
    .filter(({ type }) => type === 'SERVICE')
    .map(({ id, name, cost, quantity }) => ({
      service: { service_id: id, service_display_name: name, price: cost },
      quantity,
      discount: 0,
    }));
export const partRows = (items: readonly ProposedItem[]): PartLineItem[] =>
  items
    .filter(({ type }) => type === 'PART')
    .map(({ id, name, cost, quantity }) => ({ part: { part_id: id, part_display_name: name, mrp: cost }, quantity, discount: 0 }));

function toProposedItem(row: Row): ProposedItem {
  const quantity = Number(row.quantity);
  const toCost = (rate: Row['quantity']) => (rate === undefined || rate === null || rate === '' ? undefined : Number(rate));
  if ('part' in row) {
    const { part_id: id, part_display_name: name, mrp } = row.part;
    return { id, type: 'PART', name, quantity, cost: toCost(mrp), isApproved: false };
  }
  const { service_id: id, service_display_name: name, price } = row.service;
  return { id, type: 'SERVICE', name, quantity, cost: toCost(price), isApproved: false };
}

/**
 * The checkpoint's items after the user has picked services or parts. Items that were proposed before keep their price, quantity and
 * decision.
 */
export function withPicked(items: readonly ProposedItem[], type: ProposedItem['type'], rows: readonly Row[]): ProposedItem[] {
  const before = items.filter((item) => item.type === type);
  const picked = rows.map(toProposedItem).map((item) => {
    const at = before.findIndex(({ id }) => id === item.id);
    return at < 0 ? item : before.splice(at, 1)[0]!;
  });
  return [...items.filter((item) => item.type !== type), ...picked];
}
