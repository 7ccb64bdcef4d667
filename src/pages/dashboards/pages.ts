import type { PageTable } from '../../app/core/page-table';
import { GARAGE_OWNER, MANAGEMENT_DASHBOARD } from '../../app/core/roles';

declare module '../../app/core/page-table' {
  interface PageParams {
    Dashboard: object;
    ManagementDashboardPage: object;
  }
}

export const dashboardsPages = {
  Dashboard: { path: 'tabs/dashboard', fixed: true, wide: true, load: () => import('./dashboard/dashboard.page') },
  ManagementDashboardPage: {
    path: 'management-dashboard',
    roles: [GARAGE_OWNER, MANAGEMENT_DASHBOARD],
    wide: true,
    load: () => import('./management-dashboard/management-dashboard.page'),
  },
} satisfies Partial<PageTable>;
