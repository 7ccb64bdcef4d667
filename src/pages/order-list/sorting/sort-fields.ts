import type { OrderStatus } from '#backend/words';
import { BILLED, IN_WORK } from '#rules/orders/status';

export type SortField = 'orderId' | 'estimatedDeliveryTime' | 'orderFulfilmentDateTime' | 'completionDate' | 'invoiceId';

const STATUSES: Record<SortField, readonly OrderStatus[] | 'ANY'> = {
  orderId: 'ANY',
  estimatedDeliveryTime: IN_WORK,
  orderFulfilmentDateTime: BILLED,
  completionDate: ['COMPLETED'],
  invoiceId: BILLED,
};

/** What orders in these statuses can be sorted by: open work has no invoice number. */
export function sortFields(shown: OrderStatus | OrderStatus[]): SortField[] {
  const fields = Object.entries(STATUSES) as [SortField, readonly OrderStatus[] | 'ANY'][];
  return fields.filter(([, fit]) => fit === 'ANY' || fit.some((status) => [shown].flat().includes(status))).map(([field]) => field);
}
