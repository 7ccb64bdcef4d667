import {
  test as base,
  expect,
  type APIResponse,
  type BrowserContext,
  type FileChooser,
  type Locator,
  type Page,
  type Request,
} from '@playwright/test';
import { AHEAD, moveClock } from '../../scripts/lib/clock.mjs';
import { people, type Person } from '../../local-backend/sample/people';
import { lastCode, phoneCode, storeSession } from './session';

export { expect, lastCode, people };

/** Contexts in which the backend was told to fail. */
const failing = new WeakSet<BrowserContext>();

export const test = base.extend<{ faults: string[] }, object>({
  // Each test works in its own copy of the sample data. A header that the browser is told to add is missing from what a page asks for while
  // another one takes its place: the service would know nothing of its session, and the app would end it.
  storageState: async ({}, use, { testId, retry, repeatEachIndex }) => {
    const space = { name: 'test-space', value: `${testId}-${retry}-${repeatEachIndex}`, domain: 'localhost', path: '/' };
    await use({ cookies: [{ ...space, expires: -1, httpOnly: true, secure: false, sameSite: 'Lax' }], origins: [] });
  },

  // also in the windows that a journey opens for somebody else
  browser: [
    async ({ browser }, use) => {
      browser.on('context', (context) => {
        void context.addInitScript(moveClock, AHEAD);
        // while one page takes the place of another, both stand on the screen for a moment, with fields and buttons of the same names
        void context.addInitScript(() => {
          const leaving = new CSSStyleSheet();
          leaving.replaceSync('.ion-page[style*="z-index: 100;"] { visibility: hidden }');
          document.adoptedStyleSheets.push(leaving);
        });
      });
      await use(browser);
    },
    { scope: 'worker' },
  ],

  /** What went wrong in the page unseen. A test that provokes it takes it out: `faults.splice(0)`. */
  faults: [
    async ({ context }, use) => {
      const errors: string[] = [];
      context.on('weberror', (event) => errors.push(String(event.error().stack ?? event.error())));
      context.on('console', (message) => {
        if (message.type() === 'error' && !isRefusal(context, message.text(), message.location().url)) errors.push(message.text());
      });
      await use(errors);
      expect(errors, 'errors in the page').toEqual([]);
    },
    { auto: true },
  ],
});

/** The browser logs every answer that isn't a success. Refusals belong to the app's life, a failing backend only where it was asked to. */
function isRefusal(context: BrowserContext, text: string, url: string): boolean {
  if (!text.startsWith('Failed to load resource') || !new URL(url).pathname.startsWith('/api/')) return false;
  return failing.has(context) || /status of 4(?!04)/.test(text);
}

/** Opens the app with a session at hand, for journeys that begin behind the sign-in. */
export async function openAs(page: Page, person: Person = people.anita, address = '/'): Promise<void> {
  await storeSession(page.context(), person);
  await page.goto(address);
}

/** Asks the backend as the page's user, past the screens. */
export async function send<T>(page: Page, method: 'GET' | 'POST' | 'PUT' | 'DELETE', path: string, data?: object): Promise<T> {
  const authorization = await page.evaluate(
    () => (JSON.parse(localStorage.getItem('vm.AUTH_INFO')!) as { access_token: string }).access_token,
  );
  const answer = await page.request.fetch(`/api/${path}`, { method, data, headers: { authorization } });
  if (!answer.ok()) throw new Error(`${method} ${path}: ${await answer.text()}`);
  return (await answer.json()) as T;
}

/** What people see: covered pages stay in the document. */
export const seen = (page: Page, selector: string) => page.locator(selector).filter({ visible: true });
export const says = (page: Page, text: string | RegExp) => expect(page.getByText(text).filter({ visible: true }).first()).toBeVisible();
export const field = (page: Page, name: string | RegExp) => page.getByRole('textbox', { name }).filter({ visible: true });
export const searchField = (page: Page) => page.getByRole('searchbox').filter({ visible: true });
export const segment = (page: Page, hasText: string) => seen(page, 'ion-segment-button').filter({ hasText });

/**
 * The dialog on top. `getByRole('dialog')` finds nothing in it:
 * Ionic gives that role to an empty frame within its element, and only shows there what the dialog holds.
 */
export const dialog = (page: Page) => page.locator('ion-modal').last();

/** Presses the button that people see. */
export async function press(page: Page, name: string): Promise<void> {
  const button = page.getByRole('button', { name, exact: true }).filter({ visible: true });
  // a list that is being searched may still show the buttons of all its rows
  await expect(button).toHaveCount(1, { timeout: 30_000 });
  await button.click();
}

/** Answers a question: the page behind it may have a button of the same name. */
/** A list is read on until the row is there. */
export async function readOn(page: Page, row: Locator): Promise<void> {
  await expect(async () => {
    if (!(await row.isVisible())) await seen(page, 'ion-button').filter({ hasText: 'Load more' }).click({ timeout: 1000 });
    await expect(row).toBeVisible({ timeout: 2000 });
  }).toPass();
}

export const answer = (page: Page, name: string) => page.getByRole('alertdialog').getByRole('button', { name, exact: true }).click();

/** Ticks the first entry of the picker that a button opens, and hands it over. */
export async function addFirst(page: Page, button: string): Promise<void> {
  await press(page, button);
  await dialog(page).getByRole('checkbox').first().click();
  await press(page, 'Choose');
  // once it is closed: the picker may stand on another dialog
  await expect(page.getByRole('button', { name: 'Choose', exact: true })).toHaveCount(0);
}

/** Gives a file to the chooser that a button opens. */
export async function chooseFile(page: Page, button: string, file: Parameters<FileChooser['setFiles']>[0]): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await press(page, button);
  await (await chooser).setFiles(file);
}

/** A phone's browser drops the page, once these texts are kept. */
export async function reload(page: Page, ...typed: string[]): Promise<void> {
  await page.waitForFunction((texts) => texts.every((text) => JSON.stringify(history.state).includes(text)), typed);
  await page.reload();
}

/** Asks once more for the file that a button opens: a browser with a viewer for such files shows a page of its own in its place. */
export async function fileBehind(page: Page, button: string): Promise<APIResponse> {
  const isFile = (request: Request) => request.isNavigationRequest() && request.url().startsWith('http');
  const opened = page.context().waitForEvent('request', isFile);
  await press(page, button);
  return page.request.get((await opened).url());
}

/** Goes through the sign-in until the code is asked for. */
export async function requestCode(page: Page, person: Person): Promise<void> {
  await page.goto('/');
  await press(page, 'Get started');
  await page.getByRole('button', { name: 'Country' }).click();
  await page.getByRole('radio', { name: `(+${phoneCode(person)})` }).click();
  await page.getByLabel('Mobile number').fill(person.mobile_number);
  const sent = page.waitForResponse('**/api/auth/g/otp');
  await press(page, 'Next');
  await sent;
}

/** Signs in as people do. Most journeys begin behind the sign-in, with `openAs`. */
export async function signIn(page: Page, person: Person): Promise<void> {
  await requestCode(page, person);
  await page.getByLabel('Enter verification code').fill(await lastCode(page.request, person));
  await press(page, 'Submit');
}

export interface Failure {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE';
  /** What follows "/api/", or the form in which the backend declares it: "customer/garage/:g". */
  path: string;
  /** Without a status the answer only comes late. */
  status?: number;
  message?: string;
  delay_ms?: number;
  times?: number;
}

/** The backend answers the next matching requests with a failure, or late. */
export async function failNext(page: Page, failure: Failure): Promise<void> {
  failing.add(page.context());
  await page.request.post('/api/_test/fail', { data: failure });
}

/** The backend does what the next such request asks, but its answer never arrives. `read` gets it all the same. */
export const loseAnswer = <T>(page: Page, address: string, read: (answer: T) => void = () => undefined) =>
  page.route(
    address,
    async (route) => {
      read((await (await route.fetch()).json()) as T);
      await route.abort();
    },
    { times: 1 },
  );

/** A colleague is faster: this happens while the page's next change of that address is on its way. */
export const slipIn = async (page: Page, address: string, work: () => Promise<unknown>): Promise<void> => {
  let isDue = true;
  await page.route(address, async (route) => {
    if (isDue && route.request().method() !== 'GET') {
      isDue = false;
      await work();
    }
    await route.fallback();
  });
};
