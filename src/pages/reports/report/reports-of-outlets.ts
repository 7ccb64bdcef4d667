import type { PageParams } from '#core/pages/page-table';
import { text } from '#core/words/text';
import { DASHBOARD_REPORTS, type DashboardReportName } from '#rules/reports/dashboard-reports';
import { BILLED } from '#rules/orders/status';
import { pickedItems } from './picked';
import type { Field, Report, ReportPage } from './report';
import {
  APPOINTMENTS,
  CUSTOMER_TAGS,
  INCOME,
  incomeBasis,
  OPEN_ORDERS,
  ORDER_TAGS,
  PAYABLE,
  RECEIVABLE,
  REVENUE,
  TECHNICIANS,
  VAT,
} from './reports-by-page';
import { type ReportName, REPORTS_BY_TYPE } from './reports-by-type';

/** Changes the report of a single garage to one for several garages. */
const adapt = (page: ReportPage, changes: Partial<Report> = {}): ReportPage => ({
  ...page,
  reports: [{ ...page.reports[0], ...changes }],
});
const adaptType = (type: ReportName, changes?: Partial<Report>) => adapt(REPORTS_BY_TYPE[type], changes);

const incomeFields: Field[] = [
  {
    kind: 'flags',
    flags: [
      ['include_income', text('Income')],
      ['include_expense', text('Expense')],
    ],
    missing: text('Please select income or expense'),
    first: true,
  },
  { kind: 'pick', member: 'vendor_ids', label: text('Vendors'), from: 'vendors' },
  { kind: 'flags', flags: [['include_payment_details', text('With payment details')]] },
];

const PAGES: Record<DashboardReportName, ReportPage> = {
  'Account Receiveable': adapt(RECEIVABLE, { fields: [] }),
  'Account Payable': adapt(PAYABLE),
  'Income Reports': adapt(INCOME, {
    basis: (answers) => incomeBasis({ ...answers, with_due: true }),
    fields: incomeFields,
    toRequest: (answers) => ({ ...answers, statuses: BILLED }),
  }),
  'Order Based Income Reports': adaptType('Order Based Income Report'),
  'Tax Reports': VAT,
  'Revenue Reports': REVENUE,
  'Outgoing Payment Report': adaptType('Outgoing Payment'),
  'Open order Report': adapt(OPEN_ORDERS, {
    fields: OPEN_ORDERS.reports[0].fields!.map((field) => ({ ...field, missing: text('Please select order status') })),
  }),
  'Cancelled Report': adaptType('Cancelled Report'),
  'Inventory Stock In Reports': adaptType('Inventory Stock In Report', { fields: [] }),
  'Inventory Stock Out Reports': adaptType('Inventory Stock Out Report', {
    fields: [{ kind: 'flags', flags: [['is_invoice_date', text('By invoice date')]] }],
  }),
  'TAG/Mechanic based': adapt(ORDER_TAGS, {
    fields: [
      {
        kind: 'pick',
        member: 'tag_ids',
        from: 'outletTags',
        label: text('Select tags/mechanic'),
        missing: text('Please select tags'),
      },
    ],
  }),
  'Technician Report': adapt(TECHNICIANS, {
    fields: [
      {
        kind: 'pick',
        member: 'user_ids',
        from: 'outletTechnicians',
        label: text('Select users'),
        missing: text('Please select at least one user'),
      },
    ],
  }),
  'Part Trend Reports': adaptType('Part Trend Report'),
  'Service Report': adaptType('Service Report', { fields: [] }),
  'Parts Sales Reports': adaptType('Parts Sales Report'),
  'Service Sales Reports': adaptType('Service Sales Report'),
  'Lost Part Sale Report': adaptType('Lost Part Sales Report'),
  'Appointment Reports': APPOINTMENTS,
  'Inspection Report': adaptType('Inspection Report'),
  'Customer Feedback Report': adaptType('Customer Feedback Report'),
  'Reminder Report': adaptType('Reminder Report'),
  'Customer Tag Report': adapt(CUSTOMER_TAGS, {
    listed: 'CUSTOMER',
    fields: [{ kind: 'pick', member: 'tag_ids', label: text('Select customer tags'), from: 'customerTags' }],
  }),
};

/** The report on several branches, which the user chooses in the first field. */
export function reportOfOutlets({ report_name, outlets = [] }: Partial<PageParams['DashboardReportsPage']>): ReportPage | undefined {
  const definition = DASHBOARD_REPORTS.flatMap(({ reports }) => [...reports]).find(({ name }) => name === report_name);
  if (!definition) return;
  const { days, together, reports } = PAGES[definition.name];
  const items = outlets.map(({ garage_id, garage_name }) => ({ value: garage_id, name: garage_name }));
  const garages: Field = {
    kind: 'some',
    member: 'garage_ids',
    label: text('Outlets'),
    choices: items.map(({ value, name }) => ({ value, label: name })),
    missing: text('Please select at least one outlet'),
  };
  const onlyOutlet = items.length === 1 ? pickedItems(items) : undefined;
  const forOutlets = (report: Report): Report => ({
    listed: `DASHBOARD_${report.type}`,
    ...report,
    initial: { ...report.initial, garage_ids: onlyOutlet && items.map(({ value }) => value) },
    fields: [garages, ...(report.fields ?? [])],
  });
  const [first, ...others] = reports;
  return {
    title: definition.title,
    picked: onlyOutlet && { garage_ids: onlyOutlet },
    days,
    together,
    reports: [forOutlets(first), ...others.map(forOutlets)],
  };
}
