import type { AppointmentStatus, OrderStatus } from './value-types';

export type MasterData = 'CUSTOMER' | 'VENDOR' | 'INSURANCE' | 'GARAGE_USER';

/** The options of a report. Each type of report uses only some of them. */
export interface ReportRequest {
  /** The first day. `to` is the last one. */
  from?: string;
  to?: string;
  /** The garages of the group that the report is about, if there are several. */
  garage_ids?: readonly (number | string)[];
  statuses?: readonly OrderStatus[];
  order_statuses?: readonly OrderStatus[];
  appointment_statuses?: readonly AppointmentStatus[];
  by_created_date?: boolean;
  include_expense?: boolean;
  include_income?: boolean;
  include_payment_details?: boolean;
  vendor_ids?: readonly number[];
  tag_ids?: readonly number[];
  customer_tag_ids?: readonly number[];
  user_ids?: readonly number[];
  customer_id?: number;
  /** What the customer owes today, within the agreed credit period. `credit_over_due` is what is overdue. */
  credit_due?: boolean;
  credit_over_due?: boolean;
  vendor_id?: number;
  head_id?: readonly string[];
  category_id?: number;
  group_by?: string;
  is_price?: boolean;
  by_invoice_date?: boolean;
  is_invoice_date?: boolean;
  inspection_wise?: boolean;
  /** Creates only a PDF. */
  summary_pdf?: boolean;
  type?: MasterData;
}
export type SentReport = ReportRequest & { garage_id?: number; date_from?: string; report_type?: 'GENERAL' };
type TimeMember = 'from' | 'to' | 'date_from';

/** How a type of report is requested from the backend. */
export interface ReportEndpoint {
  verb: 'GET' | 'POST';
  path: string;
  /** The times that are sent in UTC. The others are sent in the garage's time zone. */
  utc: readonly TimeMember[];
  /** The parameters of the URL, with the members that they are taken from. */
  query: Record<string, keyof SentReport>;
  /** Members that are sent with every report of this type. */
  always?: SentReport;
}

const NO_TIMES: readonly TimeMember[] = [];
const FROM_AND_TO: readonly TimeMember[] = ['from', 'to'];
const ALL_TIMES: readonly TimeMember[] = ['from', 'to', 'date_from'];
const PERIOD = { date_from: 'from', date_to: 'to' } as const;
const sameNames = (...members: (keyof SentReport)[]): ReportEndpoint['query'] =>
  Object.fromEntries(members.map((member) => [member, member]));

const post = (path: string, utc = FROM_AND_TO, query: ReportEndpoint['query'] = {}, always?: SentReport): ReportEndpoint => ({
  verb: 'POST',
  path,
  utc,
  query,
  always,
});
const get = (path: string, query: ReportEndpoint['query'], utc = FROM_AND_TO): ReportEndpoint => ({ verb: 'GET', path, utc, query });

const GARAGE = 'analytics/reports/garage/{garage}';
const STOCK = 'analytics/stock_report';
const SERVICES = 'analytics/service_report';
const INCOME: SentReport = { report_type: 'GENERAL', statuses: ['CREATED'], include_expense: true, include_income: true };

/** The keys are the types under which the finished reports are listed. */
export const REPORTS = {
  GENERAL: post(`${GARAGE}/v1`),
  ORDER_BASED_INCOME_REPORT: post(`${GARAGE}/order/income/v1`, ALL_TIMES, {}, INCOME),
  CUSTOMER_TAG_WISE_REPORT: post(`${GARAGE}/order/filter/v1`, ALL_TIMES, {}, INCOME),
  CUSTOMERS_TAG_REPORT: post('analytics/reports/customer_tag'),
  INCOME_BY_CUSTOMER_REPORT: post('analytics/reports/income/customer'),
  CUSTOMER_INVOICE_REPORT: post('analytics/reports/customer/invoice', NO_TIMES),
  TAX_INPUT_REPORT: post('analytics/reports/vat/input'),
  TAX_OUTPUT_REPORT: post('analytics/reports/vat/output'),
  REVENUE_REPORT: post('analytics/revenue/reports/{garage}'),
  TECHNICIAN_REPORT: post('analytics/mechanic/report/v2'),
  OPEN_ORDERS_REPORT: post('analytics/orders_report'),
  CANCELLED_ORDERS_REPORT: post('analytics/orders_report/cancelled', NO_TIMES),
  ACCOUNT_RECEIVABLE: post('analytics/accounting/receivable', NO_TIMES),
  ACCOUNT_PAYABLE: post('analytics/accounting/payable', NO_TIMES),
  SALES_REPORT: get(`${STOCK}/sales/garage/{garage}/v1`, { ...sameNames('group_by'), ...PERIOD, ...sameNames('is_price', 'category_id') }),
  STOCK_IN_REPORT: get(`${STOCK}/stock_in/garage/{garage}/v1`, { ...PERIOD, ...sameNames('by_invoice_date', 'category_id') }),
  STOCK_OUT_REPORT: get(`${STOCK}/stock_out/garage/{garage}/v1`, { ...PERIOD, ...sameNames('by_invoice_date', 'category_id') }),
  SERVICE_SALES_REPORT: get(`${SERVICES}/sales/{garage}`, { ...sameNames('group_by'), ...PERIOD, ...sameNames('is_price') }),
  SERVICE_OUT_REPORT: get(`${SERVICES}/stock_out/garage/{garage}/v1`, { ...PERIOD, ...sameNames('category_id') }),
  PART_AUDIT: get(`${STOCK}/audit/{garage}`, {}),
  STOCK_STATUS: get(`${STOCK}/stock_status/v2/{garage}`, { date: 'from' }),
  PURCHASE_ORDER: post(`${STOCK}/purchase_order`, NO_TIMES),
  AMC_REPORT: get('analytics/amc/reports/{garage}', { date: 'from' }, NO_TIMES),
  INVOICE_REPORT: post('analytics/invoice/report', FROM_AND_TO, sameNames('garage_id', 'from', 'to')),
  INTER_BRANCH_TRANSFER_REPORT: post('analytics/interbranch_transfer/report', FROM_AND_TO, { ...PERIOD, ...sameNames('garage_id') }),
  LOST_SALE_REPORT: post('analytics/lost_sale/report', FROM_AND_TO, { ...PERIOD, ...sameNames('garage_id', 'garage_ids') }),
  INSPECTION: post('analytics/reports/inspection', FROM_AND_TO, sameNames('inspection_wise')),
  OUTGOING_PAYMENT: post('analytics/outgoing_payment/report'),
  CUSTOMER_FEEDBACK_REPORT: post('analytics/feedback'),
  PART_WITHOUT_INVENTORY_REPORT: post('analytics/reports/part/sale'),
  REMINDER_REPORT: post('analytics/reminder/report/{garage}'),
  APPOINTMENT_REPORT: post('analytics/appointment/report'),
  PAYMENT: post('analytics/reports/order_payment', NO_TIMES),
  VENDOR_LEDGER: post('analytics/reports/vendor_ledger', NO_TIMES),
  CUSTOMER_DETAIL_REPORT: post('analytics/reports/customer/detail', NO_TIMES),
  /** Listed with the type of master data as a prefix. */
  MASTER_DETAIL_REPORT: post('analytics/reports/master/detail', NO_TIMES),
  INSURANCE_RENEWAL_REPORT: post('analytics/reports/insurance_renewal_report', NO_TIMES),
  CANCEL_EXPENSE_REPORT: post('analytics/reports/cancel_expense', NO_TIMES),
} satisfies Record<string, ReportEndpoint>;
export type ReportType = keyof typeof REPORTS;

/** Reports whose request for several garages differs from the one for a single garage. */
export const GROUP_REPORTS: Partial<Record<ReportType, ReportEndpoint>> = {
  CUSTOMER_TAG_WISE_REPORT: post(`${GARAGE}/order/filter/v1/dashboard`, FROM_AND_TO, {}, INCOME),
  CUSTOMERS_TAG_REPORT: post(`${GARAGE}/order/filter/v1/dashboard`),
  REVENUE_REPORT: post('analytics/revenue/reports/dashboard/{garage}'),
  OPEN_ORDERS_REPORT: post('analytics/orders_report', NO_TIMES),
  CANCELLED_ORDERS_REPORT: post('analytics/orders_report/cancelled', ['from']),
  ACCOUNT_RECEIVABLE: post('analytics/accounting/receivable', ['from']),
  ACCOUNT_PAYABLE: post('analytics/accounting/payable', ['from']),
  SALES_REPORT: post(`${STOCK}/dashboard/{garage}`, FROM_AND_TO, sameNames('is_price')),
  SERVICE_SALES_REPORT: post(`${SERVICES}/dashboard/{garage}`, FROM_AND_TO, sameNames('is_price')),
  STOCK_IN_REPORT: post(`${STOCK}/stock_in/garage/{garage}/dashboard`),
  STOCK_OUT_REPORT: post(`${STOCK}/stock_out/garage/{garage}/dashboard`),
  SERVICE_OUT_REPORT: post(`${SERVICES}/stock_out/garage/{garage}/dashboard`),
};
