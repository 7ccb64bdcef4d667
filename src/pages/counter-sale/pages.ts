import type { PageTable } from '../../app/core/page-table';
import { INVOICE_EDITORS } from '../../app/core/roles';
import type { CustomerData } from '../../backend/customers';
import type { Order, OrderReturn } from '../../backend/orders';
import type { UserCar } from '../../backend/vehicles';
import type { SaleDraft } from './inventory-counter-sale/sale';

declare module '../../app/core/page-table' {
  interface PageParams {
    /** Customer and vehicle come together or not at all. */
    InventoryCounterSalePage: {
      customer_data?: CustomerData;
      vehicle_data?: UserCar;
      /** Kept by the page itself. */
      typed?: SaleDraft;
    };
    /** The returns of one order; a new one must know what came back before. */
    PartReturnPage: { orderData: Order };
    SalesOrderReturnPage: { orderData: Order; partQtyMap: Map<number, number>; serviceQtyMap: Map<number, number> };
    ShowSaleOrderPage: { orderData: OrderReturn };
  }
}

export const counterSalePages = {
  InventoryCounterSalePage: {
    path: 'inventory-counter-sale',
    roles: INVOICE_EDITORS,
    load: () => import('./inventory-counter-sale/inventory-counter-sale.page'),
  },
  PartReturnPage: { path: 'part-return' },
  SalesOrderReturnPage: { path: 'sales-order-return' },
  ShowSaleOrderPage: { path: 'show-sale-order' },
} satisfies Partial<PageTable>;
