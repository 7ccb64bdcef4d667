import type { PageTable } from '../../app/core/page-table';
import { STOCK_READERS } from '../../app/core/roles';
import type { TransferStatus } from '../../backend/words';

declare module '../../app/core/page-table' {
  interface PageParams {
    InterBranchStockTransferPage: object;
    /** What this branch asks of another; without parameters a new request. */
    CreateInterBranchTransferRequestPage: {
      pageStatus?: TransferStatus;
      garage_id?: number;
      stockinParts?: object[];
      stockinPartIds?: number[];
      stockinRequest?: object;
    };
    /** What this branch gives to another. */
    CreateInterBranchDeliveryRequestPage: {
      pageType: 'CREATE' | 'EDIT' | 'NON_EDITABLE';
      stockoutRequestData?: object;
      partsArrayFromIbtStockTransfer?: object[];
      isStatusTransit?: boolean;
      isStatusCancelled?: boolean;
    };
    ViewBranchStocksNewPage: { part_id: number | null };
    ViewBranchStocksPage: { part_id: number | null };
    /** One part of another branch, added to a request that is being written or asked for alone. */
    ListBranchIbtRequestPage: { stockSummaryGroup: object };
    CreateSelectedpartInterbranchtransferRequestPage: { stockSummaryGroup: object; garageName: string };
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
