import type { PageTable } from '#core/pages/page-table';
import { ORDER_READERS, PAYMENT } from '#core/session/roles';
import type { OrderStatus } from '#backend/value-types';

declare module '#core/pages/page-table' {
  interface PageParams {
    /** `status`: the statuses that the list shows at first. */
    RepairOrder: { status?: OrderStatus | OrderStatus[] };
    OrderSearchPage: object;
  }
}

export const orderListPages = {
  RepairOrder: {
    path: 'repair-order',
    roles: [...ORDER_READERS, PAYMENT],
    back: 'Dashboard',
    wide: true,
    load: () => import('./repair-order/repair-order.page'),
  },
  OrderSearchPage: { path: 'order-search', roles: ORDER_READERS, wide: true, load: () => import('./order-search/order-search.page') },
} satisfies Partial<PageTable>;
