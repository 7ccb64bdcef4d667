import type { PageTable } from '#core/pages/page-table';

declare module '#core/pages/page-table' {
  interface PageParams {
    TabsPage: object;
    MenuScreen: object;
    NoInternetScreenPage: object;
    TestComponent: { data1?: string };
    Test2Component: { data1?: string };
  }
}

/** The pages that don't belong to an area. */
export const framePages = {
  TabsPage: { path: 'tabs', fixed: true, load: () => import('#shell/tabs/tabs.page') },
  MenuScreen: { path: 'tabs/menu-screen', fixed: true, load: () => import('#shell/menu-screen/menu-screen.page') },
  NoInternetScreenPage: { path: 'no-internet-screen', before: 'sign-in', load: () => import('#shell/no-internet/no-internet.page') },

  // for testing the navigation by hand; no page links to them
  TestComponent: { path: 'test', load: () => import('#shell/navigation-test/test.page') },
  Test2Component: { path: 'test2', load: () => import('#shell/navigation-test/test2.page') },
} satisfies Partial<PageTable>;
