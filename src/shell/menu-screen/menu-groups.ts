/*
 * Builds the menu as data: three titled groups whose entries name a page to open or bring their
 * own action. `MenuScreenPage` calls `menuGroups` inside a computed signal, appends a group of its
 * own entries and runs the tapped one. The navigation service is passed in because an entry with
 * parameters has to push its page itself.
 */
import type { NavigationService } from '#core/pages/navigation';
import type { PageKey } from '#core/pages/page-table';
import { text } from '#core/words/text';

/**
 * An entry needs `page` or `open`, though the type doesn't enforce it. With neither, a tap does no
 * more than record `event`. If both are set, `open` wins.
 */
export interface MenuEntry {
  icon: string;
  label: string;
  /** The name of the event for analytics. */
  event?: string;
  /**
   * Opened without parameters. The Tally entry needs `as const` here because it stands in a spread
   * conditional array, where the literal would otherwise widen to `string`.
   */
  page?: PageKey;
  /** Replaces the default action, which opens `page`. */
  open?: () => Promise<void>;
}
export interface MenuGroup {
  title: string;
  /**
   * The menu screen drops a group whose list is empty, so that no title stands alone.
   */
  entries: MenuEntry[];
}

/** The pages that have no tab. If the user may not open a page, a message says so when it is tapped. */
export const menuGroups = (to: NavigationService, exportsToTally: boolean): MenuGroup[] => [
  {
    title: text('Customers'),
    entries: [
      { icon: 'customers', label: text('Customers'), event: 'onCustomersClick', page: 'Customer' },
      { icon: 'car', label: text('Vehicle search'), page: 'VehicleSearchPage' },
      { icon: 'bell', label: text('Service reminders'), event: 'onReminderClick', page: 'ReminderScreen' },
      { icon: 'feedback', label: text('Feedback'), event: 'onFeedbackClick', page: 'GarageFeedbacksPage' },
      { icon: 'ticket', label: text('Discount codes'), page: 'ViewDiscountCodesPage' },
    ],
  },
  {
    title: text('Workshop'),
    entries: [
      { icon: 'appointments', label: text('Appointments'), page: 'AppointmentsPage' },
      { icon: 'toolbox', label: text('Job board'), page: 'MechanicAssignmentPage' },
      { icon: 'search', label: text('Order search'), page: 'OrderSearchPage' },
      {
        icon: 'prohibit',
        label: text('Cancelled orders'),
        page: 'RepairOrder',
        // The default action can't pass parameters, so this entry pushes the page itself to preset
        // the status filter.
        open: () => to.push('RepairOrder', { status: ['CANCELLED'] }),
      },
      { icon: 'link', label: text('Booking link'), page: 'BookingLinkPage' },
    ],
  },
  {
    title: text('Stock and money'),
    entries: [
      { icon: 'shop', label: text('Counter sale'), page: 'InventoryCounterSalePage' },
      { icon: 'box', label: text('Inventory'), event: 'onInventoryClick', page: 'InventoryNewPage' },
      { icon: 'purchase', label: text('Purchase orders'), page: 'PurchaseOrderApprovalNewPage' },
      { icon: 'truck', label: text('Vendors'), event: 'redirectToMyVendorsPage', page: 'MyVendorsPage' },
      { icon: 'shield', label: text('Insurance partners'), page: 'MyInsurancePage' },
      { icon: 'chart', label: text('Reports'), event: 'onReportingClick', page: 'AllReportsPage' },
      { icon: 'dashboard', label: text('Management dashboard'), page: 'ManagementDashboardPage' },
      ...(exportsToTally ? [{ icon: 'export-file', label: text('Tally export'), page: 'TallyexportPage' as const }] : []),
      { icon: 'message', label: text('Message credits'), page: 'BuySmsPage' },
      { icon: 'plugs', label: text('Integrations'), page: 'IntegrationsPage' },
    ],
  },
];
