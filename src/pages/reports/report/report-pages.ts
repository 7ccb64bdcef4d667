import type { PageKey, PageParams } from '#core/pages/page-table';
import type { ReportPage } from './report';
import {
  APPOINTMENTS,
  CONTRACTS,
  CUSTOMER_TAGS,
  INCOME,
  NEW_AND_REPEATED,
  OPEN_ORDERS,
  ORDER_TAGS,
  PARTS_AUDIT,
  PAYABLE,
  RECEIVABLE,
  REVENUE,
  STOCK_AGEING,
  TECHNICIANS,
  VAT,
} from './reports-by-page';
import { REPORTS_BY_TYPE } from './reports-by-type';
import { reportOfOutlets } from './reports-of-outlets';

/** Returns the definition of each report page. Some pages show different reports, depending on their parameters. */
const REPORT_PAGES: { [K in PageKey]?: (params: Partial<PageParams[K]>) => ReportPage | undefined } = {
  TechnicianReportPage: () => TECHNICIANS,
  RevenueReportPage: () => REVENUE,
  ReportingPage: ({ type }) => (type ? NEW_AND_REPEATED : INCOME),
  CustomerTagWiseReportPage: ({ tagType }) => (tagType ? CUSTOMER_TAGS : ORDER_TAGS),
  OpenorderreportPage: () => OPEN_ORDERS,
  ReportVatPage: () => VAT,
  InventoryPartsAuditPage: () => PARTS_AUDIT,
  InvAgingReportPage: ({ type }) => (type ? CONTRACTS : STOCK_AGEING),
  AccountsReportPage: ({ type }) => (type === 'Account Receivable' ? RECEIVABLE : PAYABLE),
  AppointmentReportPage: () => APPOINTMENTS,
  DashboardReportsPage: reportOfOutlets,
  ReportsByTypePage: ({ type }) => (type && type !== 'Daily Report' ? REPORTS_BY_TYPE[type] : undefined),
};

export const reportPage = (key: PageKey, params: object): ReportPage | undefined => REPORT_PAGES[key]?.(params);

export const reportKeys = Object.keys(REPORT_PAGES) as PageKey[];
