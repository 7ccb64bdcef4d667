import type { PageTable } from '../../app/core/page-table';
import { INVOICE_EDITORS } from '../../app/core/roles';

declare module '../../app/core/page-table' {
  interface PageParams {
    InventoryCounterSalePage: { customer_data?: object; vehicle_data?: object };
    /** The returns of one order; a new one must know what came back before. */
    PartReturnPage: { orderData: object; parts?: object[]; service?: object[] };
    SalesOrderReturnPage: {
      orderData: object;
      partsMap?: object[];
      serviceMap?: object[];
      partQtyMap: Map<number, number>;
      serviceQtyMap: Map<number, number>;
      totalPartQty: number;
      totalServiceQty: number;
      isRetrunedData: boolean;
    };
    ShowSaleOrderPage: { orderData: object };
  }
}

export const counterSalePages = {
  InventoryCounterSalePage: { path: 'inventory-counter-sale', roles: INVOICE_EDITORS },
  PartReturnPage: { path: 'part-return' },
  SalesOrderReturnPage: { path: 'sales-order-return' },
  ShowSaleOrderPage: { path: 'show-sale-order' },
} satisfies Partial<PageTable>;
