import { expect, it } from 'vitest';
import type { GeneratedReport } from '#backend/reports';
import { savedName } from './drive';
import { inOutlets, pickedItems } from './picked';
import { missingIn, requestOf } from './report';
import { reportPage } from './report-pages';

const first = (type: string) => reportPage('ReportsByTypePage', { type })!.reports[0];

it("the request contains only the answers to the report's own fields", () => {
  const [all, byHead, byVendor] = reportPage('AccountsReportPage', { type: 'Account Payable' })!.reports;
  const answers = { summary_pdf: true, head_id: ['3'], vendor_id: 7 };
  expect(requestOf(all, answers, { from: '2024-05-05' })).toEqual({ summary_pdf: true, from: '2024-05-05' });
  expect(requestOf(byHead!, answers)).toEqual({ summary_pdf: true, head_id: ['3'] });
  expect(requestOf(byVendor!, answers)).toEqual({ summary_pdf: true, vendor_id: 7 });
});

it('the filter for paid invoices includes completed orders', () => {
  const invoices = first('Customer Invoice Report');
  expect(missingIn(invoices, {})).toBe('Customer not found');
  expect(missingIn(invoices, { customer_id: 5, order_statuses: [] })).toBe('Please select payment invoice type');
  const request = requestOf(invoices, { customer_id: 5, order_statuses: ['PAYMENT_DONE'] });
  expect(request).toEqual({ customer_id: 5, order_statuses: ['PAYMENT_DONE', 'COMPLETED'] });
});

it.each([
  ['month', '2024-02-29', undefined],
  ['month', '2024-02-28', 'To group by month, choose at least 30 days'],
  ['day', '2024-03-02', undefined],
  ['day', '2024-03-03', '1 month range exceeded'],
])('grouping by %s from 1 February to %s: %s', (group_by, to, refusal) =>
  expect(first('Parts Sales Report').refuse!({ group_by, from: '2024-02-01', to })).toBe(refusal),
);

it("the name in Google Drive begins with the period in the garage's time zone", () => {
  const report = { report_from_date: '2024-04-30T18:30:00', report_to_date: '2024-05-31T18:29:59' } as GeneratedReport;
  const link = 'https://files.example/1/payment.csv';
  expect(savedName(report, link, 'Asia/Kolkata')).toBe('01 May 2024 12:00:00 am-31 May 2024 11:59:59 pmpayment.csv');
  expect(savedName({ ...report, report_to_date: undefined }, link)).toBe('payment.csv');
});

it('a report on several branches says what is missing, beginning with income and expense', () => {
  const report = reportPage('DashboardReportsPage', { report_name: 'Income Reports' })!.reports[0];
  const outlets = 'Please select at least one outlet';
  expect(missingIn(report, { include_income: false })).toBe('Please select income or expense');
  expect(missingIn(report, { include_expense: true })).toBe(outlets);
  expect(missingIn(report, { include_expense: true, garage_ids: [4] })).toBeUndefined();
});

it('removes technicians and tags of outlets that are no longer chosen', () => {
  const both = { value: 7, name: 'Vinod', outlets: [1, 2] };
  const picked = pickedItems([both, { value: 8, name: 'Naveen', outlets: [2] }]);
  expect(inOutlets(picked, [1, 4])).toEqual({ value: [7], name: 'Vinod', parts: [both] });
  expect(inOutlets(picked, [2])).toBe(picked);
  const vendor = { value: 5, name: 'Bharat Spares' };
  expect(inOutlets(vendor, [])).toBe(vendor);
});
