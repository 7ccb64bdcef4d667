import type { PageTable } from '#core/pages/page-table';
import { STOCK_READERS } from '#core/session/roles';
import type { BranchStockSummary } from '#backend/stock';
import type { StoredStockInRequest, StoredStockOutRequest } from '#backend/transfers';
import type { Amount } from '#rules/money/rounding';
import type { RequestDraft } from './create-inter-branch-transfer-request/create-inter-branch-transfer-request.page';
import type { TransferSegment } from './inter-branch-stock-transfer/inter-branch-stock-transfer.page';

/** The inventory page from which the user came, and to which they return. */
type Inventory = 'InventoryNewPage' | 'InventoryPage';

declare module '#core/pages/page-table' {
  interface PageParams {
    /** `ibtRequestType` is the list that is shown first. */
    InterBranchStockTransferPage: { ibtRequestType?: TransferSegment };
    /** A request for parts from another branch. Without parameters, a new one. */
    CreateInterBranchTransferRequestPage: { stockinRequest?: StoredStockInRequest; typed?: RequestDraft };
    /** A delivery to another branch. Without parameters, a new one that no branch has requested. */
    CreateInterBranchDeliveryRequestPage: { stockoutRequestData?: StoredStockOutRequest };
    ViewBranchStocksNewPage: { part_id: number | null };
    ViewBranchStocksPage: { part_id: number | null; inventory?: Inventory };
    /** Requests a part from another branch, either in an existing draft or in a new request. */
    ListBranchIbtRequestPage: { stockSummaryGroup: BranchStockSummary; inventory?: Inventory };
    CreateSelectedpartInterbranchtransferRequestPage: { stockSummaryGroup: BranchStockSummary; inventory?: Inventory; typed?: Amount };
  }
}

const branchStocks = () => import('./view-branch-stocks/view-branch-stocks.page');

export const branchTransferPages = {
  InterBranchStockTransferPage: {
    path: 'inter-branch-stock-transfer',
    roles: STOCK_READERS,
    wide: true,
    load: () => import('./inter-branch-stock-transfer/inter-branch-stock-transfer.page'),
  },
  CreateInterBranchTransferRequestPage: {
    path: 'create-inter-branch-transfer-request',
    roles: STOCK_READERS,
    load: () => import('./create-inter-branch-transfer-request/create-inter-branch-transfer-request.page'),
  },
  CreateInterBranchDeliveryRequestPage: {
    path: 'create-inter-branch-delivery-request',
    roles: STOCK_READERS,
    load: () => import('./create-inter-branch-delivery-request/create-inter-branch-delivery-request.page'),
  },
  ViewBranchStocksNewPage: { path: 'tabs/private/view-branch-stocks-new', needs: { stock: ['part_id'] }, load: branchStocks },
  ViewBranchStocksPage: { path: 'view-branch-stocks', roles: STOCK_READERS, needs: { stock: ['part_id'] }, load: branchStocks },
  ListBranchIbtRequestPage: {
    path: 'list-branch-request',
    roles: STOCK_READERS,
    needs: { stock: ['stockSummaryGroup'] },
    load: () => import('./list-branch-ibt-request/list-branch-ibt-request.page'),
  },
  CreateSelectedpartInterbranchtransferRequestPage: {
    path: 'create-part-transfer-request',
    roles: STOCK_READERS,
    needs: { stock: ['stockSummaryGroup'] },
    load: () => import('./create-selected-part-interbranch-transfer-request/create-selected-part-interbranch-transfer-request.page'),
  },
} satisfies Partial<PageTable>;
