/*
 * Lists the reports in titled groups, as constant data from which the type of valid report names
 * is derived. A group has a translated title and its reports, and each report adds an icon. The
 * names are identifiers and keep their own spelling and capitals, so they can't be derived from
 * the titles: 'Cancelled Report', for example, is shown as 'Cancelled order report'. Changing a
 * title affects only what users read, while changing a name also changes the type and the page
 * parameter. The titles are looked up once, when the module is loaded.
 */
import { text } from '#core/words/text';

/** The reports that can be created for several branches. `name` is the parameter of their page, and `title` is shown to users. */
export const DASHBOARD_REPORTS = [
  {
    title: text('Account report'),
    reports: [
      { name: 'Account Receiveable', title: text('Accounts receivable'), icon: 'money-in' },
      { name: 'Account Payable', title: text('Accounts payable'), icon: 'money-out' },
    ],
  },
  {
    title: text('Sales reports'),
    reports: [
      { name: 'Income Reports', title: text('Income reports'), icon: 'chart' },
      { name: 'Order Based Income Reports', title: text('Order based income reports'), icon: 'order' },
      { name: 'Tax Reports', title: text('Tax reports'), icon: 'percent' },
      { name: 'Revenue Reports', title: text('Revenue reports'), icon: 'chart' },
      { name: 'Outgoing Payment Report', title: text('Outgoing payment report'), icon: 'money-out' },
      { name: 'Open order Report', title: text('Open order report'), icon: 'order' },
      { name: 'Cancelled Report', title: text('Cancelled order report'), icon: 'prohibit' },
    ],
  },
  {
    title: text('Inventory reports'),
    reports: [
      { name: 'Inventory Stock In Reports', title: text('Inventory stock in reports'), icon: 'box' },
      { name: 'Inventory Stock Out Reports', title: text('Inventory stock out reports'), icon: 'box' },
    ],
  },
  {
    title: text('Mechanic reports'),
    reports: [
      { name: 'TAG/Mechanic based', title: text('Tag/mechanic based'), icon: 'tag' },
      { name: 'Technician Report', title: text('Technician report'), icon: 'toolbox' },
    ],
  },
  {
    title: text('Parts & service reports'),
    reports: [
      { name: 'Part Trend Reports', title: text('Parts sales reports'), icon: 'chart' },
      { name: 'Service Report', title: text('Service sales reports'), icon: 'toolbox' },
      { name: 'Parts Sales Reports', title: text('Parts trend reports'), icon: 'chart' },
      { name: 'Service Sales Reports', title: text('Service trend reports'), icon: 'chart' },
      { name: 'Lost Part Sale Report', title: text('Lost part sales report'), icon: 'prohibit' },
    ],
  },
  {
    title: text('Other reports'),
    reports: [
      { name: 'Appointment Reports', title: text('Appointment reports'), icon: 'calendar' },
      { name: 'Inspection Report', title: text('Inspection report'), icon: 'order' },
      { name: 'Customer Feedback Report', title: text('Customer feedback report'), icon: 'star' },
      { name: 'Reminder Report', title: text('Reminder report'), icon: 'clock' },
      { name: 'Customer Tag Report', title: text('Customer tag report'), icon: 'tag' },
    ],
  },
] as const;

/**
 * The union of all names in the groups above, so a report added there is included without a change
 * here. It depends on `as const`: without it, each name would widen to string, and a misspelled
 * name would no longer be a type error.
 */
export type DashboardReportName = (typeof DASHBOARD_REPORTS)[number]['reports'][number]['name'];
