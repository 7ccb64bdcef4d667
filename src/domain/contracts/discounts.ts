import type { AmcItem, CustomerAmcPackage } from '../../backend/contracts';
import type { BreakupItem, Order } from '../../backend/orders';
import { discountByOrder, discountByPercent } from '../money/discount';
import { round, toNumber } from '../money/rounding';
import { itemId, type PartLineItem, type ServiceLineItem } from '../orders/cart';

type Row = ServiceLineItem | PartLineItem;
type Line = Partial<Pick<BreakupItem, 'quantity' | 'discount'>> & { service_id?: number; part_id?: number };

/** What the customer has paid for with the contract keeps its discount, whatever the order is given. */
export const isIncluded = ({ by_contract }: Row) => by_contract === 'included';

/** What the services of an order, or its parts, used up of an included item: only what took its discount. The rest was paid for. */
export const usedQuantity = ({ id, discount }: Partial<AmcItem>, lines: readonly Line[] = []): number =>
  lines
    .filter((line) => (line.service_id ?? line.part_id) === id && discount && line.discount === discount)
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

/** Tells row after row what the contract gives on it, until the quantity of an included item has run out. Nobody pays more for it. */
function benefits(contract: CustomerAmcPackage) {
  const used = new Map<number, number>();
  return (row: Row): { by_contract: 'included' | 'other'; discount: number } | undefined => {
    const [items, otherwise] =
      'part' in row ? [contract.parts, contract.discount_on_parts] : [contract.services, contract.discount_on_services];
    const id = itemId(row);
    const item = items.find((one) => one.id === id);
    const discount = item ? item.discount : otherwise;
    if (!discount || discount < toNumber(row.discount)) return undefined;
    if (!item) return { by_contract: 'other', discount };
    const quantity = (used.get(id) ?? 0) + toNumber(row.quantity);
    if (quantity > leftOf(item)) return undefined;
    used.set(id, quantity);
    return { by_contract: 'included', discount };
  };
}

/** The rows with the contract's discounts. Where it gives nothing, or no longer for so many, a row stays as it is. */
export function applyContract<R extends Row>(rows: readonly R[], contract: CustomerAmcPackage): R[] {
  const benefitOf = benefits(contract);
  return rows.map((row) => {
    const benefit = benefitOf(row);
    return benefit ? { ...discountByOrder(row, benefit.discount), by_contract: benefit.by_contract } : row;
  });
}

/** In a stored order nothing but the percent tells which lines took the contract's discount. */
export function recognizeContract<R extends Row>(rows: readonly R[], contract: CustomerAmcPackage): R[] {
  const applied = applyContract(rows, contract);
  return rows.map((row, index) => (applied[index]!.discount === row.discount ? applied[index]! : row));
}

export const withoutContract = <R extends Row>(row: R): R =>
  row.by_contract ? { ...discountByPercent(row, 0), by_contract: undefined } : row;

/** Rows of which there are more by now than the contract has left are charged in full. */
export function dropExceeded<R extends Row>(rows: readonly R[], contract: CustomerAmcPackage): R[] {
  const benefitOf = benefits(contract);
  return rows.map((row) => (!isIncluded(row) || benefitOf(row) ? row : withoutContract(row)));
}
