import type { PageTable } from '../core/page-table';

declare module '../core/page-table' {
  interface PageParams {
    TabsPage: object;
    MenuScreen: object;
    NoInternetScreenPage: object;
  }
}

/** The frame's own pages. */
export const framePages = {
  TabsPage: { path: 'tabs', fixed: true, load: () => import('./tabs/tabs.page') },
  MenuScreen: { path: 'tabs/menu-screen', fixed: true, load: () => import('./menu-screen/menu-screen.page') },
  NoInternetScreenPage: { path: 'no-internet-screen', before: 'sign-in', load: () => import('./no-internet/no-internet.page') },
} satisfies Partial<PageTable>;
