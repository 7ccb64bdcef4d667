import type { MasterData, ReportRequest, ReportType } from '#backend/report-endpoints';

/** The same names as on the pages that request the reports. */
export const REPORT_NAMES: Record<ReportType, string> = {
  GENERAL: 'Income report',
  ORDER_BASED_INCOME_REPORT: 'Order based income report',
  CUSTOMER_TAG_WISE_REPORT: 'Tag/mechanic wise report',
  CUSTOMERS_TAG_REPORT: 'Customer tag report',
  INCOME_BY_CUSTOMER_REPORT: 'New/repeat customers (income) report',
  CUSTOMER_INVOICE_REPORT: 'Customer invoice report',
  TAX_INPUT_REPORT: 'Input tax report',
  TAX_OUTPUT_REPORT: 'Output tax report',
  REVENUE_REPORT: 'Revenue report',
  TECHNICIAN_REPORT: 'Technician report',
  OPEN_ORDERS_REPORT: 'Open order report',
  CANCELLED_ORDERS_REPORT: 'Cancelled order report',
  ACCOUNT_RECEIVABLE: 'Accounts receivable',
  ACCOUNT_PAYABLE: 'Accounts payable',
  SALES_REPORT: 'Part trend report',
  STOCK_IN_REPORT: 'Inventory stock in report',
  STOCK_OUT_REPORT: 'Inventory stock out report',
  SERVICE_SALES_REPORT: 'Service trend report',
  SERVICE_OUT_REPORT: 'Service sales report',
  PART_AUDIT: 'Parts audit',
  STOCK_STATUS: 'Inventory ageing report',
  PURCHASE_ORDER: 'Purchase order',
  AMC_REPORT: 'Active maintenance contract report',
  INVOICE_REPORT: 'Invoice reports',
  INTER_BRANCH_TRANSFER_REPORT: 'Branch transfer report',
  LOST_SALE_REPORT: 'Lost part sales report',
  INSPECTION: 'Inspection report',
  OUTGOING_PAYMENT: 'Outgoing payment',
  CUSTOMER_FEEDBACK_REPORT: 'Customer feedback report',
  PART_WITHOUT_INVENTORY_REPORT: 'Part sales report',
  REMINDER_REPORT: 'Reminder report',
  APPOINTMENT_REPORT: 'Appointment report',
  PAYMENT: 'Payment report',
  VENDOR_LEDGER: 'Vendor ledger',
  CUSTOMER_DETAIL_REPORT: 'Customer report',
  MASTER_DETAIL_REPORT: 'Master data',
  INSURANCE_RENEWAL_REPORT: 'Insurance report',
  CANCEL_EXPENSE_REPORT: 'Cancelled expense report',
};
const MASTER_DATA: Record<MasterData, string> = { CUSTOMER: 'Customers', VENDOR: 'Vendors', INSURANCE: 'Insurance', GARAGE_USER: 'Staff' };

export const nameOfReport = (type: ReportType, request: ReportRequest, t = (english: string) => english) =>
  type === 'MASTER_DETAIL_REPORT' && request.type ? `${t(REPORT_NAMES[type])}: ${t(MASTER_DATA[request.type])}` : t(REPORT_NAMES[type]);
