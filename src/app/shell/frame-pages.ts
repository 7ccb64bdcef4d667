import type { PageTable } from '../core/page-table';
import {
  ACCOUNTS_MANAGEMENT,
  GARAGE_OWNER,
  GROUP_TECHNICIAN,
  JOB_CONTROLLER,
  MASTER_TECHNICIAN,
  TECHNICIAN,
  TECHNICIAN_PART,
} from '../core/roles';
import { CREATE_INVENTORY, EDIT_INVENTORY, PARTS_APPROVAL, VIEW_INVENTORY } from '../core/roles';

declare module '../core/page-table' {
  interface PageParams {
    TabsPage: object;
    MenuScreen: object;
    Dashboard: object;
    InventoryNewPage: object;
    Finance: object;
    MechanicAssignmentPage: object;
  }
}

const notBuilt = () => import('./not-built/not-built.page');

/** The frame's own pages. */
export const framePages = {
  TabsPage: { path: 'tabs', fixed: true, load: () => import('./tabs/tabs.page') },
  MenuScreen: { path: 'tabs/menu-screen', fixed: true, load: notBuilt },
  Dashboard: { path: 'tabs/dashboard', fixed: true, load: notBuilt },
  InventoryNewPage: {
    path: 'tabs/private/inventory/444',
    fixed: true,
    roles: [GARAGE_OWNER, CREATE_INVENTORY, EDIT_INVENTORY, PARTS_APPROVAL, VIEW_INVENTORY],
    load: notBuilt,
  },
  Finance: { path: 'tabs/finance', fixed: true, roles: [GARAGE_OWNER, ACCOUNTS_MANAGEMENT], load: notBuilt },
  MechanicAssignmentPage: {
    path: 'job-board',
    roles: [GARAGE_OWNER, GROUP_TECHNICIAN, JOB_CONTROLLER, MASTER_TECHNICIAN, TECHNICIAN, TECHNICIAN_PART],
    load: notBuilt,
  },
} satisfies Partial<PageTable>;
