import { text } from '#core/words/text';

/** The reports that can be made for several branches. `name` is what their page is opened with, `title` is what people read. */
export const DASHBOARD_REPORTS = [
  {
    title: text('Account Report'),
    reports: [
      { name: 'Account Receiveable', title: text('Account Receivable'), icon: 'money-in' },
      { name: 'Account Payable', title: text('Account Payable'), icon: 'money-out' },
    ],
  },
  {
    title: text('Sales Reports'),
    reports: [
      { name: 'Income Reports', title: text('Income Reports'), icon: 'chart' },
      { name: 'Order Based Income Reports', title: text('Order Based Income Reports'), icon: 'order' },
      { name: 'Tax Reports', title: text('Tax Reports'), icon: 'percent' },
      { name: 'Revenue Reports', title: text('Revenue Reports'), icon: 'chart' },
      { name: 'Outgoing Payment Report', title: text('Outgoing Payment Report'), icon: 'money-out' },
      { name: 'Open order Report', title: text('Open order Report'), icon: 'order' },
      { name: 'Cancelled Report', title: text('Cancelled Order Report'), icon: 'prohibit' },
    ],
  },
  {
    title: text('Inventory Reports'),
    reports: [
      { name: 'Inventory Stock In Reports', title: text('Inventory Stock In Reports'), icon: 'box' },
      { name: 'Inventory Stock Out Reports', title: text('Inventory Stock Out Reports'), icon: 'box' },
    ],
  },
  {
    title: text('Mechanic Reports'),
    reports: [
      { name: 'TAG/Mechanic based', title: text('TAG/Mechanic based'), icon: 'tag' },
      { name: 'Technician Report', title: text('Technician Report'), icon: 'toolbox' },
    ],
  },
  {
    title: text('Parts & Service Reports'),
    reports: [
      { name: 'Part Trend Reports', title: text('Parts Sales Reports'), icon: 'chart' },
      { name: 'Service Report', title: text('Service Sale Reports'), icon: 'toolbox' },
      { name: 'Parts Sales Reports', title: text('Parts Trend Reports'), icon: 'chart' },
      { name: 'Service Sales Reports', title: text('Service Trend Reports'), icon: 'chart' },
      { name: 'Lost Part Sale Report', title: text('Lost Part Sale Report'), icon: 'prohibit' },
    ],
  },
  {
    title: text('Other Reports'),
    reports: [
      { name: 'Appointment Reports', title: text('Appointment Reports'), icon: 'calendar' },
      { name: 'Inspection Report', title: text('Inspection Report'), icon: 'order' },
      { name: 'Customer Feedback Report', title: text('Customer Feedback Report'), icon: 'star' },
      { name: 'Reminder Report', title: text('Reminder Report'), icon: 'clock' },
      { name: 'Customer Tag Report', title: text('Customer Tag Report'), icon: 'tag' },
    ],
  },
] as const;

export type DashboardReportName = (typeof DASHBOARD_REPORTS)[number]['reports'][number]['name'];
