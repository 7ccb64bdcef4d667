import type { PageTable } from '../../app/core/page-table';
import { CUSTOMER_MANAGERS } from '../../app/core/roles';
import type { ComponentCategory } from '../../backend/catalogue';
import type { ItemType } from '../../backend/words';

declare module '../../app/core/page-table' {
  interface PageParams {
    MultiLevelCategoryPage: { type: ItemType };
    CreateCategoryPage: { mode?: 'CREATE' | 'EDIT'; type: ItemType; existing_category?: ComponentCategory };
    /** The prices agreed with one customer. */
    PricingListPage: { customerId: number; name: string };
    CsvUploadHistoryPage: { type: string; heading: string };
  }
}

export const catalogueImportPages = {
  MultiLevelCategoryPage: { path: 'multi-level-category' },
  CreateCategoryPage: { path: 'create-category' },
  PricingListPage: { path: 'pricing-list', roles: CUSTOMER_MANAGERS },
  CsvUploadHistoryPage: { path: 'csv-upload-history' },
} satisfies Partial<PageTable>;
