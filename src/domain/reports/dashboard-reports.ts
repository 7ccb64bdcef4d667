import { text } from '../../app/core/translation';

/** The reports that can be made for several branches: what people read, and the types that their files are listed under. */
export const DASHBOARD_REPORTS = [
  { name: text('Income Reports'), types: ['DASHBOARD_GENERAL'] },
  { name: text('Order Based Income Reports'), types: ['DASHBOARD_ORDER_BASED_INCOME_REPORT'] },
  { name: text('Tax Reports'), types: ['DASHBOARD_TAX_INPUT_REPORT', 'DASHBOARD_TAX_OUTPUT_REPORT'] },
  { name: text('Revenue Reports'), types: ['DASHBOARD_REVENUE_REPORT'] },
  { name: text('Service Sales Reports'), types: ['DASHBOARD_SERVICE_SALES_REPORT'] },
  { name: text('Parts Sales Reports'), types: ['DASHBOARD_SALES_REPORT'] },
  { name: text('Appointment Reports'), types: ['DASHBOARD_APPOINTMENT_REPORT'] },
  { name: text('Inventory Stock In Reports'), types: ['DASHBOARD_STOCK_IN_REPORT'] },
  { name: text('Inventory Stock Out Reports'), types: ['DASHBOARD_STOCK_OUT_REPORT'] },
  { name: text('TAG/Mechanic based'), types: ['DASHBOARD_CUSTOMER_TAG_WISE_REPORT'] },
  { name: text('Service Report'), types: ['DASHBOARD_SERVICE_OUT_REPORT'] },
  { name: text('Outgoing Payment Report'), types: ['DASHBOARD_OUTGOING_PAYMENT'] },
  { name: text('Customer Tag Report'), types: ['CUSTOMER'] },
  { name: text('Technician Report'), types: ['DASHBOARD_TECHNICIAN_REPORT'] },
  { name: text('Inspection Report'), types: ['DASHBOARD_INSPECTION'] },
  { name: text('Lost Part Sale Report'), types: ['DASHBOARD_LOST_SALE_REPORT'] },
  { name: text('Open order Report'), types: ['DASHBOARD_OPEN_ORDERS_REPORT'] },
  { name: text('Customer Feedback Report'), types: ['DASHBOARD_CUSTOMER_FEEDBACK_REPORT'] },
  { name: text('Reminder Report'), types: ['DASHBOARD_REMINDER_REPORT'] },
  { name: text('Part Trend Reports'), types: ['DASHBOARD_PART_WITHOUT_INVENTORY_REPORT'] },
  { name: text('Account Receiveable'), types: ['DASHBOARD_ACCOUNT_RECEIVABLE'] },
  { name: text('Account Payable'), types: ['DASHBOARD_ACCOUNT_PAYABLE'] },
  { name: text('Cancelled Report'), types: ['DASHBOARD_CANCELLED_ORDERS_REPORT'] },
] as const;

export type DashboardReportName = (typeof DASHBOARD_REPORTS)[number]['name'];
