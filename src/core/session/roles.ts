import type { GarageUser } from './records';

export const GARAGE_OWNER = 'GARAGE_OWNER';
export const CREATE_ORDER = 'CREATE_ORDER';
export const EDIT_ORDER = 'EDIT_ORDER';
export const VIEW_ORDER = 'VIEW_ORDER';
export const CANCEL_ORDER = 'CANCEL_ORDER';
export const CREATE_INVOICE = 'CREATE_INVOICE';
export const EDIT_INVOICE = 'EDIT_INVOICE';
export const VIEW_INVOICE = 'VIEW_INVOICE';
export const VOID_INVOICE = 'VOID_INVOICE';
export const PAYMENT = 'PAYMENT';
export const CUSTOMER_MANAGEMENT = 'CUSTOMER_MANAGEMENT';
export const ACCOUNTS_MANAGEMENT = 'ACCOUNTS_MANAGEMENT';
export const CREATE_INVENTORY = 'CREATE_INVENTORY';
export const EDIT_INVENTORY = 'EDIT_INVENTORY';
export const VIEW_INVENTORY = 'VIEW_INVENTORY';
export const PARTS_APPROVAL = 'PARTS_APPROVAL';
export const STOCK_AUDIT = 'STOCK_AUDIT';
export const VENDOR_MANAGEMENT = 'VENDOR_MANAGEMENT';
export const PURCHASE_ORDER_APPROVAL = 'PURCHASE_ORDER_APPROVAL';
export const CREATE_SERVICE_PARTS = 'CREATE_SERVICE_PARTS';
export const EDIT_SERVICE_PARTS = 'EDIT_SERVICE_PARTS';
export const VIEW_SERVICE_PARTS = 'VIEW_SERVICE_PARTS';
export const TECHNICIAN = 'TECHNICIAN';
export const MASTER_TECHNICIAN = 'MASTER_TECHNICIAN';
export const GROUP_TECHNICIAN = 'GROUP_TECHNICIAN';
export const TECHNICIAN_PART = 'TECHNICIAN_PART';
export const JOB_CONTROLLER = 'JOB_CONTROLLER';
export const REMINDER_MANAGEMENT = 'REMINDER_MANAGEMENT';
/** The backend's spelling. */
export const FEEDBACK_MANGEMENT = 'FEEDBACK_MANGEMENT';
export const LOYALTY_MODULE = 'LOYALTY_MODULE';
export const REPORT_MANAGEMENT = 'REPORT_MANAGEMENT';
export const MANAGEMENT_DASHBOARD = 'MANAGEMENT_DASHBOARD';
export const TALLY_MANAGEMENT = 'TALLY_MANAGEMENT';
export const PRICE_EDIT_RESTRICTED = 'PRICE_EDIT_RESTRICTED';
export const PRICE_VIEW_RESTRICTED = 'PRICE_VIEW_RESTRICTED';
export const VEHICLE_OWNERSHIP_CHANGE = 'VEHICLE_OWNERSHIP_CHANGE';
export const BOOKING_SLOT_ACCESS = 'BOOKING_SLOT_ACCESS';
export const SHIFT_SUPERVISOR = 'SHIFT_SUPERVISOR';
export const SHIFT_USER = 'SHIFT_USER';

/** Composite roles of earlier versions and the roles that they include. The backend replaces them when the user signs in. */
const ROLES_IN_COMPOSITE: Partial<Record<string, string[]>> = {
  ORDER_MANAGEMENT: [CREATE_ORDER, EDIT_ORDER, VIEW_ORDER, CANCEL_ORDER],
  INVOICE_PAYMENT_MANAGEMENT: [CREATE_INVOICE, EDIT_INVOICE, VIEW_INVOICE, PAYMENT],
  INVENTORY_MANAGEMENT: [CREATE_INVENTORY, EDIT_INVENTORY, VIEW_INVENTORY],
};
export const COMPOSITE_ROLES = Object.keys(ROLES_IN_COMPOSITE);
export const splitCompositeRoles = (roles: readonly string[]) => [...new Set(roles.flatMap((role) => ROLES_IN_COMPOSITE[role] ?? role))];

// lists of roles that many pages require; one role of a list is enough
export const ORDER_EDITORS = [GARAGE_OWNER, CREATE_ORDER, EDIT_ORDER];
export const INVOICE_EDITORS = [GARAGE_OWNER, CREATE_INVOICE, EDIT_INVOICE];
export const ORDER_READERS = [...ORDER_EDITORS, VIEW_ORDER, CANCEL_ORDER, CREATE_INVOICE, EDIT_INVOICE, VIEW_INVOICE];
export const CUSTOMER_MANAGERS = [GARAGE_OWNER, CUSTOMER_MANAGEMENT];
/** May take money from customers and return it. */
export const CASHIERS = [GARAGE_OWNER, PAYMENT, CUSTOMER_MANAGEMENT];
/** May see a customer's profile. */
export const CUSTOMER_READERS = [...ORDER_EDITORS, CUSTOMER_MANAGEMENT, PAYMENT];
export const REPORT_READERS = [GARAGE_OWNER, REPORT_MANAGEMENT];
export const ACCOUNTANTS = [GARAGE_OWNER, ACCOUNTS_MANAGEMENT];
export const STOCK_KEEPERS = [GARAGE_OWNER, CREATE_INVENTORY, EDIT_INVENTORY];
/** May create purchase orders. */
export const BUYERS = [...STOCK_KEEPERS, PARTS_APPROVAL];
/** May return parts to their vendor. */
export const VENDOR_RETURNERS = [...STOCK_KEEPERS, ACCOUNTS_MANAGEMENT, VENDOR_MANAGEMENT];
export const STOCK_READERS = [...STOCK_KEEPERS, VIEW_INVENTORY];
/** May count stock in an audit. Only `STOCK_AUDITORS` may finish it, because that changes the stock. */
export const STOCK_COUNTERS = [...STOCK_KEEPERS, STOCK_AUDIT];
export const STOCK_AUDITORS = [GARAGE_OWNER, STOCK_AUDIT];
/** May create parts, services, categories and manufacturers. */
export const CATALOGUE_WRITERS = [...STOCK_KEEPERS, CREATE_SERVICE_PARTS, EDIT_SERVICE_PARTS];
/** May create parts and services while choosing them for something else. */
export const CATALOGUE_CREATORS = [GARAGE_OWNER, CREATE_SERVICE_PARTS, EDIT_SERVICE_PARTS];
export const TECHNICIANS = [GARAGE_OWNER, JOB_CONTROLLER, TECHNICIAN, MASTER_TECHNICIAN, GROUP_TECHNICIAN, TECHNICIAN_PART];

const rolesOf = (user: GarageUser | null) => (user?.roles ? user.roles.split(',') : []);

export const hasAnyRole = (user: GarageUser | null, roles: readonly string[]) => rolesOf(user).some((role) => roles.includes(role));

/** Old accounts have no roles and count as the garage's owner. The backend checks roles itself. */
export const mayOpen = (user: GarageUser | null, roles: readonly string[]) =>
  !roles.length || !rolesOf(user).length || hasAnyRole(user, roles);

/** Some users may not see anywhere what the garage pays its vendors. */
export const maySeePurchasePrices = (user: GarageUser | null) => !hasAnyRole(user, [PRICE_VIEW_RESTRICTED]);

const WORKSHOP_ONLY = [TECHNICIAN, JOB_CONTROLLER, GROUP_TECHNICIAN];

/** These users see the job board instead of the tabs. */
export const hasOnlyWorkshopRoles = (user: GarageUser | null) =>
  rolesOf(user).length > 0 && rolesOf(user).every((role) => WORKSHOP_ONLY.includes(role));
