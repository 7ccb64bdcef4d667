import type { PageTable } from '../../app/core/page-table';
import { ORDER_READERS, PAYMENT } from '../../app/core/roles';
import type { OrderStatus } from '../../backend/words';

declare module '../../app/core/page-table' {
  interface PageParams {
    /** The list opens on this status group. */
    RepairOrder: {
      status?: OrderStatus | OrderStatus[];
      ordersDueAmount?: { total_due: number; credit_total_due: number };
      order_id?: number;
    };
    OrderSearchPage: object;
  }
}

export const orderListPages = {
  RepairOrder: { path: 'repair-order', roles: [...ORDER_READERS, PAYMENT] },
  OrderSearchPage: { path: 'order-search', roles: ORDER_READERS },
} satisfies Partial<PageTable>;
