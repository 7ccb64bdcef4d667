import {
  test as base,
  expect,
  type APIResponse,
  type BrowserContext,
  type FileChooser,
  type Locator,
  type Page,
  type Request,
  type Response,
} from '@playwright/test';
import { AHEAD, moveClock } from '../../scripts/lib/clock.mjs';
import { people, type Person } from '../../local-backend/sample/people';
import { lastCode, phoneCode, storeSession } from './session';

export { expect, lastCode, people };

/** Contexts in which the backend was told to fail. */
const failing = new WeakSet<BrowserContext>();

export const test = base.extend<{ pageErrors: string[] }, object>({
  // Each test works in its own copy of the sample data, selected by a cookie. An extra HTTP header wouldn't work: it is missing from
  // requests that a page sends while another one replaces it, so the service wouldn't find the session and the app would sign the user out.
  storageState: async ({}, use, { testId, retry, repeatEachIndex }) => {
    const space = { name: 'test-space', value: `${testId}-${retry}-${repeatEachIndex}`, domain: 'localhost', path: '/' };
    await use({ cookies: [{ ...space, expires: -1, httpOnly: true, secure: false, sameSite: 'Lax' }], origins: [] });
  },

  // also applies to windows that a test opens for another user
  browser: [
    async ({ browser }, use) => {
      browser.on('context', (context) => {
        void context.addInitScript(moveClock, AHEAD);
        // while one page replaces another, both are visible for a moment, with fields and buttons of the same names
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

  /** Errors that the page has logged or thrown. They fail the test, unless it removes the ones that it expects: `pageErrors.splice(0)`. */
  pageErrors: [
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

/**
 * Whether a logged error is expected. The browser logs all unsuccessful responses: refused requests are normal, but other failures only
 * after `failNext`.
 */
function isRefusal(context: BrowserContext, text: string, url: string): boolean {
  if (!text.startsWith('Failed to load resource') || !new URL(url).pathname.startsWith('/api/')) return false;
  return failing.has(context) || /status of 4(?!04)/.test(text);
}

/** Opens the app with a stored session, for tests that don't need the sign-in pages. */
export async function openAs(page: Page, person: Person = people.anita, address = '/'): Promise<void> {
  await storeSession(page.context(), person);
  await page.goto(address);
}

/** Sends a request to the backend as the page's user. */
export async function send<T>(page: Page, method: 'GET' | 'POST' | 'PUT' | 'DELETE', path: string, data?: object): Promise<T> {
  const authorization = await page.evaluate(
    () => (JSON.parse(localStorage.getItem('vm.AUTH_INFO')!) as { access_token: string }).access_token,
  );
  const response = await page.request.fetch(`/api/${path}`, { method, data, headers: { authorization } });
  if (!response.ok()) throw new Error(`${method} ${path}: ${await response.text()}`);
  return (await response.json()) as T;
}

/** The visible elements, because covered pages stay in the document. */
export const seen = (page: Page, selector: string) => page.locator(selector).filter({ visible: true });
export const says = (page: Page, text: string | RegExp) => expect(page.getByText(text).filter({ visible: true }).first()).toBeVisible();
export const field = (page: Page, name: string | RegExp) => page.getByRole('textbox', { name }).filter({ visible: true });
export const searchField = (page: Page) => page.getByRole('searchbox').filter({ visible: true });
export const segment = (page: Page, hasText: string) => seen(page, 'ion-segment-button').filter({ hasText });

/** The top dialog. `getByRole('dialog')` doesn't find its content, because Ionic gives that role to an empty element within the dialog. */
export const dialog = (page: Page) => page.locator('ion-modal').last();

/** Presses the only visible button with this name. */
export async function press(page: Page, name: string): Promise<void> {
  const button = page.getByRole('button', { name, exact: true }).filter({ visible: true });
  // while a list is being searched, the buttons of all its rows may still be visible
  await expect(button).toHaveCount(1, { timeout: 30_000 });
  await button.click();
}

/** Loads more rows of a list until this row is visible. */
export async function loadUntilVisible(page: Page, row: Locator): Promise<void> {
  await expect(async () => {
    if (!(await row.isVisible())) await seen(page, 'ion-button').filter({ hasText: 'Load more' }).click({ timeout: 1000 });
    await expect(row).toBeVisible({ timeout: 2000 });
  }).toPass();
}

/** Answers a question. The page behind it may have a button with the same name. */
export const answer = (page: Page, name: string) => page.getByRole('alertdialog').getByRole('button', { name, exact: true }).click();

/** Presses a button that opens a picker, selects the first entry and confirms. */
export async function addFirst(page: Page, button: string): Promise<void> {
  await press(page, button);
  await dialog(page).getByRole('checkbox').first().click();
  await press(page, 'Choose');
  // waits until the picker is closed, because there may be another dialog below it
  await expect(page.getByRole('button', { name: 'Choose', exact: true })).toHaveCount(0);
}

/** Presses a button that opens a file chooser, and selects the file. */
export async function chooseFile(page: Page, button: string, file: Parameters<FileChooser['setFiles']>[0]): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await press(page, button);
  await (await chooser).setFiles(file);
}

/** Reloads the page as soon as these texts are saved in the browser's history, as if a phone had unloaded it. */
export async function reload(page: Page, ...typed: string[]): Promise<void> {
  await page.waitForFunction((texts) => texts.every((text) => JSON.stringify(history.state).includes(text)), typed);
  await page.reload();
}

/** Waits until a delayed response has arrived, and long enough for the page to show it. The page shouldn't if there is newer data. */
export async function waitForLateResponse(page: Page, response: Promise<Response>): Promise<void> {
  await (await response).finished();
  await page.waitForTimeout(300);
}

/** Waits until a draft with this text is in the browser's storage, where it is saved shortly after the user stops typing. */
export const waitForDraft = (page: Page, text: string) =>
  expect.poll(() => page.evaluate(() => Object.values(localStorage).join('\n'))).toContain(text);

/**
 * Downloads the file that a button opens. It is requested again, because browsers with a viewer for such files show their own page instead.
 */
export async function fileBehind(page: Page, button: string): Promise<APIResponse> {
  const isFile = (request: Request) => request.isNavigationRequest() && request.url().startsWith('http');
  const opened = page.context().waitForEvent('request', isFile);
  await press(page, button);
  return page.request.get((await opened).url());
}

/** Goes through the sign-in until the app asks for the code. */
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

/** Signs in on the screen. Most tests use `openAs` instead. */
export async function signIn(page: Page, person: Person): Promise<void> {
  await requestCode(page, person);
  await page.getByLabel('Enter verification code').fill(await lastCode(page.request, person));
  await press(page, 'Submit');
}

export interface Failure {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE';
  /** The path after "/api/", or the route as the backend declares it: "customer/garage/:g". */
  path: string;
  /** Without a status, the response is only delayed. */
  status?: number;
  message?: string;
  delay_ms?: number;
  times?: number;
}

/** Lets the next matching requests fail, or delays their responses. */
export async function failNext(page: Page, failure: Failure): Promise<void> {
  failing.add(page.context());
  await page.request.post('/api/_test/fail', { data: failure });
}

/** The backend handles the next request to this address, but the page never gets the response. Only `read` receives it. */
export const loseAnswer = <T>(page: Page, address: string, read: (answer: T) => void = () => undefined) =>
  page.route(
    address,
    async (route) => {
      read((await (await route.fetch()).json()) as T);
      await route.abort();
    },
    { times: 1 },
  );

/** Simulates a faster colleague: runs `work` just before the page's next change at this address reaches the backend. */
export const beforeNextChange = async (page: Page, address: string, work: () => Promise<unknown>): Promise<void> => {
  let isDue = true;
  await page.route(address, async (route) => {
    if (isDue && route.request().method() !== 'GET') {
      isDue = false;
      await work();
    }
    await route.fallback();
  });
};
