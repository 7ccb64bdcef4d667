import type { OrderStatus } from '#backend/value-types';
import { BILLED, IN_WORK } from '#rules/orders/status';

export type SortField = 'orderId' | 'estimatedDeliveryTime' | 'orderFulfilmentDateTime' | 'completionDate' | 'invoiceId';

const STATUSES: Record<SortField, readonly OrderStatus[] | 'ANY'> = {
  orderId: 'ANY',
  estimatedDeliveryTime: IN_WORK,
  orderFulfilmentDateTime: BILLED,
  completionDate: ['COMPLETED'],
  invoiceId: BILLED,
};

/** The fields by which orders in these statuses can be sorted. For example, open orders have no invoice number. */
export function sortFields(selected: OrderStatus | OrderStatus[]): SortField[] {
  const fields = Object.entries(STATUSES) as [SortField, readonly OrderStatus[] | 'ANY'][];
  return fields
    .filter(([, statuses]) => statuses === 'ANY' || statuses.some((status) => [selected].flat().includes(status)))
    .map(([field]) => field);
}
