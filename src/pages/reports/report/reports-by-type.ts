import { dayStart } from '#core/words/dates';
import { text } from '#core/words/text';
import { dayAt, partsOf } from '#shared/period/period';
import type { MasterData } from '#backend/report-endpoints';
import { statusLabel } from '#rules/orders/status';
import type { Answers, Field, Report, ReportPage } from './report';

const BY_INVOICE = text('By invoice date');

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

/** Grouping by month requires at least a month, grouping by day allows at most one. */
function groupingError({ group_by, from = '', to = '' }: Answers): string | undefined {
  const [year, month, day] = partsOf(from);
  if (group_by === 'month') return to < dayAt(year, month, day + 28) ? text('To group by month, choose at least 30 days') : undefined;
  return to > dayAt(year, month, day + 30) ? text('1 month range exceeded') : undefined;
}

/** A report on sales by day or by month. */
const salesBy = (type: 'SALES_REPORT' | 'SERVICE_SALES_REPORT'): Report => ({
  type,
  basis: BY_INVOICE,
  initial: { group_by: 'day', is_price: false },
  fields: [groupBy, isPrice],
  refuse: groupingError,
});

const masterData = (type: MasterData, name: string, listed: Report['listed']): Report => ({
  type: 'MASTER_DETAIL_REPORT',
  isAsOfToday: true,
  // the backend requires two dates, although the report contains the current data
  toRequest: (answers) => ({ ...answers, to: answers.from }),
  initial: { type },
  name,
  listed,
});

/** The pages by the `type` with which `ReportsByTypePage` is opened. */
export const REPORTS_BY_TYPE = {
  'Inventory Stock Out Report': {
    title: text('Inventory stock out report'),
    reports: [{ type: 'STOCK_OUT_REPORT', basis: text('By stock-out or invoice date'), fields: [isByInvoice, partCategory] }],
  },
  'Inventory Stock In Report': {
    title: text('Inventory stock in report'),
    reports: [{ type: 'STOCK_IN_REPORT', basis: text('By stock-in date'), fields: [isByInvoice, partCategory] }],
  },
  'Parts Sales Report': {
    title: text('Part trend report'),
    reports: [salesBy('SALES_REPORT')],
  },
  'Service Sales Report': {
    title: text('Service trend report'),
    reports: [salesBy('SERVICE_SALES_REPORT')],
  },
  'Order Based Income Report': {
    title: text('Order based income report'),
    reports: [{ type: 'ORDER_BASED_INCOME_REPORT', basis: BY_INVOICE }],
  },
  'Invoice Reports': { title: text('Invoice reports'), reports: [{ type: 'INVOICE_REPORT', basis: text('Invoice report') }] },
  'Lost Part Sales Report': {
    title: text('Lost part sales report'),
    reports: [{ type: 'LOST_SALE_REPORT', basis: text('By date of entry') }],
  },
  'IBT Report': {
    title: text('Branch transfer report'),
    reports: [{ type: 'INTER_BRANCH_TRANSFER_REPORT', basis: text('By transfer date') }],
  },
  'Inspection Report': {
    title: text('Inspection report'),
    reports: [
      {
        type: 'INSPECTION',
        basis: text('Inspection report'),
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
    title: text('Service sales report'),
    reports: [
      {
        type: 'SERVICE_OUT_REPORT',
        basis: BY_INVOICE,
        fields: [{ kind: 'pick', member: 'category_id', label: text('Select category'), from: 'serviceCategory' }],
      },
    ],
  },
  'Outgoing Payment': {
    title: text('Outgoing payment'),
    reports: [{ type: 'OUTGOING_PAYMENT', basis: text('By payment date') }],
  },
  'Customer Invoice Report': {
    title: text('Customer invoice report'),
    reports: [
      {
        type: 'CUSTOMER_INVOICE_REPORT',
        name: text('Invoices'),
        basis: text('By customer invoice date'),
        fields: [
          { kind: 'preset', member: 'customer_id', missing: text('Customer not found') },
          {
            kind: 'some',
            member: 'order_statuses',
            label: text('Payment status'),
            choices: (['PAYMENT_DUE', 'PAYMENT_DONE'] as const).map((value) => ({ value, label: statusLabel(value) })),
            missing: text('Please select payment invoice type'),
          },
        ],
        // completed orders have been paid, too
        toRequest: ({ order_statuses = [], ...rest }) => ({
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
          { kind: 'preset', member: 'customer_id', missing: text('Customer not found') },
          {
            kind: 'flags',
            flags: [
              ['credit_due', text('Due')],
              ['credit_over_due', text('Overdue')],
            ],
            missing: text('Please select due / overdue'),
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
    title: text('Customer feedback report'),
    reports: [{ type: 'CUSTOMER_FEEDBACK_REPORT', basis: text('By feedback date') }],
  },
  'Reminder Report': {
    title: text('Reminder report'),
    days: 'ahead',
    reports: [{ type: 'REMINDER_REPORT', basis: text('By reminder date') }],
  },
  'Part Trend Report': { title: text('Part sales report'), reports: [{ type: 'PART_WITHOUT_INVENTORY_REPORT', basis: BY_INVOICE }] },
  'Payment Report': { title: text('Payment report'), reports: [{ type: 'PAYMENT', basis: text('By payment date') }] },
  'Purchase Order': { title: text('Purchase order'), reports: [{ type: 'PURCHASE_ORDER', basis: text('By date of creation') }] },
  'Vendor Ledger': {
    title: text('Vendor ledger'),
    days: 'ahead',
    reports: [
      {
        type: 'VENDOR_LEDGER',
        basis: text('By expense date'),
        fields: [{ kind: 'pick', member: 'vendor_id', label: text('Vendor'), from: 'vendor', missing: text('Please select vendor') }],
      },
    ],
  },
  'customer report': {
    title: text('Customer report'),
    reports: [{ type: 'CUSTOMER_DETAIL_REPORT', basis: text('By customer') }],
  },
  'Insurance Report': { title: text('Insurance report'), days: 'ahead', reports: [{ type: 'INSURANCE_RENEWAL_REPORT' }] },
  'Cancelled Report': {
    title: text('Cancelled order report'),
    reports: [{ type: 'CANCELLED_ORDERS_REPORT', basis: text('By cancellation date') }],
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
  'Cancelled Expense Report': { title: text('Cancelled expense report'), reports: [{ type: 'CANCEL_EXPENSE_REPORT' }] },
} satisfies Record<string, ReportPage>;
export type ReportName = keyof typeof REPORTS_BY_TYPE;
