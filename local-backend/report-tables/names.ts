import type { MasterData, ReportRequest, ReportType } from '#backend/report-ways';

/** As the pages call them that ask for them. */
export const REPORT_NAMES: Record<ReportType, string> = {
  GENERAL: 'Income Report',
  ORDER_BASED_INCOME_REPORT: 'Order Based Income Report',
  CUSTOMER_TAG_WISE_REPORT: 'Tag/Mechanic Wise Report',
  CUSTOMERS_TAG_REPORT: 'Customer Tag Report',
  INCOME_BY_CUSTOMER_REPORT: 'New/Repeat Customers(Income) Report',
  CUSTOMER_INVOICE_REPORT: 'Customer Invoice Report',
  TAX_INPUT_REPORT: 'Input Tax Report',
  TAX_OUTPUT_REPORT: 'Output Tax Report',
  REVENUE_REPORT: 'Revenue Report',
  TECHNICIAN_REPORT: 'Technician Report',
  OPEN_ORDERS_REPORT: 'Open order Report',
  CANCELLED_ORDERS_REPORT: 'Cancelled Order Report',
  ACCOUNT_RECEIVABLE: 'Account Receivable',
  ACCOUNT_PAYABLE: 'Account Payable',
  SALES_REPORT: 'Part Trend Report',
  STOCK_IN_REPORT: 'Inventory Stock In Report',
  STOCK_OUT_REPORT: 'Inventory Stock Out Report',
  SERVICE_SALES_REPORT: 'Service Trend Report',
  SERVICE_OUT_REPORT: 'Service Sale Report',
  PART_AUDIT: 'Parts Audit',
  STOCK_STATUS: 'Inventory Ageing Report',
  PURCHASE_ORDER: 'Purchase Order',
  AMC_REPORT: 'Active Maintenance Contract Report',
  INVOICE_REPORT: 'Invoice Reports',
  INTER_BRANCH_TRANSFER_REPORT: 'IBT Report',
  LOST_SALE_REPORT: 'Lost Part Sales Report',
  INSPECTION: 'Inspection Report',
  OUTGOING_PAYMENT: 'Outgoing Payment',
  CUSTOMER_FEEDBACK_REPORT: 'Customer Feedback Report',
  PART_WITHOUT_INVENTORY_REPORT: 'Part Sales Report',
  REMINDER_REPORT: 'Reminder Report',
  APPOINTMENT_REPORT: 'Appointment Report',
  PAYMENT: 'Payment Report',
  VENDOR_LEDGER: 'Vendor Ledger',
  CUSTOMER_DETAIL_REPORT: 'Customer Report',
  MASTER_DETAIL_REPORT: 'Master data',
  INSURANCE_RENEWAL_REPORT: 'Insurance Report',
  CANCEL_EXPENSE_REPORT: 'Cancelled Expense Report',
};
const MASTER_DATA: Record<MasterData, string> = { CUSTOMER: 'Customers', VENDOR: 'Vendors', INSURANCE: 'Insurance', GARAGE_USER: 'Staff' };

export const nameOfReport = (type: ReportType, request: ReportRequest) =>
  type === 'MASTER_DETAIL_REPORT' && request.type ? `${REPORT_NAMES[type]}: ${MASTER_DATA[request.type]}` : REPORT_NAMES[type];
