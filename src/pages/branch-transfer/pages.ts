import type { PageTable } from '../../app/core/page-table';
import { STOCK_READERS } from '../../app/core/roles';
import type { BranchStockSummary } from '../../backend/stock';
import type { StoredStockInRequest, StoredStockOutRequest } from '../../backend/transfers';

declare module '../../app/core/page-table' {
  interface PageParams {
    InterBranchStockTransferPage: object;
    /** What this branch asks of another; without parameters a new request. */
    CreateInterBranchTransferRequestPage: { stockinRequest?: StoredStockInRequest };
    /** What this branch gives to another; without parameters a delivery that nobody asked for. */
    CreateInterBranchDeliveryRequestPage: { stockoutRequestData?: StoredStockOutRequest };
    ViewBranchStocksNewPage: { part_id: number | null };
    ViewBranchStocksPage: { part_id: number | null };
    /** One part of another branch, added to a request that is being written or asked for alone. */
    ListBranchIbtRequestPage: { stockSummaryGroup: BranchStockSummary };
    CreateSelectedpartInterbranchtransferRequestPage: { stockSummaryGroup: BranchStockSummary };
  }
}

export const branchTransferPages = {
  InterBranchStockTransferPage: { path: 'inter-branch-stock-transfer', roles: STOCK_READERS },
  CreateInterBranchTransferRequestPage: { path: 'create-inter-branch-transfer-request', roles: STOCK_READERS },
  CreateInterBranchDeliveryRequestPage: { path: 'create-inter-branch-delivery-request', roles: STOCK_READERS },
  ViewBranchStocksNewPage: { path: 'tabs/private/view-branch-stocks-new' },
  ViewBranchStocksPage: { path: 'view-branch-stocks', roles: STOCK_READERS },
  ListBranchIbtRequestPage: { path: 'list-branch-request', roles: STOCK_READERS },
  CreateSelectedpartInterbranchtransferRequestPage: { path: 'create-part-transfer-request', roles: STOCK_READERS },
} satisfies Partial<PageTable>;
