/*
 * Guards the page table against accidental changes of paths and access rights. Pages with a fixed
 * list of roles are grouped by these roles and compared with a written list, so a change in the
 * table has to be repeated here on purpose. Two pages whose roles can depend on the parameters
 * have tests of their own: the advance payment page and the order editor.
 */
import { expect, test } from 'vitest';
import type { GarageUser } from '#core/session/records';
import { mayOpen } from '#core/session/roles';
import { pages } from './pages';

test('each page has its own path', () => {
  const paths = Object.values(pages).map(({ path }) => path);
  // Keeps each path that occurred earlier in the list: for 'a', 'b', 'a' the last one has index 2,
  // but `indexOf` gives 0. Comparing with an empty list makes a failure show the duplicate paths.
  expect(paths.filter((path, index) => paths.indexOf(path) !== index)).toEqual([]);
});

/**
 * The pages by the roles that may open them, in addition to the owner. One of the roles is enough. All other pages are open to everybody in
 * the garage.
 */
const PAGES_BY_ROLES = {
  '': 'BayMasterPage GarageUsersPage GenerateQrPage GlobalGarageDetailedInfoPage IntegrationAppPage IntegrationsPage InvoiceReasonPage MyGarageSettingsPage PreferencesPage RegisterGarageUserPage TampletPage XeroPage',
  ACCOUNTS_MANAGEMENT: 'AccountBookPage AddNewExpanse AddPartExpensePage Finance OutgoingPaymentPage',
  CUSTOMER_MANAGEMENT:
    'Customer CustomerInfoPage CustomerVehiclesPage PricingListPage SelectVehiclePage VehicleHistoryPage VehicleSearchPage',
  EDIT_INVENTORY: 'EditPurchaseOrderPage InventoryPartsAuditPage',
  FEEDBACK_MANGEMENT: 'GarageFeedbacksPage',
  LOYALTY_MODULE: 'DiscountCodeMasterPage ViewDiscountCodesPage',
  MANAGEMENT_DASHBOARD: 'DashboardReportsPage ManagementDashboardPage',
  PARTS_APPROVAL: 'PartApprovalPage',
  REPORT_MANAGEMENT:
    'AccountsReportPage AllReportsPage AppointmentReportPage CustomerTagWiseReportPage InvAgingReportPage OpenorderreportPage ReportVatPage ReportingPage RevenueReportPage TechnicianReportPage ZipReportPage',
  VENDOR_MANAGEMENT: 'MyVendorsPage',
  'ACCOUNTS_MANAGEMENT TALLY_MANAGEMENT': 'TallyexportPage',
  'ACCOUNTS_MANAGEMENT VENDOR_MANAGEMENT': 'VendorDueAmountPage',
  'CREATE_INVENTORY EDIT_INVENTORY': 'GarageItemsCsvUploadPage InventoryEditStockPage InventoryStockInNewPage InventoryStockInPage',
  'CREATE_INVOICE EDIT_INVOICE': 'InventoryCounterSalePage InvoicePage',
  'CREATE_ORDER EDIT_ORDER':
    'AddCustomerPage CheckSheetPage ChooseInspectionPage CreateCustomer CustomerBookAppointmentPage GaragePackagesPage GarageTagsPage HealthcardPage InspectionSheetPage InspectionsPage MyGarageCustomizationPage',
  'CUSTOMER_MANAGEMENT PAYMENT': 'CustomerDueClearPage PartReturnPage SalesOrderReturnPage',
  'CREATE_INVENTORY EDIT_INVENTORY PARTS_APPROVAL': 'CreatePurchaseOrderPage InventoryPurchaseOrderPage',
  'CREATE_INVENTORY EDIT_INVENTORY VIEW_INVENTORY':
    'CreateInterBranchDeliveryRequestPage CreateInterBranchTransferRequestPage CreateSelectedpartInterbranchtransferRequestPage InterBranchStockTransferPage InventoryAlertsPage ListBranchIbtRequestPage ViewBranchStocksPage',
  'CREATE_INVOICE EDIT_INVOICE REMINDER_MANAGEMENT': 'ReminderScreen',
  'CREATE_ORDER EDIT_ORDER VIEW_ORDER': 'AppointmentsPage',
  'ACCOUNTS_MANAGEMENT CREATE_ORDER EDIT_ORDER VIEW_ORDER': 'InsuranceHistoryPage MyInsurancePage',
  'CREATE_INVENTORY EDIT_INVENTORY PARTS_APPROVAL VIEW_INVENTORY': 'InventoryPage',
  'CREATE_INVENTORY EDIT_INVENTORY STOCK_AUDIT': 'CreateStockAuditPage StockAuditPage',
  'CREATE_INVENTORY EDIT_INVENTORY STOCK_AUDIT VIEW_INVENTORY': 'EditStockAuditPage',
  'CREATE_ORDER CUSTOMER_MANAGEMENT EDIT_ORDER PAYMENT': 'CustomerDetails',
  'CREATE_INVENTORY EDIT_INVENTORY PARTS_APPROVAL STOCK_AUDIT VIEW_INVENTORY': 'InventoryNewPage',
  'GROUP_TECHNICIAN JOB_CONTROLLER MASTER_TECHNICIAN TECHNICIAN TECHNICIAN_PART': 'MechanicAssignmentPage',
  'CREATE_INVENTORY CREATE_SERVICE_PARTS EDIT_INVENTORY EDIT_SERVICE_PARTS':
    'AddNewServicePage AddPartModalPage CreateCategoryPage NewAddPartPage',
  'CREATE_INVENTORY CREATE_SERVICE_PARTS EDIT_INVENTORY EDIT_SERVICE_PARTS VIEW_INVENTORY VIEW_SERVICE_PARTS': 'GarageItemsPage',
  'CANCEL_ORDER CREATE_INVOICE CREATE_ORDER EDIT_INVOICE EDIT_ORDER VIEW_INVOICE VIEW_ORDER': 'OrderSearchPage',
  'CANCEL_ORDER CREATE_INVOICE CREATE_ORDER EDIT_INVOICE EDIT_ORDER PAYMENT VIEW_INVOICE VIEW_ORDER': 'OrderDetails RepairOrder',
};

test('each page can be opened by the right roles', () => {
  const pagesByRoles: Record<string, string> = {};
  // Sorting makes the page names in each group come in a fixed order, and the strings in
  // `PAGES_BY_ROLES` must follow it. Uppercase letters come before lowercase ones, so
  // `ReportVatPage` stands before `ReportingPage`.
  for (const [key, { roles }] of Object.entries<{ roles?: unknown }>(pages).sort()) {
    // Skips pages without roles and those that compute their roles. If a page loses its list by
    // mistake, it is missing from the result and the comparison at the end fails.
    if (!Array.isArray(roles)) continue;
    // The key is the message of the assertion, so that a failure names the page.
    expect(roles, key).toContain('GARAGE_OWNER');
    // The owner is left out, as the line above has checked it. Sorting makes the order in the
    // table irrelevant: EDIT_ORDER, GARAGE_OWNER, CREATE_ORDER becomes 'CREATE_ORDER EDIT_ORDER'.
    // A page for the owner alone ends up under the empty key.
    const others = [...new Set(roles as string[])].filter((role) => role !== 'GARAGE_OWNER').sort();
    // Appends the page to its group. The first page of a group would start with a space, which
    // `trim` removes.
    pagesByRoles[others.join(' ')] = `${pagesByRoles[others.join(' ')] ?? ''} ${key}`.trim();
  }
  expect(pagesByRoles).toEqual(PAGES_BY_ROLES);
});

test('users who manage customers can return an advance payment, but need another role to receive one', () => {
  const { roles } = pages.AddPaymentPage;
  // Accepts a fixed list as well as a function, so the test checks the resulting roles and not how
  // the table states them.
  const rolesFor = (params: { isReturnAdvancePayment?: boolean }) => (typeof roles === 'function' ? roles(params) : roles);
  expect(rolesFor({ isReturnAdvancePayment: true })).toContain('CUSTOMER_MANAGEMENT');
  // Compares the whole list, so an additional role fails here, while the check above only asks
  // that one role is included.
  expect(rolesFor({})).toEqual(['GARAGE_OWNER', 'PAYMENT']);
});

/**
 * Parameters that the order editor can be opened with, under the names that the test below uses.
 * The two invoice cases differ only in `statusPaymentDue`, which decides whether `CREATE_INVOICE`
 * is enough.
 */
const EDITOR = {
  'new order': { mode: 'CREATE' },
  order: { mode: 'EDIT' },
  estimate: { mode: 'EDIT_ESTIMATE' },
  'no mode': {},
  'new invoice': { mode: 'PREPARE_INVOICE' },
  'posted invoice': { mode: 'PREPARE_INVOICE', statusPaymentDue: true },
} as const;

// Each row is a user with this single role and the cases that it opens. The names must be in the
// order of `EDITOR`, because the result is filtered from its entries. Without a mode the editor
// counts as editing: `EDIT_ORDER` opens it, `CREATE_ORDER` doesn't.
test.each([
  ['GARAGE_OWNER', Object.keys(EDITOR)],
  ['CREATE_ORDER', ['new order']],
  ['EDIT_ORDER', ['new order', 'order', 'estimate', 'no mode']],
  ['CREATE_INVOICE', ['new invoice']],
  ['EDIT_INVOICE', ['new invoice', 'posted invoice']],
  ['TECHNICIAN', []],
])('%s can open the order editor for: %s', (roles, expected) => {
  const { roles: rolesFor } = pages.CreateRepairOrder;
  // Fails with a clear message if the roles become a fixed list. It also narrows the type, without
  // which the call below wouldn't compile.
  if (typeof rolesFor !== 'function') throw new Error('the editor must ask for roles by mode');
  // The user has nothing but `roles`, hence the cast.
  const opened = Object.entries(EDITOR).filter(([, params]) => mayOpen({ roles } as GarageUser, rolesFor(params)));
  expect(opened.map(([name]) => name)).toEqual(expected);
});
