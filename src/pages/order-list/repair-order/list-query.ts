import { daysOf } from '#shared/period/period';
import type { OrderFilter } from '#backend/orders';
import type { OrderStatus } from '#backend/value-types';
import { newOrderFilter, type OrderFilterData } from '#blocks/orders/order-filter';
import type { Sorting } from '../sorting/sorting.dialog';

const DEFAULT_STATUSES: OrderStatus[] = [
  'CREATED',
  'IN_PROGRESS',
  'VEHICLE_READY',
  'PAYMENT_DUE',
  'PAYMENT_DONE',
  'COMPLETED',
  'CANCELLED',
];
const FINISHED: OrderStatus[] = ['PAYMENT_DONE', 'COMPLETED'];

/** The initial filter. There are many finished orders, so only those of this month are shown. */
export function firstFilter(group: OrderStatus[], today: string): OrderFilterData {
  if (!group.some((status) => FINISHED.includes(status))) return newOrderFilter({ status: group.length ? group : DEFAULT_STATUSES });
  return newOrderFilter({ status: group, day: 'THIS_MONTH', range_values: daysOf('THIS_MONTH', today) });
}

/** The statuses that filter the list. Empty if all default ones are included. */
export const filteringStatuses = (status: readonly OrderStatus[]) =>
  DEFAULT_STATUSES.every((orderStatus) => status.includes(orderStatus)) ? [] : status;
/** The statuses to show: the default ones if the user has chosen none. */
export const shownStatuses = (status: readonly OrderStatus[]): readonly OrderStatus[] => (status.length ? status : DEFAULT_STATUSES);

/** Whether the list includes all due orders, or all of them with or without credit. */
export const includesAllDues = ({ status, day, tags, isDelayed }: OrderFilterData) =>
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
