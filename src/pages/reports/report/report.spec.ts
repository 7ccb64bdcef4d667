import { expect, it } from 'vitest';
import { missingIn, questionOf } from './report';
import { reportPage } from './report-pages';

const first = (type: string) => reportPage('ReportsByTypePage', { type })!.reports[0];

it('is asked for with what its own fields say', () => {
  const [all, byHead, byVendor] = reportPage('AccountsReportPage', { type: 'Account Payable' })!.reports;
  const answers = { summary_pdf: true, head_id: ['3'], vendor_id: 7 };
  expect(questionOf(all, answers, { from: '2024-05-05' })).toEqual({ summary_pdf: true, from: '2024-05-05' });
  expect(questionOf(byHead!, answers)).toEqual({ summary_pdf: true, head_id: ['3'] });
  expect(questionOf(byVendor!, answers)).toEqual({ summary_pdf: true, vendor_id: 7 });
});

it('invoices that were paid may be closed by now', () => {
  const invoices = first('Customer Invoice Report');
  expect(missingIn(invoices, {})).toBe('Customer not found');
  expect(missingIn(invoices, { customer_id: 5, order_statuses: [] })).toBe('Please select payment invoice type');
  const question = questionOf(invoices, { customer_id: 5, order_statuses: ['PAYMENT_DONE'] });
  expect(question).toEqual({ customer_id: 5, order_statuses: ['PAYMENT_DONE', 'COMPLETED'] });
});

it.each([
  ['month', '2024-02-29', undefined],
  ['month', '2024-02-28', 'Date range should be of atleast 30 days for group by month'],
  ['day', '2024-03-02', undefined],
  ['day', '2024-03-03', '1 month range exceeded'],
])('by %s from 1 February to %s: %s', (group_by, to, refusal) =>
  expect(first('Parts Sales Report').refuse!({ group_by, from: '2024-02-01', to })).toBe(refusal),
);
