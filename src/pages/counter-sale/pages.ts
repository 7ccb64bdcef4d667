import type { PageTable } from '#core/pages/page-table';
import { CASHIERS, INVOICE_EDITORS } from '#core/session/roles';
import type { CustomerData } from '#backend/customers';
import type { Order, OrderReturn } from '#backend/orders';
import type { UserCar } from '#backend/vehicles';
import type { SaleDraft } from './inventory-counter-sale/sale';
import type { ReturnDraft } from './sales-order-return/return-form';

declare module '#core/pages/page-table' {
  interface PageParams {
    /** `customer_data` and `vehicle_data` are only used together. */
    InventoryCounterSalePage: {
      customer_data?: CustomerData;
      vehicle_data?: UserCar;
      /** Stored by the page itself, so that it survives a reload. */
      typed?: SaleDraft;
    };
    /** The returns of an order. */
    PartReturnPage: { orderData: Order };
    SalesOrderReturnPage: {
      orderData: Order;
      /** Stored by the page itself, so that it survives a reload. */
      typed?: ReturnDraft;
    };
    ShowSaleOrderPage: { orderData: OrderReturn };
  }
}

export const counterSalePages = {
  InventoryCounterSalePage: {
    path: 'inventory-counter-sale',
    wide: true,
    roles: INVOICE_EDITORS,
    load: () => import('./inventory-counter-sale/inventory-counter-sale.page'),
  },
  PartReturnPage: {
    path: 'part-return',
    roles: CASHIERS,
    needs: { order: ['orderData'] },
    load: () => import('./part-return/part-return.page'),
  },
  SalesOrderReturnPage: {
    path: 'sales-order-return',
    roles: CASHIERS,
    needs: { order: ['orderData'] },
    load: () => import('./sales-order-return/sales-order-return.page'),
  },
  ShowSaleOrderPage: {
    path: 'show-sale-order',
    needs: { order: ['orderData'] },
    load: () => import('./show-sale-order/show-sale-order.page'),
  },
} satisfies Partial<PageTable>;
