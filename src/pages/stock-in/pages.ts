import type { PageTable } from '#core/pages/page-table';
import { STOCK_KEEPERS } from '#core/session/roles';
import type { TaxCategory } from '#backend/lists';
import type { PurchaseOrder } from '#backend/purchase-orders';
import type { StockPurchase } from '#backend/stock-in';

declare module '#core/pages/page-table' {
  interface PageParams {
    /** Adds a delivery to the stock, with or without a purchase order, or corrects a stored one. */
    InventoryStockInNewPage: {
      purchaseOrder?: PurchaseOrder;
      purchaseOrderId?: number;
      allTax?: TaxCategory[];
      accountStockinEdit?: boolean;
    };
    StokinListPage: object;
    StockPurchaseHistoryPage: { purchaseOrderData: PurchaseOrder | StockPurchase; po_id?: string | number; ref_no?: string };
    InventoryStockInPage: { purchaseOrderId?: number; showWarning?: boolean };
  }
}

export const stockInPages = {
  InventoryStockInNewPage: {
    path: 'tabs/private/inventory-stock-in',
    roles: STOCK_KEEPERS,
    load: () => import('./inventory-stock-in-new/inventory-stock-in-new.page'),
  },
  StokinListPage: {
    path: 'tabs/private/stokin-list',
    wide: true,
    backFromRoot: 'InventoryNewPage',
    load: () => import('./stokin-list/stokin-list.page'),
  },
  StockPurchaseHistoryPage: {
    path: 'tabs/private/stock-purchase-history',
    needs: { purchase: ['purchaseOrderData'] },
    load: () => import('./stock-purchase-history/stock-purchase-history.page'),
  },

  // the older form, with everything on one page
  InventoryStockInPage: {
    path: 'inventory-stock-in',
    roles: STOCK_KEEPERS,
    load: () => import('./inventory-stock-in/inventory-stock-in.page'),
  },
} satisfies Partial<PageTable>;
