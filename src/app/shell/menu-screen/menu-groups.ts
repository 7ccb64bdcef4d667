import type { NavigationService, Opening } from '../../core/navigation';
import type { PageKey } from '../../core/page-table';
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

/** Everything that has no tab of its own. A page that the user may not open says so itself; one that isn't built is left out. */
export function menuGroups(navigation: NavigationService, exportsToTally: boolean): MenuGroup[] {
  const to = <K extends PageKey>(page: K, ...params: Opening<K>) => ({
    isBuilt: navigation.isBuilt(page),
    open: () => navigation.push(page, ...params),
  });
  const groups = [
    {
      title: text('Customers'),
      entries: [
        { icon: 'customers', label: text('Customers'), event: 'onCustomersClick', ...to('Customer') },
        { icon: 'car', label: text('Vehicle search'), ...to('VehicleSearchPage') },
        { icon: 'bell', label: text('Service reminders'), event: 'onReminderClick', ...to('ReminderScreen') },
        { icon: 'star', label: text('Feedback'), event: 'onFeedbackClick', ...to('GarageFeedbacksPage') },
        { icon: 'ticket', label: text('Discount codes'), ...to('ViewDiscountCodesPage') },
      ],
    },
    {
      title: text('Workshop'),
      entries: [
        { icon: 'toolbox', label: text('Job board'), ...to('MechanicAssignmentPage') },
        { icon: 'search', label: text('Order search'), ...to('OrderSearchPage') },
        { icon: 'prohibit', label: text('Cancelled orders'), ...to('RepairOrder', { status: ['CANCELLED'] }) },
        { icon: 'link', label: text('Booking link'), ...to('BookingLinkPage') },
      ],
    },
    {
      title: text('Stock and money'),
      entries: [
        { icon: 'box', label: text('Inventory'), event: 'onInventoryClick', ...to('InventoryNewPage') },
        { icon: 'truck', label: text('Vendors'), event: 'redirectToMyVendorsPage', ...to('MyVendorsPage') },
        { icon: 'shield', label: text('Insurance partners'), ...to('MyInsurancePage') },
        { icon: 'chart', label: text('Reports'), event: 'onReportingClick', ...to('AllReportsPage') },
        { icon: 'dashboard', label: text('Management dashboard'), ...to('ManagementDashboardPage') },
        ...(exportsToTally ? [{ icon: 'export-file', label: text('Tally export'), ...to('TallyexportPage') }] : []),
        { icon: 'plugs', label: text('Integrations'), ...to('IntegrationsPage') },
      ],
    },
  ];
  return groups
    .map(({ title, entries }) => ({ title, entries: entries.filter(({ isBuilt }) => isBuilt) }))
    .filter(({ entries }) => entries.length);
}
