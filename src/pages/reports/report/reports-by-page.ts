import { text } from '#core/words/text';
import { appointmentLabel } from '#rules/appointments/status';
import { statusLabel } from '#rules/orders/status';
import type { Answers, Field, ReportPage } from './report';

const PAID = ['PAYMENT_DONE', 'COMPLETED'] as const;

export const TECHNICIANS: ReportPage = {
  title: text('Technician report'),
  reports: [
    {
      type: 'TECHNICIAN_REPORT',
      basis: text('By clock-in/out date'),
      fields: [{ kind: 'pick', member: 'user_ids', label: text('Technicians'), from: 'technicians', missing: text('Please select user') }],
    },
  ],
};

export const REVENUE: ReportPage = {
  title: text('Revenue report'),
  reports: [{ type: 'REVENUE_REPORT', basis: text('By invoice date, without unpaid invoices'), initial: { statuses: PAID } }],
};

/** Also says which payments are left out: payments for an order are included once it is billed or, without `with_due`, fully paid. */
export function incomeBasis({ include_income, include_expense, with_due }: Answers): string {
  if (!include_income) return include_expense ? text('By expense date') : '';
  if (include_expense)
    return with_due
      ? text('By payment or expense date, without unbilled orders and void bills')
      : text("By payment or expense date, without orders that aren't fully paid");
  return with_due
    ? text('By payment date, without unbilled orders and void bills')
    : text("By payment date, without orders that aren't fully paid");
}

export const INCOME: ReportPage = {
  title: text('Income report'),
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
          missing: text('Please select at least one from income/expense'),
        },
        { kind: 'flags', flags: [['with_due', text("Also bills that aren't fully paid")]] },
        { kind: 'pick', member: 'vendor_ids', label: text('Vendors'), from: 'vendors' },
      ],
      toRequest: ({ with_due, ...rest }) => ({ ...rest, statuses: with_due ? [...PAID, 'PAYMENT_DUE'] : PAID }),
    },
  ],
};
export const NEW_AND_REPEATED: ReportPage = {
  title: text('New/repeat customers (income) report'),
  reports: [{ type: 'INCOME_BY_CUSTOMER_REPORT', basis: text('By invoice date'), initial: { statuses: PAID } }],
};

export const CUSTOMER_TAGS: ReportPage = {
  title: text('Customer tag report'),
  reports: [
    {
      type: 'CUSTOMERS_TAG_REPORT',
      basis: text('By invoice date'),
      fields: [
        {
          kind: 'pick',
          member: 'customer_tag_ids',
          from: 'customerTags',
          label: text('Select customer tags'),
          missing: text('Please select at least one tag'),
        },
      ],
    },
  ],
};
export const ORDER_TAGS: ReportPage = {
  title: text('Tag/mechanic wise report'),
  reports: [
    {
      type: 'CUSTOMER_TAG_WISE_REPORT',
      basis: text('By order date'),
      fields: [
        {
          kind: 'pick',
          member: 'tag_ids',
          from: 'garageTags',
          label: text('Select tags/mechanic'),
          missing: text('Please select at least one tag'),
        },
      ],
    },
  ],
};

export const OPEN_ORDERS: ReportPage = {
  title: text('Open order report'),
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
          missing: text('Please select at least one order status'),
        },
      ],
    },
  ],
};

export const VAT: ReportPage = {
  title: text('Tax reports'),
  together: text('Please select at least one from input/output'),
  reports: [
    { type: 'TAX_INPUT_REPORT', name: text('Input tax report'), basis: text('By expense date') },
    { type: 'TAX_OUTPUT_REPORT', name: text('Output tax report'), basis: text('By invoice date') },
  ],
};

export const PARTS_AUDIT: ReportPage = {
  title: text('Parts audit'),
  days: 'none',
  isAtOnce: true,
  reports: [
    {
      type: 'PART_AUDIT',
      basis: text('Press "Generate" for a table of what is in stock now, for instance for an audit.'),
    },
  ],
};

export const STOCK_AGEING: ReportPage = {
  title: text('Inventory ageing report'),
  days: 'today',
  isAtOnce: true,
  reports: [{ type: 'STOCK_STATUS', basis: text('By stock-in date') }],
};
export const CONTRACTS: ReportPage = {
  title: text('Active maintenance contract report'),
  days: 'today',
  isAtOnce: true,
  reports: [{ type: 'AMC_REPORT' }],
};

export const RECEIVABLE: ReportPage = {
  title: text('Accounts receivable'),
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
      fields: [{ kind: 'pick', member: 'customer_id', label: text('Customer'), from: 'customer', missing: text('Please select customer') }],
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
  title: text('Accounts payable'),
  days: 'week',
  isAtOnce: true,
  reports: [
    { type: 'ACCOUNT_PAYABLE', name: text('All'), initial: { summary_pdf: false }, fields: [summary] },
    {
      type: 'ACCOUNT_PAYABLE',
      name: text('Expense'),
      initial: { summary_pdf: false },
      fields: [summary, { kind: 'pick', member: 'head_id', label: text('Amount label'), from: 'expenseHead' }],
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
  title: text('Appointment report'),
  days: 'ahead',
  reports: [
    {
      type: 'APPOINTMENT_REPORT',
      basis: ({ by_created_date }) => (by_created_date ? text('By date of creation') : text('By appointment date')),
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
          missing: text('Please select at least one appointment status'),
        },
        { kind: 'flags', flags: [['by_created_date', text('By the day they were created')]] },
      ],
    },
  ],
};
