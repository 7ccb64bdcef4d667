import { text } from '#core/words/text';
import { appointmentLabel } from '#rules/appointments/status';
import { statusLabel } from '#rules/orders/status';
import type { Answers, Field, ReportPage } from './report';

const PAID = ['PAYMENT_DONE', 'COMPLETED'] as const;

export const TECHNICIANS: ReportPage = {
  title: text('Technician Report'),
  reports: [
    {
      type: 'TECHNICIAN_REPORT',
      basis: text('Clock In/Out Date wise Report'),
      fields: [{ kind: 'pick', member: 'user_ids', label: text('Technicians'), from: 'technicians', missing: text('Please select user') }],
    },
  ],
};

export const REVENUE: ReportPage = {
  title: text('Revenue Report'),
  reports: [{ type: 'REVENUE_REPORT', basis: text('Invoice Date Wise Report, without unpaid invoices'), initial: { statuses: PAID } }],
};

/** Also says whose payments are left out: what was paid of an order counts once it is billed, or fully paid. */
export function incomeBasis({ include_income, include_expense, with_due }: Answers): string {
  if (!include_income) return include_expense ? text('Expense Date wise Report') : '';
  if (include_expense)
    return with_due
      ? text('By payment or expense date, without unbilled orders and void bills')
      : text("By payment or expense date, without orders that aren't fully paid");
  return with_due
    ? text('By payment date, without unbilled orders and void bills')
    : text("By payment date, without orders that aren't fully paid");
}

export const INCOME: ReportPage = {
  title: text('Income Report'),
  reports: [
    {
      type: 'GENERAL',
      basis: incomeBasis,
      initial: { include_income: true, include_expense: false, include_payment_details: false },
      fields: [
        {
          kind: 'flags',
          flags: [
            ['include_income', text('Income')],
            ['include_expense', text('Expense')],
          ],
          missing: text('please select atleast one from income/expense'),
        },
        { kind: 'flags', flags: [['with_due', text('With payments that are due')]] },
        { kind: 'pick', member: 'vendor_ids', label: text('Vendors'), from: 'vendors' },
      ],
      ask: ({ with_due, ...rest }) => ({ ...rest, statuses: with_due ? [...PAID, 'PAYMENT_DUE'] : PAID }),
    },
  ],
};
export const NEW_AND_REPEATED: ReportPage = {
  title: text('New/Repeat Customers(Income) Report'),
  reports: [{ type: 'INCOME_BY_CUSTOMER_REPORT', basis: text('Invoice Date Wise Report'), initial: { statuses: PAID } }],
};

export const CUSTOMER_TAGS: ReportPage = {
  title: text('Customer Tag Report'),
  reports: [
    {
      type: 'CUSTOMERS_TAG_REPORT',
      basis: text('Invoice Date Wise Report'),
      fields: [
        {
          kind: 'pick',
          member: 'customer_tag_ids',
          from: 'customerTags',
          label: text('Select Customer Tags'),
          missing: text('please select atleast one tag'),
        },
      ],
    },
  ],
};
export const ORDER_TAGS: ReportPage = {
  title: text('Tag/Mechanic Wise Report'),
  reports: [
    {
      type: 'CUSTOMER_TAG_WISE_REPORT',
      basis: text('Repair Order Date wise Report'),
      fields: [
        {
          kind: 'pick',
          member: 'tag_ids',
          from: 'garageTags',
          label: text('Select Tags/Mechanic'),
          missing: text('please select atleast one tag'),
        },
      ],
    },
  ],
};

export const OPEN_ORDERS: ReportPage = {
  title: text('Open order Report'),
  days: 'today',
  reports: [
    {
      type: 'OPEN_ORDERS_REPORT',
      fields: [
        {
          kind: 'some',
          member: 'statuses',
          label: text('Order status'),
          choices: (['CREATED', 'IN_PROGRESS', 'VEHICLE_READY', 'PAYMENT_DUE'] as const).map((value) => ({
            value,
            label: statusLabel(value),
          })),
          missing: text('Please select Please Select at least on order status'),
        },
      ],
    },
  ],
};

export const VAT: ReportPage = {
  title: text('Tax Reports'),
  together: text('please select atleast one from input/output'),
  reports: [
    { type: 'TAX_INPUT_REPORT', name: text('Input Tax Report'), basis: text('Expense Date wise Report') },
    { type: 'TAX_OUTPUT_REPORT', name: text('Output Tax Report'), basis: text('Invoice Date Wise Report') },
  ],
};

export const PARTS_AUDIT: ReportPage = {
  title: text('Parts Audit'),
  days: 'none',
  isAtOnce: true,
  reports: [
    {
      type: 'PART_AUDIT',
      basis: text('Click on Generate to get the current parts Inventory status/information (it can be used for audit purpose)'),
    },
  ],
};

export const STOCK_AGEING: ReportPage = {
  title: text('Inventory Ageing Report'),
  days: 'today',
  isAtOnce: true,
  reports: [{ type: 'STOCK_STATUS', basis: text('Stock In Date wise Report') }],
};
export const CONTRACTS: ReportPage = {
  title: text('Active Maintenance Contract Report'),
  days: 'today',
  isAtOnce: true,
  reports: [{ type: 'AMC_REPORT' }],
};

export const RECEIVABLE: ReportPage = {
  title: text('Account Receivable'),
  days: 'week',
  isAtOnce: true,
  reports: [
    {
      type: 'ACCOUNT_RECEIVABLE',
      name: text('Detailed report'),
      fields: [{ kind: 'pick', member: 'customer_id', label: text('Customer'), from: 'customer' }],
    },
    {
      type: 'ACCOUNT_RECEIVABLE',
      name: text('PDF summary'),
      fields: [{ kind: 'pick', member: 'customer_id', label: text('Customer'), from: 'customer', missing: text('Please Select Customer') }],
      send: (backend, { customer_id, from }, { today }) => backend.generateRecevicableReportForPDF(customer_id!, from!, today),
    },
  ],
};

const summary: Field = {
  kind: 'one',
  member: 'summary_pdf',
  label: text('Download type'),
  choices: [
    { value: false, label: text('Detailed report') },
    { value: true, label: text('PDF summary') },
  ],
};
export const PAYABLE: ReportPage = {
  title: text('Account Payable'),
  days: 'week',
  isAtOnce: true,
  reports: [
    { type: 'ACCOUNT_PAYABLE', name: text('All'), initial: { summary_pdf: false }, fields: [summary] },
    {
      type: 'ACCOUNT_PAYABLE',
      name: text('Expense'),
      initial: { summary_pdf: false },
      fields: [summary, { kind: 'pick', member: 'head_id', label: text('Amount Label'), from: 'expenseHead' }],
    },
    {
      type: 'ACCOUNT_PAYABLE',
      name: text('Vendor'),
      initial: { summary_pdf: false },
      fields: [summary, { kind: 'pick', member: 'vendor_id', label: text('Vendor'), from: 'vendor' }],
    },
  ],
};

export const APPOINTMENTS: ReportPage = {
  title: text('Appointment Report'),
  days: 'ahead',
  reports: [
    {
      type: 'APPOINTMENT_REPORT',
      basis: text('Appointment Date wise Report'),
      initial: { by_created_date: false },
      fields: [
        {
          kind: 'some',
          member: 'appointment_statuses',
          label: text('Appointment status'),
          choices: (['SCHEDULED', 'CONFIRMED', 'POSTPONED', 'CONVERTED', 'CANCELLED'] as const).map((value) => ({
            value,
            label: appointmentLabel(value),
          })),
          missing: text('Please select atleast one appointment status'),
        },
        { kind: 'flags', flags: [['by_created_date', text('By the day they were created')]] },
      ],
    },
  ],
};
