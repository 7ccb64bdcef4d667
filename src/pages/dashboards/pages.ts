import type { PageTable } from '#core/pages/page-table';
import { GARAGE_OWNER, MANAGEMENT_DASHBOARD } from '#core/session/roles';

declare module '#core/pages/page-table' {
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
