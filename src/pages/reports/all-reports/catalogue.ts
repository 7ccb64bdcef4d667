import type { PageKey, PageParams } from '#core/pages/page-table';
import { text } from '#core/words/text';
import { reportPage } from '../report/report-pages';
import type { ReportName } from '../report/reports-by-type';

export interface ReportCard {
  icon: string;
  title: string;
  page: PageKey;
  params: object;
}

const card = <K extends PageKey>(icon: string, page: K, params: Partial<PageParams[K]> = {}, title = ''): ReportCard => ({
  icon,
  page,
  params,
  title: title || reportPage(page, params)!.title,
});
const byType = (icon: string, type: ReportName) => card(icon, 'ReportsByTypePage', { type });

/** The reports on this page, in groups. */
export const CATALOGUE: readonly { title: string; cards: readonly ReportCard[] }[] = [
  {
    title: text('Account report'),
    cards: [
      card('money-in', 'AccountsReportPage', { type: 'Account Receivable' }),
      card('money-out', 'AccountsReportPage', { type: 'Account Payable' }),
      byType('money', 'Payment Report'),
    ],
  },
  {
    title: text('Sales reports'),
    cards: [
      card('chart', 'ReportingPage'),
      byType('order', 'Order Based Income Report'),
      card('percent', 'ReportVatPage'),
      card('archive', 'ZipReportPage', {}, text('Invoice archive')),
      byType('money-out', 'Outgoing Payment'),
      card('order', 'OpenorderreportPage'),
      card('chart', 'RevenueReportPage'),
      card('customers', 'ReportingPage', { type: 'incomeBynewoldCustomer' }),
    ],
  },
  {
    title: text('Inventory reports'),
    cards: [byType('box', 'Inventory Stock In Report'), byType('box', 'Inventory Stock Out Report'), byType('truck', 'IBT Report')],
  },
  {
    title: text('Mechanic reports'),
    cards: [card('tag', 'CustomerTagWiseReportPage'), card('toolbox', 'TechnicianReportPage')],
  },
  {
    title: text('Parts & service reports'),
    cards: [
      byType('chart', 'Part Trend Report'),
      byType('toolbox', 'Service Report'),
      byType('chart', 'Parts Sales Report'),
      byType('chart', 'Service Sales Report'),
      byType('prohibit', 'Lost Part Sales Report'),
      card('clock', 'InvAgingReportPage'),
      byType('order', 'Purchase Order'),
      byType('truck', 'Vendor Ledger'),
    ],
  },
  {
    title: text('Other reports'),
    cards: [
      card('calendar', 'AppointmentReportPage'),
      byType('order', 'Inspection Report'),
      byType('star', 'Customer Feedback Report'),
      byType('clock', 'Reminder Report'),
      card('tag', 'CustomerTagWiseReportPage', { tagType: 'CUSTOMERS_TAG_REPORT' }),
      card('calendar', 'ReportsByTypePage', { type: 'Daily Report' }, text('Daily report')),
      byType('customers', 'master data'),
      byType('shield', 'Insurance Report'),
      byType('prohibit', 'Cancelled Report'),
      card('contract', 'InvAgingReportPage', { type: 'AMC Report' }),
      byType('prohibit', 'Cancelled Expense Report'),
    ],
  },
];
