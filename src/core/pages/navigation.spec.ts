import '@angular/compiler';
import { DestroyRef, Injector, runInInjectionContext } from '@angular/core';
import { NavigationEnd, NavigationStart, Router, type Event } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { StorageService } from '#core/session/session';
import { IDEMPOTENCY_KEYS, IdempotencyKeys } from '#core/backend/idempotency-keys';
import { UtilService } from '#core/messages/util';
import { AnalyticsService } from './analytics';
import { Leaving } from './leaving';
import { NavigationService, pageRef } from './navigation';
import { PAGES, type PageParams } from './page-table';

const pages = {
  Dashboard: { path: 'tabs/dashboard', fixed: true },
  MenuScreen: { path: 'tabs/menu-screen', fixed: true },
  MyGaragePage: { path: 'my-garage', back: 'MenuScreen' },
  Customer: { path: 'customer' },
  StokinListPage: { path: 'stokin-list', backFromRoot: 'Dashboard' },
  CustomerDetails: { path: 'customer-details' },
  Finance: { path: 'finance', roles: ['ACCOUNTS_MANAGEMENT'] },
};

/** A fake of the browser's current history entry. */
let here: { pathname: string; state: object };
const moveTo = (pathname: string, state: object = {}) => (here = { pathname, state });
vi.stubGlobal('location', {
  get pathname() {
    return here.pathname;
  },
});
vi.stubGlobal('history', {
  get state() {
    return here.state;
  },
  replaceState: (state: object) => (here.state = state),
});
const browser = new EventTarget();
vi.stubGlobal('addEventListener', browser.addEventListener.bind(browser));
vi.stubGlobal('dispatchEvent', browser.dispatchEvent.bind(browser));

let navigation: NavigationService;
let injector: Injector;
/** The calls that the page stack received. */
let stackCalls: [way: string, address?: string, options?: { state: Record<string, unknown> }][];
let messages: string[];
/** The signed-in user and garage. */
let session: { owner: string; roles: string };
const events = new Subject<Event>();
/** The router's current navigation. */
let current: { id: number; extras: { state: object } };

beforeEach(() => {
  [stackCalls, messages, session] = [[], [], { owner: '7/1', roles: 'CUSTOMER_MANAGEMENT' }];
  moveTo('/customer/a', { ɵrouterPageId: 2 });
  const ways = ['navigateForward', 'navigateRoot', 'navigateBack', 'back'] as const;
  const stack = Object.fromEntries(ways.map((way) => [way, (...how: [string]) => void stackCalls.push([way, ...how])]));
  const storage = {
    get: () => ({ user_id: 7, roles: session.roles }),
    get owner() {
      return session.owner;
    },
  };
  injector = Injector.create({
    providers: [
      { provide: NavigationService, useFactory: () => new NavigationService() },
      { provide: Leaving, useFactory: () => new Leaving() },
      { provide: PAGES, useValue: pages },
      { provide: NavController, useValue: stack },
      { provide: Router, useValue: { url: '/customer/a', events, currentNavigation: () => current } },
      { provide: StorageService, useValue: storage },
      { provide: UtilService, useValue: { presentToast: (text: string) => messages.push(text) } },
      { provide: IDEMPOTENCY_KEYS, useValue: new IdempotencyKeys({ getItem: () => null, setItem: () => undefined }) },
      { provide: AnalyticsService, useValue: { trackView: () => undefined } },
      { provide: DestroyRef, useValue: { onDestroy: () => undefined } },
    ],
  });
  navigation = injector.get(NavigationService);
});

it('opens a page with a copy of its parameters, for the signed-in user only', async () => {
  const customer = { user_id: 5 } as PageParams['CustomerDetails']['customer'];
  await navigation.push('CustomerDetails', { customer });
  customer.user_id = 6;
  const state = { customer: { user_id: 5 }, owner: '7/1', below: '/customer/a' };
  expect(stackCalls).toEqual([['navigateForward', expect.stringMatching(/^\/customer-details\/\w+$/), { state }]]);
  session.owner = '7/2';
  expect(navigation.isForeign(state)).toBe(true);
});

it("doesn't open a page without the required role", async () => {
  await navigation.push('Finance');
  await navigation.setRoot('Finance');
  expect([stackCalls, messages.length]).toEqual([[], 2]);
  session.roles = 'ACCOUNTS_MANAGEMENT';
  await navigation.setRoot('Finance');
  expect(stackCalls).toEqual([['navigateRoot', expect.stringMatching(/^\/finance\//), { state: { root: true, owner: '7/1' } }]]);
});

it.each<[string, string, object, [way: string, address?: string][]]>([
  ['opened from another page', '/customer/a', { ɵrouterPageId: 2 }, [['back']]],
  ['opened by its URL', '/customer/a', {}, [['navigateRoot', '/']]],
  ['without a way back', '/tabs/dashboard', { ɵrouterPageId: 2, root: true }, []],
  ['opened from the page to which it always returns', '/my-garage/a', { ɵrouterPageId: 2, below: '/tabs/menu-screen' }, [['back']]],
  ['opened from elsewhere', '/my-garage/a', { ɵrouterPageId: 2, below: '/customer/a' }, [['navigateBack', '/tabs/menu-screen']]],
  ['that returns to a certain page only if there is none below', '/stokin-list/a', { root: true }, [['navigateBack', '/tabs/dashboard']]],
  ['of this kind, opened from another page', '/stokin-list/a', { ɵrouterPageId: 2, below: '/customer/a' }, [['back']]],
  ['that always returns to a certain page, without a page below', '/my-garage/a', { root: true }, [['navigateBack', '/tabs/menu-screen']]],
])('leaves a page %s', async (_, address, state, ways) => {
  moveTo(address, state);
  navigation.pop();
  await vi.waitFor(() => expect(stackCalls.map(([way, to]) => (to ? [way, to] : [way]))).toEqual(ways));
});

it('stays on a page with unsaved input that was opened by its URL, if the user wants to', async () => {
  moveTo('/customer/a');
  const answer = Promise.resolve(false);
  injector.get(Leaving).questions.set('/customer/a', () => answer);
  navigation.pop();
  await answer.then(() => undefined);
  expect(stackCalls).toEqual([]);
});

it('distinguishes Back from Forward, even if the browser has moved on in the meantime', () => {
  events.next(new NavigationEnd(1, '/customer', '/customer/a'));
  const go = (ɵrouterPageId: number) => events.next(new NavigationStart(2, '/', 'popstate', { navigationId: 1, ɵrouterPageId }));
  go(3);
  moveTo('/tabs/dashboard', { ɵrouterPageId: 1 });
  expect(navigation.wentBack).toBe(false);
  go(1);
  moveTo('/customer/b', { ɵrouterPageId: 3 });
  expect(navigation.wentBack).toBe(true);
});

it('distinguishes pages whose paths start with the same word', () => {
  expect(['/customer', '/customer/a', '/customer-details/a'].map((path) => navigation.isAt('Customer', path))).toEqual([true, true, false]);
});

it('keeps input in the history entry of its own page until it is saved', () => {
  const state = { id: 5, owner: '7/1', below: '/tabs/dashboard', kept: { typed: 'Brakes' } };
  const entry = { ...state, ɵrouterPageId: 2 };
  moveTo('/customer/a', entry);
  current = { id: 1, extras: { state } };
  const page = runInInjectionContext(injector, () => pageRef<{ id: number; typed: string; step: number }>());
  expect(page.params).toEqual({ id: 5, typed: 'Brakes' });
  page.keep({ step: 2 });
  expect(here.state).toEqual({ ...entry, kept: { typed: 'Brakes', step: 2 } });

  // while the page asks whether to leave, the browser already shows the previous path
  moveTo('/tabs/dashboard', {});
  page.keep({ typed: 'Brakes squeal' });
  expect(here.state).toEqual({});
  moveTo('/customer/a', entry);
  browser.dispatchEvent(new Event('popstate'));
  expect(here.state).toEqual({ ...entry, kept: { typed: 'Brakes squeal', step: 2 } });

  page.close();
  expect(here.state).toEqual({ ...entry, kept: undefined });
  expect(stackCalls).toEqual([['back']]);
});
