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

/** What each page asks for, by its key and what it is opened with. */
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

/** What the page asks for when it is opened with these parameters. */
export const reportPage = (key: PageKey, params: object): ReportPage | undefined => REPORT_PAGES[key]?.(params);

export const reportKeys = Object.keys(REPORT_PAGES) as PageKey[];
