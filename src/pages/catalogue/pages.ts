import type { PageTable } from '#core/pages/page-table';
import { CATALOGUE_WRITERS, CREATE_SERVICE_PARTS, EDIT_SERVICE_PARTS, STOCK_READERS, VIEW_SERVICE_PARTS } from '#core/session/roles';
import type { ItemType } from '#backend/value-types';
import type { PartFormParams } from './part-form/part-form-model';
import type { ServiceFormParams } from './service-form/service-form-model';

declare module '#core/pages/page-table' {
  interface PageParams {
    GarageItemsNewPage: object;
    NewAddPartPage: PartFormParams;
    AddNewServicePage: ServiceFormParams;
    MasterServicesPartsHistoryPage: { item_id: number; item_type: ItemType; item_name: string };
    GarageItemsPage: object;
    AddPartModalPage: PartFormParams;
  }
}

export const cataloguePages = {
  GarageItemsNewPage: {
    path: 'tabs/private/garage-items-new',
    wide: true,
    back: 'MyGaragePage',
    load: () => import('./garage-items-new/garage-items-new.page'),
  },
  NewAddPartPage: {
    path: 'tabs/private/new-add-part',
    roles: CATALOGUE_WRITERS,
    load: () => import('./new-add-part/new-add-part.page'),
  },
  AddNewServicePage: {
    path: 'tabs/private/add-new-service',
    roles: CATALOGUE_WRITERS,
    load: () => import('./add-new-service/add-new-service.page'),
  },
  MasterServicesPartsHistoryPage: {
    path: 'master-services-parts-history',
    load: () => import('./master-services-parts-history/master-services-parts-history.page'),
  },

  // the older list and its form
  GarageItemsPage: {
    path: 'garage-items',
    wide: true,
    roles: [...STOCK_READERS, CREATE_SERVICE_PARTS, EDIT_SERVICE_PARTS, VIEW_SERVICE_PARTS],
    load: () => import('./garage-items/garage-items.page'),
  },
  AddPartModalPage: { path: 'add-part', roles: CATALOGUE_WRITERS, load: () => import('./add-part-modal/add-part-modal.page') },
} satisfies Partial<PageTable>;
