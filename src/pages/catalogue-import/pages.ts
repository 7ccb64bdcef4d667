import type { PageTable } from '#core/pages/page-table';
import { CATALOGUE_WRITERS, CUSTOMER_MANAGERS, STOCK_KEEPERS } from '#core/session/roles';
import type { ItemType } from '#backend/value-types';
import type { CategoryTreeNode } from '#rules/stock/category-tree';
import type { CategoryForm } from './create-category/create-category.page';
import type { HistoryParams } from './csv-upload/csv-history';
import type { CsvUploadParams } from './csv-upload/csv-upload.model';

declare module '#core/pages/page-table' {
  interface PageParams {
    MultiLevelCategoryPage: { type: ItemType };
    CreateCategoryPage: {
      mode?: 'CREATE' | 'EDIT';
      type: ItemType;
      existing_category?: CategoryTreeNode;
      typed?: Partial<CategoryForm>;
    };
    /** The prices agreed with a customer. */
    PricingListPage: { customerId: number; name: string };
    CsvUploadHistoryPage: Partial<HistoryParams>;
    NewCsvUploadHistoryPage: Partial<HistoryParams>;
    GarageItemsCsvUploadPage: Partial<CsvUploadParams> & { garageId?: number };
  }
}

export const catalogueImportPages = {
  MultiLevelCategoryPage: { path: 'multi-level-category', load: () => import('./multi-level-category/multi-level-category.page') },
  CreateCategoryPage: { path: 'create-category', roles: CATALOGUE_WRITERS, load: () => import('./create-category/create-category.page') },
  CsvUploadHistoryPage: { path: 'csv-upload-history', load: () => import('./csv-upload-history/csv-upload-history.page') },
  NewCsvUploadHistoryPage: { path: 'new-csv-upload-history', load: () => import('./new-csv-upload-history/new-csv-upload-history.page') },
  GarageItemsCsvUploadPage: {
    path: 'garage-items-csv-upload',
    roles: STOCK_KEEPERS,
    load: () => import('./garage-items-csv-upload/garage-items-csv-upload.page'),
  },
  PricingListPage: {
    path: 'pricing-list',
    roles: CUSTOMER_MANAGERS,
    needs: { customer: ['customerId'] },
    load: () => import('./pricing-list/pricing-list.page'),
  },
} satisfies Partial<PageTable>;
