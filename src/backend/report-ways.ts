import type { AppointmentStatus, OrderStatus } from './words';

export type MasterData = 'CUSTOMER' | 'VENDOR' | 'INSURANCE' | 'GARAGE_USER';

/** What a report is made of; each kind reads its own members. */
export interface ReportRequest {
  /** The first day. */
  from?: string;
  to?: string;
  /** Several garages of the group. */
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
  /** What the customer owes today, within the agreed term or beyond it. */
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
  /** A PDF alone. */
  summary_pdf?: boolean;
  type?: MasterData;
}
export type SentReport = ReportRequest & { garage_id?: number; date_from?: string; report_type?: 'GENERAL' };
type Time = 'from' | 'to' | 'date_from';

/** How the backend is asked for a kind of report. */
export interface Way {
  verb: 'GET' | 'POST';
  path: string;
  /** Times that travel in UTC. The others stay as the garage's clock shows them. */
  utc: readonly Time[];
  /** Members that stand in the address, by their names there. */
  query: Record<string, keyof SentReport>;
  /** What every request for such a report holds. */
  always?: SentReport;
}

const LOCAL: readonly Time[] = [];
const BOTH: readonly Time[] = ['from', 'to'];
const ALL: readonly Time[] = ['from', 'to', 'date_from'];
const DAYS = { date_from: 'from', date_to: 'to' } as const;
const own = (...members: (keyof SentReport)[]): Way['query'] => Object.fromEntries(members.map((member) => [member, member]));

const post = (path: string, utc = BOTH, query: Way['query'] = {}, always?: SentReport): Way => ({ verb: 'POST', path, utc, query, always });
const get = (path: string, query: Way['query'], utc = BOTH): Way => ({ verb: 'GET', path, utc, query });

const GARAGE = 'analytics/reports/garage/{garage}';
const STOCK = 'analytics/stock_report';
const SERVICES = 'analytics/service_report';
const INCOME: SentReport = { report_type: 'GENERAL', statuses: ['CREATED'], include_expense: true, include_income: true };

/** By the name under which the finished report is listed. */
export const REPORTS = {
  GENERAL: post(`${GARAGE}/v1`),
  ORDER_BASED_INCOME_REPORT: post(`${GARAGE}/order/income/v1`, ALL, {}, INCOME),
  CUSTOMER_TAG_WISE_REPORT: post(`${GARAGE}/order/filter/v1`, ALL, {}, INCOME),
  CUSTOMERS_TAG_REPORT: post('analytics/reports/customer_tag'),
  INCOME_BY_CUSTOMER_REPORT: post('analytics/reports/income/customer'),
  CUSTOMER_INVOICE_REPORT: post('analytics/reports/customer/invoice', LOCAL),
  TAX_INPUT_REPORT: post('analytics/reports/vat/input'),
  TAX_OUTPUT_REPORT: post('analytics/reports/vat/output'),
  REVENUE_REPORT: post('analytics/revenue/reports/{garage}'),
  TECHNICIAN_REPORT: post('analytics/mechanic/report/v2'),
  OPEN_ORDERS_REPORT: post('analytics/orders_report'),
  CANCELLED_ORDERS_REPORT: post('analytics/orders_report/cancelled', LOCAL),
  ACCOUNT_RECEIVABLE: post('analytics/accounting/receivable', LOCAL),
  ACCOUNT_PAYABLE: post('analytics/accounting/payable', LOCAL),
  SALES_REPORT: get(`${STOCK}/sales/garage/{garage}/v1`, { ...own('group_by'), ...DAYS, ...own('is_price', 'category_id') }),
  STOCK_IN_REPORT: get(`${STOCK}/stock_in/garage/{garage}/v1`, { ...DAYS, ...own('by_invoice_date', 'category_id') }),
  STOCK_OUT_REPORT: get(`${STOCK}/stock_out/garage/{garage}/v1`, { ...DAYS, ...own('by_invoice_date', 'category_id') }),
  SERVICE_SALES_REPORT: get(`${SERVICES}/sales/{garage}`, { ...own('group_by'), ...DAYS, ...own('is_price') }),
  SERVICE_OUT_REPORT: get(`${SERVICES}/stock_out/garage/{garage}/v1`, { ...DAYS, ...own('category_id') }),
  PART_AUDIT: get(`${STOCK}/audit/{garage}`, {}),
  STOCK_STATUS: get(`${STOCK}/stock_status/v2/{garage}`, { date: 'from' }),
  PURCHASE_ORDER: post(`${STOCK}/purchase_order`, LOCAL),
  AMC_REPORT: get('analytics/amc/reports/{garage}', { date: 'from' }, LOCAL),
  INVOICE_REPORT: post('analytics/invoice/report', BOTH, own('garage_id', 'from', 'to')),
  INTER_BRANCH_TRANSFER_REPORT: post('analytics/interbranch_transfer/report', BOTH, { ...DAYS, ...own('garage_id') }),
  LOST_SALE_REPORT: post('analytics/lost_sale/report', BOTH, { ...DAYS, ...own('garage_id', 'garage_ids') }),
  INSPECTION: post('analytics/reports/inspection', BOTH, own('inspection_wise')),
  OUTGOING_PAYMENT: post('analytics/outgoing_payment/report'),
  CUSTOMER_FEEDBACK_REPORT: post('analytics/feedback'),
  PART_WITHOUT_INVENTORY_REPORT: post('analytics/reports/part/sale'),
  REMINDER_REPORT: post('analytics/reminder/report/{garage}'),
  APPOINTMENT_REPORT: post('analytics/appointment/report'),
  PAYMENT: post('analytics/reports/order_payment', LOCAL),
  VENDOR_LEDGER: post('analytics/reports/vendor_ledger', LOCAL),
  CUSTOMER_DETAIL_REPORT: post('analytics/reports/customer/detail', LOCAL),
  /** Listed with the kind of master data in front. */
  MASTER_DETAIL_REPORT: post('analytics/reports/master/detail', LOCAL),
  INSURANCE_RENEWAL_REPORT: post('analytics/reports/insurance_renewal_report', LOCAL),
  CANCEL_EXPENSE_REPORT: post('analytics/reports/cancel_expense', LOCAL),
} satisfies Record<string, Way>;
export type ReportType = keyof typeof REPORTS;

/** Where the report of several garages is another request than that of one. */
export const GROUP_REPORTS: Partial<Record<ReportType, Way>> = {
  CUSTOMER_TAG_WISE_REPORT: post(`${GARAGE}/order/filter/v1/dashboard`, BOTH, {}, INCOME),
  CUSTOMERS_TAG_REPORT: post(`${GARAGE}/order/filter/v1/dashboard`),
  REVENUE_REPORT: post('analytics/revenue/reports/dashboard/{garage}'),
  OPEN_ORDERS_REPORT: post('analytics/orders_report', LOCAL),
  CANCELLED_ORDERS_REPORT: post('analytics/orders_report/cancelled', ['from']),
  ACCOUNT_RECEIVABLE: post('analytics/accounting/receivable', ['from']),
  ACCOUNT_PAYABLE: post('analytics/accounting/payable', ['from']),
  SALES_REPORT: post(`${STOCK}/dashboard/{garage}`, BOTH, own('is_price')),
  SERVICE_SALES_REPORT: post(`${SERVICES}/dashboard/{garage}`, BOTH, own('is_price')),
  STOCK_IN_REPORT: post(`${STOCK}/stock_in/garage/{garage}/dashboard`),
  STOCK_OUT_REPORT: post(`${STOCK}/stock_out/garage/{garage}/dashboard`),
  SERVICE_OUT_REPORT: post(`${SERVICES}/stock_out/garage/{garage}/dashboard`),
};
