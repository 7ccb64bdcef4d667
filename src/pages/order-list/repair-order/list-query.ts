import { daysOf } from '#shared/period/period';
import type { OrderFilter } from '#backend/orders';
import type { OrderStatus } from '#backend/words';
import { newOrderFilter, type OrderFilterData } from '#blocks/orders/order-filter';
import type { Sorting } from '../sorting/sorting.dialog';

/** What the list shows when nobody says what to show. */
const USUAL: OrderStatus[] = ['CREATED', 'IN_PROGRESS', 'VEHICLE_READY', 'PAYMENT_DUE', 'PAYMENT_DONE', 'COMPLETED', 'CANCELLED'];
const FINISHED: OrderStatus[] = ['PAYMENT_DONE', 'COMPLETED'];

/** Finished orders are many: the list opens on those of this month. */
export function firstFilter(group: OrderStatus[], today: string): OrderFilterData {
  if (!group.some((status) => FINISHED.includes(status))) return newOrderFilter({ status: group.length ? group : USUAL });
  return newOrderFilter({ status: group, day: 'THIS_MONTH', range_values: daysOf('THIS_MONTH', today) });
}

/** The statuses that narrow the list: the usual ones don't. */
export const narrowing = (status: readonly OrderStatus[]) => (USUAL.every((orderStatus) => status.includes(orderStatus)) ? [] : status);
/** Where nobody chose any, the usual ones are shown. */
export const shown = (status: readonly OrderStatus[]): readonly OrderStatus[] => (status.length ? status : USUAL);

/** Whether the list holds all that customers owe the garage, or all of it that is on credit or isn't. */
export const holdsAllDues = ({ status, day, tags, isDelayed }: OrderFilterData) =>
  status.length === 1 && status[0] === 'PAYMENT_DUE' && !day && !tags.length && !isDelayed;

export function queryFrom({ status, range_values, tags, isCreditOrder }: OrderFilterData, sorting?: Sorting): OrderFilter {
  return {
    statuses: status,
    is_credit_order: isCreditOrder,
    date_from: range_values.from,
    date_to: range_values.to,
    sort_by: sorting?.sortBy,
    reverse_order: sorting?.sortingType,
    tag_ids: tags,
    include_invoice: true,
    include_payment: true,
  };
}
