import type { PageTable } from '#core/pages/page-table';
import { STOCK_AUDIT, STOCK_COUNTERS, STOCK_READERS } from '#core/session/roles';
import type { StockAudit } from '#backend/audits';

declare module '#core/pages/page-table' {
  interface PageParams {
    StockAuditPage: object;
    CreateStockAuditPage: object;
    EditStockAuditPage: { data: StockAudit; pageMode: 'View' | 'Edit' };
  }
}

export const stockAuditPages = {
  StockAuditPage: {
    path: 'tabs/private/stock-audit',
    roles: STOCK_COUNTERS,
    back: 'InventoryNewPage',
    load: () => import('./stock-audit/stock-audit.page'),
  },
  CreateStockAuditPage: {
    path: 'tabs/private/create-stock-audit',
    roles: STOCK_COUNTERS,
    load: () => import('./create-stock-audit/create-stock-audit.page'),
  },
  EditStockAuditPage: {
    path: 'tabs/private/edit-stock-audit',
    roles: [...STOCK_READERS, STOCK_AUDIT],
    needs: { audit: ['data'] },
    load: () => import('./edit-stock-audit/edit-stock-audit.page'),
  },
} satisfies Partial<PageTable>;
