import type { PageTable } from '#core/pages/page-table';
import { PARTS_APPROVAL, STOCK_AUDIT, STOCK_KEEPERS, STOCK_READERS } from '#core/session/roles';
import type { PartRecord } from '#backend/catalogue';
import type { StockMaster } from '#backend/stock';
import type { PurchaseOrderStatus } from '#backend/value-types';
import type { InventoryFilterData } from '#rules/stock/stock-filter';
import type { FilterKind } from './filter-kinds';
import type { StockFormParams } from './stock-form-model';

declare module '#core/pages/page-table' {
  interface PageParams {
    InventoryNewPage: object;
    /** Filters the inventory, or the list of the page in `page`. */
    FilterComponent: {
      isGenericItem?: boolean;
      isManufactureItem?: boolean;
      isBrandItem?: boolean;
      isVendorItem?: boolean;
      isCategory?: boolean;
      page?: 'PurchaseOrderApprovalNewPage';
      /** Returned to that page. */
      status?: PurchaseOrderStatus;
      /** The previous choice, restored after a reload or when the user returns. */
      kind?: FilterKind;
      filter?: InventoryFilterData;
    };
    InventoryNewStockPage: { mode?: 'CREATE' | 'EDIT'; stock_data: StockMaster; selected_part?: PartRecord; from_stock_audit?: boolean };
    InventoryEditStockPage: StockFormParams;
    InventoryAlertsNewPage: object;
    InventoryPage: object;
    InventoryAddStockPage: StockFormParams & { from_stock_audit?: boolean };
    InventoryAlertsPage: object;
    PartInquiryPage: object;
  }
}

const byMode = ({ mode }: { mode?: 'CREATE' | 'EDIT' }) => (mode === 'CREATE' ? STOCK_KEEPERS : STOCK_READERS);

export const inventoryPages = {
  InventoryNewPage: {
    path: 'tabs/private/inventory/444',
    fixed: true,
    roles: [...STOCK_READERS, PARTS_APPROVAL, STOCK_AUDIT],
    wide: true,
    load: () => import('./inventory-new/inventory-new.page'),
  },
  FilterComponent: { path: 'tabs/private/filter-component', load: () => import('./filter-component/filter-component.page') },
  InventoryNewStockPage: {
    path: 'tabs/private/inventory-add-new-stock',
    roles: byMode,
    needs: { stock: ['stock_data'] },
    load: () => import('./inventory-new-stock/inventory-new-stock.page'),
  },
  InventoryEditStockPage: {
    path: 'tabs/private/inventory-edit-stock',
    roles: STOCK_KEEPERS,
    load: () => import('./inventory-edit-stock/inventory-edit-stock.page'),
  },
  InventoryAlertsNewPage: {
    path: 'tabs/private/inventory-alerts-new',
    wide: true,
    load: () => import('./inventory-alerts-new/inventory-alerts-new.page'),
  },

  // the older inventory, for users who are used to it
  InventoryPage: {
    path: 'inventory-old',
    fixed: true,
    roles: [...STOCK_READERS, PARTS_APPROVAL],
    wide: true,
    back: 'InventoryNewPage',
    load: () => import('./inventory/inventory.page'),
  },
  InventoryAddStockPage: {
    path: 'inventory-add-stock',
    roles: byMode,
    load: () => import('./inventory-add-stock/inventory-add-stock.page'),
  },
  InventoryAlertsPage: {
    path: 'inventory-alerts',
    roles: STOCK_READERS,
    wide: true,
    load: () => import('./inventory-alerts/inventory-alerts.page'),
  },
  PartInquiryPage: { path: 'part-inquiry', load: () => import('./part-inquiry/part-inquiry.page') },
} satisfies Partial<PageTable>;
