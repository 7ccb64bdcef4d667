import type { AmcItem, CustomerAmcPackage } from '#backend/contracts';
import type { BreakupItem, Order } from '#backend/orders';
import { discountByOrder, discountByPercent, followDiscount } from '#rules/money/discount';
import { round, toNumber } from '#rules/money/rounding';
import { itemId, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';

type Row = ServiceLineItem | PartLineItem;
type Line = Partial<Pick<BreakupItem, 'quantity' | 'discount'>> & { service_id?: number; part_id?: number; part_stock_status?: string };

/** What the customer has paid for with the contract keeps its discount, whatever the order is given. */
export const isIncluded = ({ by_contract }: Row) => by_contract === 'included';

/**
 * What the services of an order, or its parts, used up of an included item: only what took its discount. The rest was paid for, or is back
 * at the parts desk.
 */
export const usedQuantity = ({ id, discount }: Partial<AmcItem>, lines: readonly Line[] = []): number =>
  lines
    .filter((line) => (line.service_id ?? line.part_id) === id && discount && line.discount === discount)
    .filter(({ part_stock_status }) => part_stock_status !== 'RETURNED')
    .reduce((sum, { quantity = 0 }) => round(sum + quantity, 6), 0);

/** The contract as it was before this order, whose own lines don't count against it. */
export function contractBefore(contract: CustomerAmcPackage, order: Order): CustomerAmcPackage {
  const before = (items: readonly AmcItem[], lines: readonly Line[]) =>
    items.map((item) => ({ ...item, availed_quantity: round((item.availed_quantity ?? 0) - usedQuantity(item, lines), 6) }));
  return {
    ...contract,
    services: before(contract.services, order.services_break_up),
    parts: before(contract.parts, order.parts_break_up),
  };
}

/** Contracts whose sale is still to be finished. Once its vehicle has a newer one, a contract isn't any more: it would be billed twice. */
export const unbilled = (contracts: readonly CustomerAmcPackage[]) =>
  contracts.filter(
    ({ awaited_order, vehicle_id, customer_package_id = 0 }) =>
      awaited_order &&
      !contracts.some((contract) => contract.vehicle_id === vehicle_id && (contract.customer_package_id ?? 0) > customer_package_id),
  );

const leftOf = ({ quantity, availed_quantity = 0 }: AmcItem) => round(quantity - availed_quantity, 6);

/** What a new order begins with: one of each item that is left. */
export function offeredRows({ services, parts, services_list = [], parts_list = [] }: CustomerAmcPackage) {
  const left = (items: readonly AmcItem[]) => items.filter((item) => leftOf(item) > 0);
  return {
    services: left(services)
      .flatMap(({ id }) => services_list.find(({ service_id }) => service_id === id) ?? [])
      .map((service): ServiceLineItem => ({ service, quantity: 1, discount: 0, offered: service.price ?? 0 })),
    parts: left(parts)
      .flatMap(({ id }) => parts_list.find(({ part_id }) => part_id === id) ?? [])
      .map((part): PartLineItem => ({ part, quantity: 1, discount: 0, offered: part.mrp ?? 0 })),
  };
}

/** What the contract takes off an item, as long as there is some of it, or off everything that it doesn't include. */
export function discountOn(row: Row, contract: CustomerAmcPackage): { item?: AmcItem; discount: number } {
  const [items, otherwise] =
    'part' in row ? [contract.parts, contract.discount_on_parts] : [contract.services, contract.discount_on_services];
  const item = items.find(({ id }) => id === itemId(row));
  return { item, discount: item ? item.discount : otherwise };
}

interface Benefit {
  by_contract: 'included' | 'other';
  discount: number;
  /** How many pieces of the row get the discount. */
  quantity: number;
}

/**
 * Tells row after row what the contract gives on it, until the quantity of an included item has run out. Nobody pays more because of a
 * contract.
 */
function benefits(contract: CustomerAmcPackage, maySplit: (row: Row) => boolean = () => false) {
  const used = new Map<AmcItem, number>();
  return (row: Row): Benefit | undefined => {
    const { item, discount } = discountOn(row, contract);
    const quantity = toNumber(row.quantity);
    if (!discount || discount < toNumber(row.discount)) return undefined;
    if (!item) return { by_contract: 'other', discount, quantity };
    const before = used.get(item) ?? 0;
    const left = round(leftOf(item) - before, 6);
    if (quantity > left && !(left > 0 && maySplit(row))) return undefined;
    const taken = Math.min(quantity, left);
    used.set(item, before + taken);
    return { by_contract: 'included', discount, quantity: taken };
  };
}

const withBenefit = <R extends Row>(row: R, { by_contract, discount }: Benefit): R => ({ ...discountByOrder(row, discount), by_contract });

/** What the contract gives on each row. What rows hold of an included item already is theirs first. */
function benefitsOf<R extends Row>(rows: readonly R[], contract: CustomerAmcPackage, maySplit?: (row: Row) => boolean) {
  const benefitOf = benefits(contract, maySplit);
  const inTurn = [...rows.filter(isIncluded), ...rows.filter((row) => !isIncluded(row))];
  return new Map(inTurn.map((row) => [row, benefitOf(row)]));
}

/**
 * The rows with the contract's discounts. Where it gives nothing, a row stays as it is. Where it gives something on fewer pieces, these
 * get a row of their own, if the row may be split.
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

/** Whether the contract would take more off these rows than they are given. */
export const givesMore = (rows: readonly Row[], contract: CustomerAmcPackage, maySplit?: (row: Row) => boolean): boolean =>
  [...benefitsOf(rows, contract, maySplit)].some(([row, benefit]) => !!benefit && benefit.discount > toNumber(row.discount));

/** Included items of which there is something left, but less than these rows hold. */
export function scarceItems(rows: readonly Row[], items: readonly AmcItem[]): { name: string; left: number }[] {
  const wanted = (id: number) => rows.reduce((sum, row) => (itemId(row) === id ? sum + toNumber(row.quantity) : sum), 0);
  return items.flatMap((item) => {
    const left = leftOf(item);
    return item.discount && left > 0 && wanted(item.id) > left ? [{ name: item.item_name, left }] : [];
  });
}

/** In a stored order nothing but the percent tells which lines took the contract's discount. */
export function recognizeContract<R extends Row>(rows: readonly R[], contract: CustomerAmcPackage): R[] {
  const benefitOf = benefits(contract);
  return rows.map((row) => {
    const benefit = toNumber(row.discount) === discountOn(row, contract).discount ? benefitOf(row) : undefined;
    return benefit ? withBenefit(row, benefit) : row;
  });
}

/** The discount of its package, or the one agreed with the customer, applies again. */
export const withoutContract = <R extends Row>(row: R): R =>
  row.by_contract ? { ...discountByPercent(row, row.by_package || row.by_credit || 0), by_contract: undefined } : row;

/** Rows of which there are more by now than the contract has left are charged in full. */
export function dropExceeded<R extends Row>(rows: readonly R[], contract: CustomerAmcPackage): R[] {
  const benefitOf = benefits(contract);
  return rows.map((row) => (!isIncluded(row) || benefitOf(row) ? row : withoutContract(row)));
}
