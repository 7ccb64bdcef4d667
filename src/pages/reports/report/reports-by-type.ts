import { dayStart } from '#core/words/dates';
import { text } from '#core/words/text';
import { dayAt, partsOf } from '#shared/period/period';
import type { MasterData } from '#backend/report-ways';
import { statusLabel } from '#rules/orders/status';
import type { Answers, Field, Report, ReportPage } from './report';

const BY_INVOICE = text('Invoice Date Wise Report');

const isPrice: Field = { kind: 'flags', flags: [['is_price', text('With prices')]] };
const isByInvoice: Field = { kind: 'flags', flags: [['by_invoice_date', text('By invoice date')]] };
const partCategory: Field = { kind: 'pick', member: 'category_id', label: text('Select category'), from: 'partCategory' };
const groupBy: Field = {
  kind: 'one',
  member: 'group_by',
  label: text('Group by'),
  choices: [
    { value: 'month', label: text('Month') },
    { value: 'day', label: text('Day') },
  ],
};

/** Rows by month need a whole one; rows by day are for a month at most. */
function refuseGrouping({ group_by, from = '', to = '' }: Answers): string | undefined {
  const [year, month, day] = partsOf(from);
  if (group_by === 'month')
    return to < dayAt(year, month, day + 28) ? text('Date range should be of atleast 30 days for group by month') : undefined;
  return to > dayAt(year, month, day + 30) ? text('1 month range exceeded') : undefined;
}

/** What was sold, by day or by month. */
const salesBy = (type: 'SALES_REPORT' | 'SERVICE_SALES_REPORT'): Report => ({
  type,
  basis: BY_INVOICE,
  initial: { group_by: 'day', is_price: false },
  fields: [groupBy, isPrice],
  refuse: refuseGrouping,
});

const masterData = (type: MasterData, name: string, listed: Report['listed']): Report => ({
  type: 'MASTER_DETAIL_REPORT',
  initial: { type },
  name,
  listed,
});

/** By the type that `ReportsByTypePage` is opened with. */
export const REPORTS_BY_TYPE = {
  'Inventory Stock Out Report': {
    title: text('Inventory Stock Out Report'),
    reports: [
      { type: 'STOCK_OUT_REPORT', basis: text('Inventory Stockout/Invoice date wise Report'), fields: [isByInvoice, partCategory] },
    ],
  },
  'Inventory Stock In Report': {
    title: text('Inventory Stock In Report'),
    reports: [{ type: 'STOCK_IN_REPORT', basis: text('Inventory Stockin date wise Report'), fields: [isByInvoice, partCategory] }],
  },
  'Parts Sales Report': {
    title: text('Part Trend Report'),
    reports: [salesBy('SALES_REPORT')],
  },
  'Service Sales Report': {
    title: text('Service Trend Report'),
    reports: [salesBy('SERVICE_SALES_REPORT')],
  },
  'Order Based Income Report': {
    title: text('Order Based Income Report'),
    reports: [{ type: 'ORDER_BASED_INCOME_REPORT', basis: BY_INVOICE }],
  },
  'Invoice Reports': { title: text('Invoice Reports'), reports: [{ type: 'INVOICE_REPORT', basis: text('Invoice Report') }] },
  'Lost Part Sales Report': {
    title: text('Lost Part Sales Report'),
    reports: [{ type: 'LOST_SALE_REPORT', basis: text('Lost sale Entry date wise Report') }],
  },
  'IBT Report': {
    title: text('IBT Report'),
    reports: [{ type: 'INTER_BRANCH_TRANSFER_REPORT', basis: text('IBT Transfer Date wise Date') }],
  },
  'Inspection Report': {
    title: text('Inspection Report'),
    reports: [
      {
        type: 'INSPECTION',
        basis: text('Inspection Report'),
        initial: { inspection_wise: false },
        fields: [
          {
            kind: 'one',
            member: 'inspection_wise',
            label: text('Rows'),
            choices: [
              { value: false, label: text('One for each checkpoint') },
              { value: true, label: text('One for each inspection') },
            ],
          },
        ],
      },
    ],
  },
  'Service Report': {
    title: text('Service Sale Report'),
    reports: [
      {
        type: 'SERVICE_OUT_REPORT',
        basis: BY_INVOICE,
        fields: [{ kind: 'pick', member: 'category_id', label: text('Select category'), from: 'serviceCategory' }],
      },
    ],
  },
  'Outgoing Payment': {
    title: text('Outgoing Payment'),
    reports: [{ type: 'OUTGOING_PAYMENT', basis: text('Expense Payment Date wise Report') }],
  },
  'Customer Invoice Report': {
    title: text('Customer Invoice Report'),
    reports: [
      {
        type: 'CUSTOMER_INVOICE_REPORT',
        name: text('Invoices'),
        basis: text('Customer Invoice Date wise Report'),
        fields: [
          { kind: 'given', member: 'customer_id', missing: text('Customer not found') },
          {
            kind: 'some',
            member: 'order_statuses',
            label: text('Payment status'),
            choices: (['PAYMENT_DUE', 'PAYMENT_DONE'] as const).map((value) => ({ value, label: statusLabel(value) })),
            missing: text('Please select payment invoice type'),
          },
        ],
        // what was paid and closed counts as paid
        ask: ({ order_statuses = [], ...rest }) => ({
          ...rest,
          order_statuses: order_statuses.includes('PAYMENT_DONE') ? [...order_statuses, 'COMPLETED'] : order_statuses,
        }),
      },
      {
        type: 'CUSTOMER_INVOICE_REPORT',
        name: text('Credit'),
        basis: text('What is owed as of today'),
        isAsOfToday: true,
        fields: [
          { kind: 'given', member: 'customer_id', missing: text('Customer not found') },
          {
            kind: 'flags',
            flags: [
              ['credit_due', text('Due')],
              ['credit_over_due', text('Overdue')],
            ],
            missing: text('Please Select Due / OverDue'),
          },
        ],
        send: (backend, { customer_id, credit_due = false, credit_over_due = false }, { today, garage_id }) =>
          backend.generateCustomerCreditReport({
            customer_id: customer_id!,
            garage_id,
            credit_due,
            credit_over_due,
            from: dayStart(today),
          }),
      },
    ],
  },
  'Customer Feedback Report': {
    title: text('Customer Feedback Report'),
    reports: [{ type: 'CUSTOMER_FEEDBACK_REPORT', basis: text('Feedback Date wise Report') }],
  },
  'Reminder Report': {
    title: text('Reminder Report'),
    days: 'ahead',
    reports: [{ type: 'REMINDER_REPORT', basis: text('Reminder Date wise Report') }],
  },
  'Part Trend Report': { title: text('Part Sales Report'), reports: [{ type: 'PART_WITHOUT_INVENTORY_REPORT', basis: BY_INVOICE }] },
  'Payment Report': { title: text('Payment Report'), reports: [{ type: 'PAYMENT', basis: text('Payment Date Wise Report') }] },
  'Purchase Order': { title: text('Purchase Order'), reports: [{ type: 'PURCHASE_ORDER', basis: text('PO Creation Date wise Report') }] },
  'Vendor Ledger': {
    title: text('Vendor Ledger'),
    days: 'ahead',
    reports: [
      {
        type: 'VENDOR_LEDGER',
        basis: text('Expense Date wise Report'),
        fields: [{ kind: 'pick', member: 'vendor_id', label: text('Vendor'), from: 'vendor', missing: text('Please Select Vendor') }],
      },
    ],
  },
  'customer report': {
    title: text('Customer Report'),
    reports: [{ type: 'CUSTOMER_DETAIL_REPORT', basis: text('Customer Date wise Report') }],
  },
  'Insurance Report': { title: text('Insurance Report'), days: 'ahead', reports: [{ type: 'INSURANCE_RENEWAL_REPORT' }] },
  'Cancelled Report': {
    title: text('Cancelled Order Report'),
    reports: [{ type: 'CANCELLED_ORDERS_REPORT', basis: text('Cancellation Date Wise Report') }],
  },
  'master data': {
    title: text('Master data'),
    reports: [
      masterData('CUSTOMER', text('Customers'), 'CUSTOMER_MASTER_DETAIL_REPORT'),
      masterData('VENDOR', text('Vendors'), 'VENDOR_MASTER_DETAIL_REPORT'),
      masterData('INSURANCE', text('Insurance'), 'INSURANCE_MASTER_DETAIL_REPORT'),
      masterData('GARAGE_USER', text('Staff'), 'USER_MASTER_DETAIL_REPORT'),
    ],
  },
  'Cancelled Expense Report': { title: text('Cancelled Expense Report'), reports: [{ type: 'CANCEL_EXPENSE_REPORT' }] },
} satisfies Record<string, ReportPage>;
export type ReportName = keyof typeof REPORTS_BY_TYPE;
