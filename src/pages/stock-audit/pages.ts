import type { PageTable } from '../../app/core/page-table';
import { GARAGE_OWNER, STOCK_AUDIT, STOCK_READERS } from '../../app/core/roles';
import type { StockAudit } from '../../backend/audits';

declare module '../../app/core/page-table' {
  interface PageParams {
    StockAuditPage: object;
    CreateStockAuditPage: object;
    EditStockAuditPage: { data: StockAudit; pageMode: 'View' | 'Edit' };
  }
}

export const stockAuditPages = {
  StockAuditPage: { path: 'tabs/private/stock-audit', roles: [GARAGE_OWNER, STOCK_AUDIT] },
  CreateStockAuditPage: { path: 'tabs/private/create-stock-audit', roles: [...STOCK_READERS, STOCK_AUDIT] },
  EditStockAuditPage: { path: 'tabs/private/edit-stock-audit', roles: [...STOCK_READERS, STOCK_AUDIT] },
} satisfies Partial<PageTable>;
