import type { PageTable } from '#core/pages/page-table';
import type { Garage } from '#core/session/records';
import type { DashboardReportName } from '#rules/reports/dashboard-reports';
import { CUSTOMER_READERS, EDIT_INVENTORY, GARAGE_OWNER, MANAGEMENT_DASHBOARD, REPORT_READERS } from '#core/session/roles';
import type { ReportName } from './report/reports-by-type';

declare module '#core/pages/page-table' {
  interface PageParams {
    AllReportsPage: object;
    /** The page for most reports. `type` is a key of `REPORTS_BY_TYPE`. */
    ReportsByTypePage: { type: ReportName | 'Daily Report'; reportMetaData?: { customerId: number } };
    ReportingPage: { type?: 'incomeBynewoldCustomer' };
    RevenueReportPage: object;
    TechnicianReportPage: object;
    CustomerTagWiseReportPage: { tagType?: 'CUSTOMERS_TAG_REPORT' };
    OpenorderreportPage: object;
    ReportVatPage: object;
    AccountsReportPage: { type: string };
    InvAgingReportPage: { type?: 'AMC Report' };
    InventoryPartsAuditPage: object;
    /** Reports on several branches. */
    DashboardReportsPage: { report_name: DashboardReportName; outlets: Garage[] };
  }
}

const loadReport = () => import('./report/report.page');

export const reportsPages = {
  AllReportsPage: { path: 'all-reports', roles: REPORT_READERS, load: () => import('./all-reports/all-reports.page') },
  ReportsByTypePage: {
    path: 'reports-by-type',
    needs: { report: ['type'] },
    roles: ({ type, reportMetaData }) => {
      // this report contains the data of all customers and staff
      if (type === 'master data') return [GARAGE_OWNER];
      // the invoices of a customer are opened from the customer's profile
      return reportMetaData ? [...REPORT_READERS, ...CUSTOMER_READERS] : REPORT_READERS;
    },
    load: loadReport,
    instead: { when: ({ type }) => type === 'Daily Report', load: () => import('./reports-by-type/reports-by-type.page') },
  },
  ReportingPage: { path: 'reporting', roles: REPORT_READERS, load: loadReport },
  RevenueReportPage: { path: 'revenue-report', roles: REPORT_READERS, load: loadReport },
  TechnicianReportPage: { path: 'technician-report', roles: REPORT_READERS, load: loadReport },
  CustomerTagWiseReportPage: { path: 'customer-tag-wise-report', roles: REPORT_READERS, load: loadReport },
  OpenorderreportPage: { path: 'open-order-report', roles: REPORT_READERS, load: loadReport },
  ReportVatPage: { path: 'report-vat', roles: REPORT_READERS, load: loadReport },
  AccountsReportPage: { path: 'accounts-report', roles: REPORT_READERS, load: loadReport },
  InvAgingReportPage: { path: 'inventory-aging-report', roles: REPORT_READERS, load: loadReport },
  InventoryPartsAuditPage: { path: 'inventory-parts-audit', roles: [GARAGE_OWNER, EDIT_INVENTORY], load: loadReport },
  DashboardReportsPage: {
    path: 'dashboard-reports',
    roles: [GARAGE_OWNER, MANAGEMENT_DASHBOARD],
    needs: { report: ['report_name'] },
    load: loadReport,
  },
} satisfies Partial<PageTable>;
