import { inject } from '@angular/core';
import { type CanActivateFn, Router, type Routes } from '@angular/router';
import { NavigationService } from '../core/navigation';
import type { PageEntry, PageKey } from '../core/page-table';
import { doesOnlyTechnicalWork } from '../core/roles';
import { StorageService } from '../core/session';
import { closeTopDialog, isPageCovered } from './back-button/top-dialog';
import { pages } from './pages';
import { StartService } from './start.service';

/** After a refused Back the router puts the browser's history right. That would call back whoever goes to another page meanwhile. */
const historyIsRight = () =>
  new Promise<void>((done) => {
    addEventListener('popstate', () => setTimeout(done), { once: true });
    setTimeout(done, 300);
  });

/** The browser's Back closes the top dialog and keeps the page. From a first page it leads nowhere: what lies below is finished. */
const closeDialogFirst: CanActivateFn = () => {
  const navigation = inject(NavigationService);
  const { popping } = navigation;
  navigation.popping = false;
  const router = inject(Router);
  const { trigger, previousNavigation: left } = router.currentNavigation() ?? {};
  if (trigger !== 'popstate') return true;
  if (!popping && isPageCovered()) {
    void historyIsRight().then(closeTopDialog);
    return false;
  }
  const isFirst = !popping && !!left?.extras.state?.['root'] && navigation.wentBackFrom(router.url);
  const mayLeave = navigation.mayLeave?.() ?? true;
  return !isFirst && mayLeave;
};

/** A typed address opens no more than a button would. */
const allowed =
  (key: PageKey): CanActivateFn =>
  () => {
    const router = inject(Router);
    const params = (router.currentNavigation()?.extras.state ?? {}) as object;
    const storage = inject(StorageService);
    const { before } = pages[key];
    const isReady = before === 'sign-in' || (storage.get('AUTH_INFO') && (before === 'garage' || storage.get('GARAGE_INFO')));
    return (isReady && inject(NavigationService).canAccess(key, params)) || router.parseUrl('/');
  };

/** Technicians have the job board in place of the tabs. */
const jobBoardFirst: CanActivateFn = () =>
  !doesOnlyTechnicalWork(inject(StorageService).get('GARAGE_USER_INFO')) ||
  inject(Router).parseUrl(`/${pages.MechanicAssignmentPage.path}`);

const TABS = 'tabs/';

const route = (key: PageKey, { path, load, fixed }: PageEntry, guards: CanActivateFn[] = []): Routes => {
  const loadComponent = () => load!().then((file) => file.default);
  const canActivate = [allowed(key), ...guards, closeDialogFirst];
  return (fixed ? [path] : [path, `${path}/:visit`]).map((one) => ({ path: one, loadComponent, canActivate }));
};

const built = (Object.entries(pages) as [PageKey, PageEntry][]).filter(([, { load }]) => load);
const inTabs = built.filter(([, { path }]) => path.startsWith(TABS));

export const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: () => inject(StartService).firstPage() },
  ...route('TabsPage', pages.TabsPage, [jobBoardFirst]).map((tabs) => ({
    ...tabs,
    children: [
      { path: '', pathMatch: 'full' as const, redirectTo: 'dashboard' },
      { path: 'private', pathMatch: 'full' as const, redirectTo: 'private/inventory/444' },
      ...inTabs.flatMap(([key, entry]) => route(key, { ...entry, path: entry.path.slice(TABS.length) })),
    ],
  })),
  ...built.filter(([key, { path }]) => key !== 'TabsPage' && !path.startsWith(TABS)).flatMap(([key, entry]) => route(key, entry)),
  // also an old bookmark, or the portal's own "/new"; a redirect to the start would stop there
  { path: '**', redirectTo: () => inject(StartService).firstPage() },
];
