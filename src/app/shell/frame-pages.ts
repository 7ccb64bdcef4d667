import type { PageTable } from '../core/page-table';

declare module '../core/page-table' {
  interface PageParams {
    TabsPage: object;
    MenuScreen: object;
  }
}

/** The frame's own pages. */
export const framePages = {
  TabsPage: { path: 'tabs', fixed: true, load: () => import('./tabs/tabs.page') },
  MenuScreen: { path: 'tabs/menu-screen', fixed: true, load: () => import('./not-built/not-built.page') },
} satisfies Partial<PageTable>;
