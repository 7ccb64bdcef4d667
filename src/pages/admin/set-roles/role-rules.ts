import {
  ACCOUNTS_MANAGEMENT,
  BOOKING_SLOT_ACCESS,
  CANCEL_ORDER,
  CREATE_INVENTORY,
  CREATE_INVOICE,
  CREATE_ORDER,
  CREATE_SERVICE_PARTS,
  CUSTOMER_MANAGEMENT,
  EDIT_INVENTORY,
  EDIT_INVOICE,
  EDIT_ORDER,
  EDIT_SERVICE_PARTS,
  FEEDBACK_MANGEMENT,
  GARAGE_OWNER,
  GROUP_TECHNICIAN,
  JOB_CONTROLLER,
  LOYALTY_MODULE,
  MANAGEMENT_DASHBOARD,
  MASTER_TECHNICIAN,
  PARTS_APPROVAL,
  PAYMENT,
  PRICE_EDIT_RESTRICTED,
  PRICE_VIEW_RESTRICTED,
  PURCHASE_ORDER_APPROVAL,
  REMINDER_MANAGEMENT,
  REPORT_MANAGEMENT,
  splitCompositeRoles,
  SHIFT_SUPERVISOR,
  SHIFT_USER,
  STOCK_AUDIT,
  TALLY_MANAGEMENT,
  TECHNICIAN,
  TECHNICIAN_PART,
  VEHICLE_OWNERSHIP_CHANGE,
  VENDOR_MANAGEMENT,
  VIEW_INVENTORY,
  VIEW_INVOICE,
  VIEW_ORDER,
  VIEW_SERVICE_PARTS,
  VOID_INVOICE,
} from '#core/session/roles';
import { mergeChoices } from '#core/typed/merge-choices';
import { text } from '#core/words/text';

/** All roles, in the order in which a user's roles are stored. */
export const ROLES: readonly string[] = [
  GARAGE_OWNER,
  VIEW_ORDER,
  CREATE_ORDER,
  EDIT_ORDER,
  CANCEL_ORDER,
  VOID_INVOICE,
  VIEW_INVOICE,
  CREATE_INVOICE,
  EDIT_INVOICE,
  VIEW_INVENTORY,
  CREATE_INVENTORY,
  EDIT_INVENTORY,
  VIEW_SERVICE_PARTS,
  CREATE_SERVICE_PARTS,
  EDIT_SERVICE_PARTS,
  PAYMENT,
  ACCOUNTS_MANAGEMENT,
  CUSTOMER_MANAGEMENT,
  VENDOR_MANAGEMENT,
  REMINDER_MANAGEMENT,
  FEEDBACK_MANGEMENT,
  REPORT_MANAGEMENT,
  PARTS_APPROVAL,
  TECHNICIAN,
  JOB_CONTROLLER,
  MANAGEMENT_DASHBOARD,
  STOCK_AUDIT,
  MASTER_TECHNICIAN,
  TECHNICIAN_PART,
  VEHICLE_OWNERSHIP_CHANGE,
  LOYALTY_MODULE,
  TALLY_MANAGEMENT,
  PRICE_EDIT_RESTRICTED,
  GROUP_TECHNICIAN,
  SHIFT_USER,
  SHIFT_SUPERVISOR,
  PURCHASE_ORDER_APPROVAL,
  BOOKING_SLOT_ACCESS,
  PRICE_VIEW_RESTRICTED,
];

export const STEPS = [
  { name: 'view', label: text('View'), help: text('Can only view') },
  { name: 'create', label: text('Create'), help: text('Can view and create') },
  { name: 'edit', label: text('Edit'), help: text('User can view, create and edit') },
  { name: 'cancel', label: text('Cancel'), help: text('User can cancel the order') },
] as const;

interface Module {
  label: string;
  view: string;
  /** Includes the role in `view`. */
  create: string;
  /** Includes the roles in `view` and `create`. */
  edit: string;
  cancel?: string;
}
export const MODULES: readonly Module[] = [
  { label: text('Order'), view: VIEW_ORDER, create: CREATE_ORDER, edit: EDIT_ORDER, cancel: CANCEL_ORDER },
  { label: text('Invoice'), view: VIEW_INVOICE, create: CREATE_INVOICE, edit: EDIT_INVOICE, cancel: VOID_INVOICE },
  { label: text('Inventory'), view: VIEW_INVENTORY, create: CREATE_INVENTORY, edit: EDIT_INVENTORY },
  { label: text('Services and parts'), view: VIEW_SERVICE_PARTS, create: CREATE_SERVICE_PARTS, edit: EDIT_SERVICE_PARTS },
];

export interface RoleLine {
  role: string;
  label: string;
  help: string;
}
export const MONEY_ROLES: readonly RoleLine[] = [
  { role: PAYMENT, label: text('PAYMENT'), help: text('User can only receive payments') },
  { role: ACCOUNTS_MANAGEMENT, label: text('ACCOUNTS'), help: text('User can access the accounts section completely') },
];
export const OTHER_ROLES: readonly RoleLine[] = [
  { role: CUSTOMER_MANAGEMENT, label: text('Customers and vehicles'), help: text('Can manage customers and vehicles') },
  { role: VEHICLE_OWNERSHIP_CHANGE, label: text('VEHICLE OWNERSHIP CHANGE'), help: text('Can move a vehicle to another customer') },
  { role: VENDOR_MANAGEMENT, label: text('VENDORS'), help: text('Can access vendor module') },
  { role: REMINDER_MANAGEMENT, label: text('REMINDERS'), help: text('Can manage service reminders module and insurance due module') },
  { role: FEEDBACK_MANGEMENT, label: text('FEEDBACKS'), help: text('Can manage feedback module') },
  { role: REPORT_MANAGEMENT, label: text('REPORTS'), help: text('Can access reports module') },
  { role: PARTS_APPROVAL, label: text('PARTS APPROVAL'), help: text('Can view the inventory and approve parts') },
  {
    role: TECHNICIAN,
    label: text('TECHNICIAN'),
    help: text('Can work on jobs, and clock in and out'),
  },
  { role: JOB_CONTROLLER, label: text('JOB CONTROLLER'), help: text('Can assign jobs to technicians and manage timesheets') },
  { role: MANAGEMENT_DASHBOARD, label: text('MANAGEMENT DASHBOARD'), help: text('Can access management dashboard') },
  { role: STOCK_AUDIT, label: text('STOCK AUDITOR'), help: text('Can count the stock and correct it') },
  {
    role: MASTER_TECHNICIAN,
    label: text('MASTER_TECHNICIAN'),
    help: text('Can assign jobs to all technicians, and clock in and out'),
  },
  { role: TECHNICIAN_PART, label: text('SENIOR_TECHNICIAN'), help: text('Can enter the quantity of parts used in services and orders') },
  {
    role: LOYALTY_MODULE,
    label: text('LOYALTY_MODULE'),
    help: text('Can use discount codes and cashback'),
  },
  { role: TALLY_MANAGEMENT, label: text('TALLY_MANAGEMENT'), help: text('Can generate Tally export') },
  {
    role: PRICE_EDIT_RESTRICTED,
    label: text('PRICE_EDIT_RESTRICTED'),
    help: text("Can't change discounts and prices in repair orders"),
  },
  {
    role: GROUP_TECHNICIAN,
    label: text('GROUP_TECHNICIAN'),
    help: text('Several technicians clock in on one device, each with a passcode'),
  },
  { role: SHIFT_USER, label: text('SHIFT_USER'), help: text('Can start and end their own shift') },
  { role: SHIFT_SUPERVISOR, label: text('SHIFT_SUPERVISOR'), help: text('Can manage the shifts of all users') },
  { role: PURCHASE_ORDER_APPROVAL, label: text('PURCHASE_ORDER_APPROVAL'), help: text('Can approve purchase orders') },
  { role: PRICE_VIEW_RESTRICTED, label: text('PRICE_VIEW_RESTRICTED'), help: text("Can't see prices in the inventory") },
];

type RoleSet = ReadonlySet<string>;

/** Whether the checkbox of a role is locked, because another selected role includes it or because it needs one that isn't selected. */
export function isLocked(selected: RoleSet, role: string): boolean {
  if (role === GARAGE_OWNER) return false;
  if (selected.has(GARAGE_OWNER)) return true;
  if (role === VEHICLE_OWNERSHIP_CHANGE) return !selected.has(CUSTOMER_MANAGEMENT);
  return MODULES.some(
    ({ view, create, edit }) => ([view, create].includes(role) && selected.has(edit)) || (role === view && selected.has(create)),
  );
}

/** The roles that are deselected together with a role. They are also selected with it, except for customer management. */
function linkedRoles(role: string): string[] {
  if (role === CUSTOMER_MANAGEMENT) return [VEHICLE_OWNERSHIP_CHANGE];
  const module = MODULES.find(({ create, edit }) => [create, edit].includes(role));
  if (!module) return [];
  return role === module.edit ? [module.view, module.create] : [module.view];
}

/** Selects or deselects a role, as a click on its checkbox does. */
export function toggleRole(selected: RoleSet, role: string): RoleSet {
  if (isLocked(selected, role)) return selected;
  if (selected.has(role)) return new Set([...selected].filter((value) => value !== role && !linkedRoles(role).includes(value)));
  if (role === GARAGE_OWNER) return new Set([role]);
  return new Set([...selected, role, ...(role === CUSTOMER_MANAGEMENT ? [] : linkedRoles(role))]);
}

/**
 * Applies the same rules to stored roles. Combined roles of earlier versions are replaced by single ones, and unknown names are dropped.
 */
export const normalizeRoles = (names: readonly string[]): RoleSet =>
  ROLES.filter((role) => splitCompositeRoles(names).includes(role)).reduce<RoleSet>(
    (selected, role) => (selected.has(role) ? selected : toggleRole(selected, role)),
    new Set(),
  );

export const inStoredOrder = (selected: RoleSet) => ROLES.filter((role) => selected.has(role));

/**
 * Merges the changes of two users who edited the roles at the same time. Returns undefined if a role that one of them added isn't
 * compatible with the other's changes.
 */
export function mergedRoles(...lists: Parameters<typeof mergeChoices<string>>): string[] | undefined {
  const merged = mergeChoices(...lists);
  const selected = normalizeRoles(merged);
  return selected.size === merged.length && merged.every((role) => selected.has(role)) ? inStoredOrder(selected) : undefined;
}
