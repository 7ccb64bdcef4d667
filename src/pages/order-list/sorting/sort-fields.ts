import type { OrderStatus } from '#backend/words';

export type SortField = 'orderId' | 'estimatedDeliveryTime' | 'orderFulfilmentDateTime' | 'completionDate' | 'invoiceId';

const WORK: OrderStatus[] = ['CREATED', 'IN_PROGRESS'];
const FINISHED: OrderStatus[] = ['PAYMENT_DUE', 'PAYMENT_DONE', 'COMPLETED'];
const STATUSES: Record<SortField, OrderStatus[] | 'ANY'> = {
  orderId: 'ANY',
  estimatedDeliveryTime: WORK,
  orderFulfilmentDateTime: FINISHED,
  completionDate: ['COMPLETED'],
  invoiceId: FINISHED,
};

/** What orders in these statuses can be sorted by: open work has no invoice number. */
export function sortFields(shown: OrderStatus | OrderStatus[]): SortField[] {
  const fields = Object.entries(STATUSES) as [SortField, OrderStatus[] | 'ANY'][];
  return fields.filter(([, fit]) => fit === 'ANY' || fit.some((status) => [shown].flat().includes(status))).map(([field]) => field);
}
