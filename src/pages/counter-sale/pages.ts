import type { PageTable } from '../../app/core/page-table';
import { INVOICE_EDITORS } from '../../app/core/roles';
import type { CustomerData } from '../../backend/customers';
import type { Order, OrderReturn } from '../../backend/orders';
import type { UserCar } from '../../backend/vehicles';

declare module '../../app/core/page-table' {
  interface PageParams {
    InventoryCounterSalePage: { customer_data?: CustomerData; vehicle_data?: UserCar };
    /** The returns of one order; a new one must know what came back before. */
    PartReturnPage: { orderData: Order };
    SalesOrderReturnPage: { orderData: Order; partQtyMap: Map<number, number>; serviceQtyMap: Map<number, number> };
    ShowSaleOrderPage: { orderData: OrderReturn };
  }
}

export const counterSalePages = {
  InventoryCounterSalePage: { path: 'inventory-counter-sale', roles: INVOICE_EDITORS },
  PartReturnPage: { path: 'part-return' },
  SalesOrderReturnPage: { path: 'sales-order-return' },
  ShowSaleOrderPage: { path: 'show-sale-order' },
} satisfies Partial<PageTable>;
