import type { AmcItem, CustomerAmcPackage } from '#backend/contracts';
import type { BreakupItem, Order } from '#backend/orders';
import { discountByOrder, discountByPercent, followDiscount } from '#rules/money/discount';
import { round, toNumber } from '#rules/money/rounding';
import { itemId, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';

type Row = ServiceLineItem | PartLineItem;
type Line = Partial<Pick<BreakupItem, 'quantity' | 'discount'>> & { service_id?: number; part_id?: number; part_stock_status?: string };

/**
 * Whether the item is included in the contract. The customer has paid for it, so it keeps its discount whatever other discounts the order
 * gets.
 */
export const isIncluded = ({ by_contract }: Row) => by_contract === 'included';

/**
 * How much of an included item the lines of an order have used up. Only lines with the contract's discount count, because the customer has
 * paid for the others. Parts that were returned to the stock don't count.
 */
export const usedQuantity = ({ id, discount }: Partial<AmcItem>, lines: readonly Line[] = []): number =>
  lines
    .filter((line) => (line.service_id ?? line.part_id) === id && discount && line.discount === discount)
    .filter(({ part_stock_status }) => part_stock_status !== 'RETURNED')
    .reduce((sum, { quantity = 0 }) => round(sum + quantity, 6), 0);

/** The contract as it was before this order, so that the order's own lines don't count as used. */
export function contractBefore(contract: CustomerAmcPackage, order: Order): CustomerAmcPackage {
  const before = (items: readonly AmcItem[], lines: readonly Line[]) =>
    items.map((item) => ({ ...item, availed_quantity: round((item.availed_quantity ?? 0) - usedQuantity(item, lines), 6) }));
  return {
    ...contract,
    services: before(contract.services, order.services_break_up),
    parts: before(contract.parts, order.parts_break_up),
  };
}

/**
 * Contracts whose sale isn't finished. If the vehicle has a newer contract, the older one is left out, because it would be billed twice.
 */
export const unbilled = (contracts: readonly CustomerAmcPackage[]) =>
  contracts.filter(
    ({ awaited_order, vehicle_id, customer_package_id = 0 }) =>
      awaited_order &&
      !contracts.some((contract) => contract.vehicle_id === vehicle_id && (contract.customer_package_id ?? 0) > customer_package_id),
  );

const remainingQuantity = ({ quantity, availed_quantity = 0 }: AmcItem) => round(quantity - availed_quantity, 6);

/** The rows of a new order: one of each included item that isn't used up. */
export function offeredRows({ services, parts, services_list = [], parts_list = [] }: CustomerAmcPackage) {
  const withoutUsedUp = (items: readonly AmcItem[]) => items.filter((item) => remainingQuantity(item) > 0);
  return {
    services: withoutUsedUp(services)
      .flatMap(({ id }) => services_list.find(({ service_id }) => service_id === id) ?? [])
      .map((service): ServiceLineItem => ({ service, quantity: 1, discount: 0, offered: service.price ?? 0 })),
    parts: withoutUsedUp(parts)
      .flatMap(({ id }) => parts_list.find(({ part_id }) => part_id === id) ?? [])
      .map((part): PartLineItem => ({ part, quantity: 1, discount: 0, offered: part.mrp ?? 0 })),
  };
}

/** The contract's discount on an item, in percent. Items that aren't included get the general discount. */
export function discountOn(row: Row, contract: CustomerAmcPackage): { item?: AmcItem; discount: number } {
  const [items, generalDiscount] =
    'part' in row ? [contract.parts, contract.discount_on_parts] : [contract.services, contract.discount_on_services];
  const item = items.find(({ id }) => id === itemId(row));
  return { item, discount: item ? item.discount : generalDiscount };
}

interface Benefit {
  by_contract: 'included' | 'other';
  discount: number;
  /** For how many pieces of the row the discount applies. */
  quantity: number;
}

/**
 * Returns a function that determines the contract's discount on one row after another, until an included item is used up. The contract
 * never replaces a higher discount.
 */
function benefits(contract: CustomerAmcPackage, maySplit: (row: Row) => boolean = () => false) {
  const used = new Map<AmcItem, number>();
  return (row: Row): Benefit | undefined => {
    const { item, discount } = discountOn(row, contract);
    const quantity = toNumber(row.quantity);
    if (!discount || discount < toNumber(row.discount)) return undefined;
    if (!item) return { by_contract: 'other', discount, quantity };
    const before = used.get(item) ?? 0;
    const remaining = round(remainingQuantity(item) - before, 6);
    if (quantity > remaining && !(remaining > 0 && maySplit(row))) return undefined;
    const covered = Math.min(quantity, remaining);
    used.set(item, before + covered);
    return { by_contract: 'included', discount, quantity: covered };
  };
}

const withBenefit = <R extends Row>(row: R, { by_contract, discount }: Benefit): R => ({ ...discountByOrder(row, discount), by_contract });

/** The contract's discount on each row. Rows that already use an included item come first. */
function benefitsOf<R extends Row>(rows: readonly R[], contract: CustomerAmcPackage, maySplit?: (row: Row) => boolean) {
  const benefitOf = benefits(contract, maySplit);
  const inTurn = [...rows.filter(isIncluded), ...rows.filter((row) => !isIncluded(row))];
  return new Map(inTurn.map((row) => [row, benefitOf(row)]));
}

/**
 * Adds the contract's discounts to the rows. Rows without one don't change. If the discount only applies to some pieces of a row, these get
 * a separate row if `maySplit` allows it.
 */
export function applyContract<R extends Row>(rows: readonly R[], contract: CustomerAmcPackage, maySplit?: (row: Row) => boolean): R[] {
  const found = benefitsOf(rows, contract, maySplit);
  return rows.flatMap((row) => {
    const benefit = found.get(row);
    if (!benefit) return [row];
    const rest = round(toNumber(row.quantity) - benefit.quantity, 6);
    if (!rest) return [withBenefit(row, benefit)];
    return [withBenefit({ ...row, quantity: benefit.quantity }, benefit), followDiscount({ ...row, quantity: rest })];
  });
}

/** Whether the contract would give these rows a higher discount than they have. */
export const givesMore = (rows: readonly Row[], contract: CustomerAmcPackage, maySplit?: (row: Row) => boolean): boolean =>
  [...benefitsOf(rows, contract, maySplit)].some(([row, benefit]) => !!benefit && benefit.discount > toNumber(row.discount));

/** Included items that aren't used up, but of which the rows need more than is left. */
export function scarceItems(rows: readonly Row[], items: readonly AmcItem[]): { name: string; left: number }[] {
  const requiredQuantity = (id: number) => rows.reduce((sum, row) => (itemId(row) === id ? sum + toNumber(row.quantity) : sum), 0);
  return items.flatMap((item) => {
    const left = remainingQuantity(item);
    return item.discount && left > 0 && requiredQuantity(item.id) > left ? [{ name: item.item_name, left }] : [];
  });
}

/** Marks the rows of a stored order that have the contract's discount. Only the percent shows which ones do. */
export function recognizeContract<R extends Row>(rows: readonly R[], contract: CustomerAmcPackage): R[] {
  const benefitOf = benefits(contract);
  return rows.map((row) => {
    const benefit = toNumber(row.discount) === discountOn(row, contract).discount ? benefitOf(row) : undefined;
    return benefit ? withBenefit(row, benefit) : row;
  });
}

/** Replaces the contract's discount by that of the package or the one agreed with the customer. */
export const withoutContract = <R extends Row>(row: R): R =>
  row.by_contract ? { ...discountByPercent(row, row.by_package || row.by_credit || 0), by_contract: undefined } : row;

/** Removes the contract's discount from rows whose quantity now exceeds what the contract has left. */
export function dropExceeded<R extends Row>(rows: readonly R[], contract: CustomerAmcPackage): R[] {
  const benefitOf = benefits(contract);
  return rows.map((row) => (!isIncluded(row) || benefitOf(row) ? row : withoutContract(row)));
}
