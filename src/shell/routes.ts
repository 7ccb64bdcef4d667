import { inject } from '@angular/core';
import { type CanActivateFn, type CanMatchFn, Router, type Routes } from '@angular/router';
import { Leaving } from '#core/pages/leaving';
import { NavigationService } from '#core/pages/navigation';
import type { PageEntry, PageKey } from '#core/pages/page-table';
import { doesOnlyTechnicalWork } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { closeTopDialog, isPageCovered } from '#shell/back-button/top-dialog';
import { pages } from './pages';
import { startAnew } from './start-anew.page';
import { StartService } from './start.service';

/** After a refused Back the router puts the browser's history right. That would call back whoever goes to another page meanwhile. */
const historyIsRight = () =>
  new Promise<void>((done) => {
    addEventListener('popstate', () => setTimeout(done), { once: true });
    setTimeout(done, 300);
  });

/** So often is the history looked at: a slow phone takes seconds for what is done here at once. */
const MAX_TRIES = 20;

let isLeaving = false;
/** Does what the arrow does, once however often Back is pressed meanwhile: between two presses the browser is at a page below. */
async function leaveByArrow(navigation: NavigationService, pathname: string): Promise<void> {
  if (isLeaving) return;
  isLeaving = true;
  const isThere = () => location.pathname === pathname;
  for (let tries = 0; !tries || (tries < MAX_TRIES && !isThere()); tries++) await historyIsRight();
  // the router is about to look where that led, and drops what was begun before
  await new Promise((next) => setTimeout(next));
  isLeaving = false;
  if (isThere()) navigation.leaveRoot();
}

/** A page of the tabs is guarded twice, with them and by itself: the user is asked once. */
const oncePerNavigation = (userAction: CanActivateFn): CanActivateFn => {
  let decided: { id: number; answer: ReturnType<CanActivateFn> } | undefined;
  return (...visit) => {
    const { id } = inject(Router).currentNavigation()!;
    if (decided?.id !== id) decided = { id, answer: userAction(...visit) };
    return decided.answer;
  };
};

/** The browser's Back closes the top dialog and keeps the page. From a first page it leads where its arrow does: what lies below is finished. */
const closeDialogFirst = oncePerNavigation(() => {
  const navigation = inject(NavigationService);
  const { popping } = navigation;
  navigation.popping = false;
  const { trigger, previousNavigation: left } = inject(Router).currentNavigation() ?? {};
  if (trigger !== 'popstate') return true;
  if (!popping && isPageCovered()) {
    void historyIsRight().then(closeTopDialog);
    return false;
  }
  const isFirst = !popping && !!left?.extras.state?.['root'] && navigation.wentBack;
  if (isFirst) {
    void leaveByArrow(navigation, inject(Leaving).pathname);
    return false;
  }
  return inject(Leaving).question?.() ?? true;
});

const toFirstPage: CanActivateFn = () => inject(NavigationService).redirect(inject(StartService).firstPage());

/** What the page was opened with, as it has changed there: an order that was stored is no longer one to be stored. */
const givenParams = (): Record<string, unknown> => {
  const state = inject(Router).currentNavigation()?.extras.state;
  return { ...state, ...(state?.['kept'] as object | undefined) };
};

/** A typed address opens no more than a button would, and the browser's list of former pages none of somebody else. */
const allowed =
  (key: PageKey): CanActivateFn =>
  (...visit) => {
    const navigation = inject(NavigationService);
    const params = givenParams();
    const storage = inject(StorageService);
    const { before } = pages[key];
    const isReady = before === 'sign-in' || (storage.get('AUTH_INFO') && (before === 'garage' || storage.get('GARAGE_INFO')));
    return (isReady && !navigation.isForeign(params) && navigation.canAccess(key, params)) || toFirstPage(...visit);
  };

/** Technicians have the job board in place of the tabs. */
const jobBoardFirst: CanActivateFn = () =>
  !doesOnlyTechnicalWork(inject(StorageService).get('GARAGE_USER_INFO')) || inject(NavigationService).redirect('MechanicAssignmentPage');

const TABS = 'tabs/';

const route = (key: PageKey, { path, load, instead, fixed, needs, wide }: PageEntry, guards: CanActivateFn[] = []): Routes => {
  // the first guard that objects decides
  const canActivate = [closeDialogFirst, allowed(key), ...guards];
  const open = (loadPage: PageEntry['load']) => ({
    canActivate,
    data: { wide },
    loadComponent: async () => (await loadPage().catch(startAnew)).default,
  });
  const addresses = fixed ? [path] : [path, `${path}/:visit`];
  const [thing, ...params] = needs ?? [];
  const isGiven: CanMatchFn = () => !thing || params.some((param) => givenParams()[param]);
  return addresses.flatMap((address) => [
    ...(instead ? [{ path: address, canMatch: [() => instead.when(givenParams())], ...open(instead.load) }] : []),
    { path: address, canMatch: [isGiven], ...open(load) },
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
  // also an old bookmark, or the portal's own "/new"
  { path: '**', canActivate: [toFirstPage], children: [] },
];
