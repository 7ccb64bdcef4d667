import type { NavigationService } from '../../core/navigation';
import { text } from '../../core/translation';

export interface MenuEntry {
  icon: string;
  label: string;
  /** How the choice is reported. */
  event?: string;
  open: () => Promise<void>;
}
export interface MenuGroup {
  title: string;
  entries: MenuEntry[];
}

/** Everything that has no tab of its own. A page that the user may not open says so itself. */
export const menuGroups = (to: NavigationService, exportsToTally: boolean): MenuGroup[] => [
  {
    title: text('Customers'),
    entries: [
      { icon: 'customers', label: text('Customers'), event: 'onCustomersClick', open: () => to.push('Customer') },
      { icon: 'car', label: text('Vehicle search'), open: () => to.push('VehicleSearchPage') },
      { icon: 'bell', label: text('Service reminders'), event: 'onReminderClick', open: () => to.push('ReminderScreen') },
      { icon: 'star', label: text('Feedback'), event: 'onFeedbackClick', open: () => to.push('GarageFeedbacksPage') },
      { icon: 'ticket', label: text('Discount codes'), open: () => to.push('ViewDiscountCodesPage') },
    ],
  },
  {
    title: text('Workshop'),
    entries: [
      { icon: 'toolbox', label: text('Job board'), open: () => to.push('MechanicAssignmentPage') },
      { icon: 'search', label: text('Order search'), open: () => to.push('OrderSearchPage') },
      { icon: 'prohibit', label: text('Cancelled orders'), open: () => to.push('RepairOrder', { status: ['CANCELLED'] }) },
      { icon: 'link', label: text('Booking link'), open: () => to.push('BookingLinkPage') },
    ],
  },
  {
    title: text('Stock and money'),
    entries: [
      { icon: 'box', label: text('Inventory'), event: 'onInventoryClick', open: () => to.push('InventoryNewPage') },
      { icon: 'truck', label: text('Vendors'), event: 'redirectToMyVendorsPage', open: () => to.push('MyVendorsPage') },
      { icon: 'shield', label: text('Insurance partners'), open: () => to.push('MyInsurancePage') },
      { icon: 'chart', label: text('Reports'), event: 'onReportingClick', open: () => to.push('AllReportsPage') },
      { icon: 'dashboard', label: text('Management dashboard'), open: () => to.push('ManagementDashboardPage') },
      ...(exportsToTally ? [{ icon: 'export-file', label: text('Tally export'), open: () => to.push('TallyexportPage') }] : []),
      { icon: 'plugs', label: text('Integrations'), open: () => to.push('IntegrationsPage') },
    ],
  },
];
