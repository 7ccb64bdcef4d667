import type { PageTable } from '../../app/core/page-table';
import type { Garage } from '../../app/core/records';
import { EDIT_INVENTORY, GARAGE_OWNER, REPORT_MANAGEMENT } from '../../app/core/roles';

declare module '../../app/core/page-table' {
  interface PageParams {
    AllReportsPage: object;
    /** One page for many reports; the type is the report's title. */
    ReportsByTypePage: { type: string; reportMetaData?: { customerId: number } };
    ReportingPage: { type?: 'incomeBynewoldCustomer' };
    RevenueReportPage: object;
    TechnicianReportPage: object;
    CustomerTagWiseReportPage: { tagType?: 'CUSTOMERS_TAG_REPORT' };
    OpenorderreportPage: object;
    ReportVatPage: object;
    AccountsReportPage: { type: string };
    InvAgingReportPage: { type?: 'AMC Report' };
    InventoryPartsAuditPage: object;
    /** The reports of several branches. */
    DashboardReportsPage: { report_name: string; outlets: Garage[] };
  }
}

export const reportsPages = {
  AllReportsPage: { path: 'all-reports', roles: [GARAGE_OWNER, REPORT_MANAGEMENT] },
  ReportsByTypePage: { path: 'reports-by-type' },
  ReportingPage: { path: 'reporting' },
  RevenueReportPage: { path: 'revenue-report' },
  TechnicianReportPage: { path: 'technician-report' },
  CustomerTagWiseReportPage: { path: 'customer-tag-wise-report' },
  OpenorderreportPage: { path: 'open-order-report' },
  ReportVatPage: { path: 'report-vat' },
  AccountsReportPage: { path: 'accounts-report' },
  InvAgingReportPage: { path: 'inventory-aging-report' },
  InventoryPartsAuditPage: { path: 'inventory-parts-audit', roles: [GARAGE_OWNER, EDIT_INVENTORY] },
  DashboardReportsPage: { path: 'dashboard-reports' },
} satisfies Partial<PageTable>;
