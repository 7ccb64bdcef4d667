import { inject } from '@angular/core';
import { type CanActivateFn, type CanMatchFn, Router, type Routes } from '@angular/router';
import { Leaving } from '#core/pages/leaving';
import { NavigationService } from '#core/pages/navigation';
import type { PageEntry, PageKey } from '#core/pages/page-table';
import { hasOnlyWorkshopRoles } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { closeTopDialog, isPageCovered } from '#shell/back-button/top-dialog';
import { pages } from './pages';
import { reloadInstead } from './reload.page';
import { StartService } from './start.service';

/**
 * Resolves when the router has restored the browser's history after a refused Back. If the app opened another page before that, the user
 * would be taken back from it.
 */
const historyRestored = () =>
  new Promise<void>((done) => {
    addEventListener('popstate', () => setTimeout(done), { once: true });
    setTimeout(done, 300);
  });

/** How often to wait for the history, since this takes seconds on a slow phone. */
const MAX_TRIES = 20;

let isLeaving = false;
/**
 * Does the same as the back arrow, but only once if Back is pressed several times. Between two presses, the browser has the URL of a page
 * below.
 */
async function leaveByArrow(navigation: NavigationService, pathname: string): Promise<void> {
  if (isLeaving) return;
  isLeaving = true;
  const hasReturned = () => location.pathname === pathname;
  for (let tries = 0; !tries || (tries < MAX_TRIES && !hasReturned()); tries++) await historyRestored();
  // the router still has to handle the restored URL, which would cancel a navigation that has already started
  await new Promise((next) => setTimeout(next));
  isLeaving = false;
  if (hasReturned()) navigation.leaveRoot();
}

/** Pages in the tabs are guarded twice, by the tabs' route and their own. This asks the user only once. */
const oncePerNavigation = (guard: CanActivateFn): CanActivateFn => {
  let decided: { id: number; result: ReturnType<CanActivateFn> } | undefined;
  return (...visit) => {
    const { id } = inject(Router).currentNavigation()!;
    if (decided?.id !== id) decided = { id, result: guard(...visit) };
    return decided.result;
  };
};

/**
 * Lets the browser's Back button close the top dialog instead of the page. On a page that was opened with `setRoot`, Back does the same as
 * the back arrow, because the pages below are finished.
 */
const closeDialogFirst = oncePerNavigation(() => {
  const navigation = inject(NavigationService);
  const { popping } = navigation;
  navigation.popping = false;
  const { trigger, previousNavigation: previous } = inject(Router).currentNavigation() ?? {};
  if (trigger !== 'popstate') return true;
  if (!popping && isPageCovered()) {
    void historyRestored().then(closeTopDialog);
    return false;
  }
  const leavesRoot = !popping && !!previous?.extras.state?.['root'] && navigation.wentBack;
  if (leavesRoot) {
    void leaveByArrow(navigation, inject(Leaving).pathname);
    return false;
  }
  return inject(Leaving).question?.() ?? true;
});

const toFirstPage: CanActivateFn = () => inject(NavigationService).redirect(inject(StartService).firstPage());

/**
 * The parameters with which the page was opened, and those that it has changed since. An order that was saved, for example, is no longer a
 * new one.
 */
const currentParams = (): Record<string, unknown> => {
  const state = inject(Router).currentNavigation()?.extras.state;
  return { ...state, ...(state?.['kept'] as object | undefined) };
};

/**
 * A page opened by its URL needs the same roles as one opened with a button. Pages in the browser's history can't be opened by another
 * user.
 */
const requireAccess =
  (key: PageKey): CanActivateFn =>
  (...visit) => {
    const navigation = inject(NavigationService);
    const params = currentParams();
    const storage = inject(StorageService);
    const { before } = pages[key];
    const isReady = before === 'sign-in' || (storage.get('AUTH_INFO') && (before === 'garage' || storage.get('GARAGE_INFO')));
    return (isReady && !navigation.isForeign(params) && navigation.canAccess(key, params)) || toFirstPage(...visit);
  };

/** Technicians see the job board instead of the tabs. */
const jobBoardFirst: CanActivateFn = () =>
  !hasOnlyWorkshopRoles(inject(StorageService).get('GARAGE_USER_INFO')) || inject(NavigationService).redirect('MechanicAssignmentPage');

const TABS = 'tabs/';

const route = (key: PageKey, { path, load, instead, fixed, needs, wide }: PageEntry, guards: CanActivateFn[] = []): Routes => {
  // the first guard that refuses decides
  const canActivate = [closeDialogFirst, requireAccess(key), ...guards];
  const open = (loadPage: PageEntry['load']) => ({
    canActivate,
    data: { wide },
    loadComponent: async () => (await loadPage().catch(reloadInstead)).default,
  });
  const addresses = fixed ? [path] : [path, `${path}/:visit`];
  const [[thing, params] = []] = Object.entries(needs ?? {});
  const hasParams: CanMatchFn = () => !params || params.some((param) => currentParams()[param]);
  return addresses.flatMap((address) => [
    ...(instead ? [{ path: address, canMatch: [() => instead.when(currentParams())], ...open(instead.load) }] : []),
    { path: address, canMatch: [hasParams], ...open(load) },
    ...(thing ? [{ path: address, ...open(() => import('#shell/nothing-chosen/nothing-chosen.page')), data: { thing } }] : []),
  ]);
};

const entries = Object.entries(pages) as [PageKey, PageEntry][];
const inTabs = entries.filter(([, { path }]) => path.startsWith(TABS));

export const routes: Routes = [
  { path: '', pathMatch: 'full', canActivate: [toFirstPage], children: [] },
  ...route('TabsPage', pages.TabsPage, [jobBoardFirst]).map((tabs) => ({
    ...tabs,
    children: [
      { path: '', pathMatch: 'full' as const, redirectTo: 'dashboard' },
      { path: 'private', pathMatch: 'full' as const, redirectTo: 'private/inventory/444' },
      ...inTabs.flatMap(([key, entry]) => route(key, { ...entry, path: entry.path.slice(TABS.length) })),
    ],
  })),
  ...entries.filter(([key, { path }]) => key !== 'TabsPage' && !path.startsWith(TABS)).flatMap(([key, entry]) => route(key, entry)),
  // unknown paths, such as old bookmarks or the portal's "/new"
  { path: '**', canActivate: [toFirstPage], children: [] },
];
