import { adminPages } from '#pages/admin/pages';
import { appointmentsPages } from '#pages/appointments/pages';
import { branchTransferPages } from '#pages/branch-transfer/pages';
import { catalogueImportPages } from '#pages/catalogue-import/pages';
import { cataloguePages } from '#pages/catalogue/pages';
import { counterSalePages } from '#pages/counter-sale/pages';
import { customersPages } from '#pages/customers/pages';
import { dashboardsPages } from '#pages/dashboards/pages';
import { engagementPages } from '#pages/engagement/pages';
import { financePages } from '#pages/finance/pages';
import { inspectionsPages } from '#pages/inspections/pages';
import { integrationsPages } from '#pages/integrations/pages';
import { inventoryPages } from '#pages/inventory/pages';
import { invoicesPages } from '#pages/invoices/pages';
import { orderDetailsPages } from '#pages/order-details/pages';
import { orderEditorPages } from '#pages/order-editor/pages';
import { orderIntakePages } from '#pages/order-intake/pages';
import { orderListPages } from '#pages/order-list/pages';
import { packagesPages } from '#pages/packages/pages';
import { paymentsPages } from '#pages/payments/pages';
import { purchasingPages } from '#pages/purchasing/pages';
import { reportsPages } from '#pages/reports/pages';
import { signinPages } from '#pages/signin/pages';
import { stockAuditPages } from '#pages/stock-audit/pages';
import { stockInPages } from '#pages/stock-in/pages';
import { vehiclesPages } from '#pages/vehicles/pages';
import { vendorsPages } from '#pages/vendors/pages';
import { workshopPages } from '#pages/workshop/pages';
import type { PageTable } from '#core/pages/page-table';
import { framePages } from './frame-pages';

/** All pages by their key. If a page is declared in `PageParams` but missing here, the compiler reports it. */
export const pages: PageTable = {
  ...framePages,
  ...adminPages,
  ...appointmentsPages,
  ...branchTransferPages,
  ...catalogueImportPages,
  ...cataloguePages,
  ...counterSalePages,
  ...customersPages,
  ...dashboardsPages,
  ...engagementPages,
  ...financePages,
  ...inspectionsPages,
  ...integrationsPages,
  ...inventoryPages,
  ...invoicesPages,
  ...orderDetailsPages,
  ...orderEditorPages,
  ...orderIntakePages,
  ...orderListPages,
  ...packagesPages,
  ...paymentsPages,
  ...purchasingPages,
  ...reportsPages,
  ...signinPages,
  ...stockAuditPages,
  ...stockInPages,
  ...vehiclesPages,
  ...vendorsPages,
  ...workshopPages,
};
