/*
 * Checks who gets into the app and where they land: roles, expired sessions, links from the
 * portal, a changed garage, a lost connection and the phone's Back button. The session lives in
 * the browser's `localStorage` under keys such as `vm.AUTH_INFO`, which the windows of one context
 * share and which survives a reload. For the portal tests, `sessionOf` reads such a stored session
 * back and `linkOf` packs it into an address. The links are built before `openAs`, since building
 * one stores a session of its own.
 */
import type { Page, Route } from '@playwright/test';
import type { Person } from '../local-backend/sample/people';
import arabic from '#texts/ar' with { type: 'json' };
import { storeSession } from './support/session';
import { expect, failNext, openAs, people, press, seen, test } from './support/test';

const tabs = (page: Page) => seen(page, 'ion-tab-button');
const openMenu = (page: Page) => page.getByRole('tab', { name: 'More' }).click();

test('users can open only the pages for their roles, even by address', async ({ page }) => {
  await openAs(page, people.george);
  // With a list, the texts have to match in number and order, so an additional tab would fail too.
  await expect(tabs(page)).toHaveText(['Home', 'Accounts', 'More']);
  await openMenu(page);
  await page.getByRole('button', { name: 'Customers' }).click();
  await expect(page.getByText('You have no access. Please ask your garage owner.')).toBeVisible();
  for (const address of ['/tabs/private/inventory/444', '/new', '/an/old/bookmark?of=1']) {
    await page.goto(address);
    await expect(page.getByText('Create order')).toBeVisible();
    await expect(page).toHaveURL(/tabs\/dashboard$/);
  }
});

test('a page on a tab keeps its input when the user opens another tab or reloads', async ({ page }) => {
  await openAs(page, people.anita, '/tabs/private/inventory/444');
  const stock = page.getByLabel('Current stock').filter({ visible: true });
  await page.locator('app-stock-table .vm-card, app-stock-table tbody tr').first().click();
  await press(page, 'Edit stock');
  await stock.fill('340');
  // The way back is the tab itself, not the address, so the tab has to remember both its open page
  // and the unsaved 340.
  for (const name of ['Home', 'Inventory']) await page.getByRole('tab', { name }).click();
  await expect(stock).toHaveValue('340');
  await page.reload();
  await expect(stock).toHaveValue('340');
  await expect(page.getByRole('button', { name: 'Edit part master' })).toBeVisible();
});

test('technicians see the job board instead of the tabs', async ({ page }) => {
  // The requested address belongs to the tabs, so the job board has to replace it.
  await openAs(page, people.suresh, '/tabs/menu-screen');
  await expect(page).toHaveURL(/job-board/);
  await expect(tabs(page)).toHaveCount(0);
});

test('the selected language is stored for the user and changes the text direction', async ({ page }) => {
  await openAs(page, people.anita, '/tabs/menu-screen');
  // some backends respond to a successful request with an empty body
  await page.route('**/api/customer/garage/user/update', async (route) => route.fulfill({ response: await route.fetch(), body: '' }));
  await page.getByRole('button', { name: 'English' }).click();
  await page.getByRole('radio', { name: 'العربية' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  // The confirmation is already in the new language. The Arabic texts are looked up by their
  // English wording.
  await expect(page.getByText(arabic['User language updated successfully'])).toBeVisible();
  await expect(page.locator('html')).toHaveAttribute('dir', 'rtl');
  await page.reload();
  await expect(page.getByRole('tab', { name: arabic.More })).toBeVisible();
});

test('if the session expires while the user works in a dialog, the sign-in opens', async ({ page }) => {
  await openAs(page, people.anita, '/create-customer');
  await page.getByRole('searchbox').fill('KA01ZZ9999');
  await press(page, 'Add new vehicle');
  const requested: string[] = [];
  // expires while the dialog loads the makes, because an earlier request of the page would already lead to the sign-in
  const expire = async (makes: Route) => {
    // a request of the sign-in page itself is refused, too
    await page.route('**/api/country', (route) => {
      requested.push(route.request().url());
      return route.fulfill({ status: 401, json: { status: 401, message: 'Unauthorized' } });
    });
    // The session ends on the server first; `fallback` then lets the held request for the makes go
    // on, so that it is the one to be refused.
    await page.request.post('/api/_test/expire');
    await makes.fallback();
  };
  await page.route('**/vehicle/brand/*/all?*', expire, { times: 1 });
  await page.getByRole('button', { name: 'Make' }).click();
  await expect(page.getByText('Please log in')).toBeVisible();
  // `last`, because the previous page may still be visible
  await page.getByLabel('Mobile number').last().click();
  // Waits for the first refused request, then until the network is quiet, and counts again: a 401
  // on the sign-in page must not start another round of the same request.
  await expect.poll(() => requested.length).toBe(1);
  await page.waitForLoadState('networkidle');
  expect(requested).toHaveLength(1);
  await page.goto('/my-garage');
  await expect(page.getByRole('button', { name: 'Get started' })).toBeVisible();
});

test("without a connection, the app explains why a page doesn't open, and opens it later", async ({ page, context, pageErrors }) => {
  // the code of the menu can't be loaded
  await page.route('**/*.js', async (route) => {
    // Each script is fetched and searched for a method name, which identifies the menu's code
    // whatever its file is called. The name must therefore still appear in the built script.
    const response = await route.fetch();
    return (await response.text()).includes('onMyGarageClick') ? route.abort() : route.fulfill({ response });
  });
  await openAs(page, people.anita);
  // the code for messages is loaded soon after the first page
  await page.waitForFunction(() => customElements.get('ion-toast'));
  await context.setOffline(true);
  await openMenu(page);
  await expect(page.getByText('Check your internet connection or please contact administrator.')).toBeVisible();
  await context.setOffline(false);
  // The blocking handler has to go before the second attempt, or the menu's code would be aborted
  // again.
  await page.unroute('**/*.js');
  await openMenu(page);
  await expect(page.getByText('Log out')).toBeVisible();
  // Failed downloads are expected here, so messages with `net::ERR` are ignored; what remains must
  // be empty.
  expect(pageErrors.splice(0).filter((error) => !error.includes('net::ERR'))).toEqual([]);
});

test('changing the garage in one window changes it in the others', async ({ page, context }) => {
  await openAs(page, people.rajesh, '/order-search');
  // Both pages belong to one context and so share `localStorage`. The first page isn't touched
  // after this point and has to follow by itself.
  const other = await context.newPage();
  await other.goto('/choose-garage');
  await other.getByText('Shree Ganesh Motors Whitefield').click();
  await expect(other).toHaveURL(/tabs\/dashboard$/);
  await expect(page).toHaveURL(/tabs\/dashboard$/);
});

/**
 * The three parts of a session, which the app keeps under separate keys and the portal's link
 * carries together.
 */
type Session = Record<'auth' | 'garage' | 'user', object>;

async function sessionOf(page: Page, person: Person): Promise<Session> {
  // As a side effect, this leaves the context holding the session of `person`; the tests call
  // `openAs` afterwards to begin as the person they need.
  await storeSession(page.context(), person);
  const { origins } = await page.context().storageState();
  // `storageState` returns the entries as names and texts. Each value has to be JSON, or
  // `JSON.parse` throws, and the first origin is taken as the app's.
  const stored = Object.fromEntries(origins[0]!.localStorage.map(({ name, value }) => [name, JSON.parse(value) as object]));
  return { auth: stored['vm.AUTH_INFO']!, garage: stored['vm.GARAGE_INFO']!, user: stored['vm.GARAGE_USER_INFO']! };
}

/** The link with which the portal passes a session to the app. */
const linkOf = (session: Session) => `/?data=${encodeURIComponent(Buffer.from(JSON.stringify(session)).toString('base64'))}`;
const portalLink = async (page: Page) => linkOf(await sessionOf(page, people.imran));

test('the portal passes a session to the app, and its token is removed from the address at once', async ({ page }) => {
  const address = await portalLink(page);
  // Collects headers as well as addresses, because a page address with the session in it could
  // also travel in the Referer header. The listener is set before the first page opens, so early
  // requests are included.
  const sent: string[] = [];
  page.on('request', async (request) => {
    if (request.url().includes('/api/')) sent.push(JSON.stringify(await request.allHeaders()) + request.url());
  });
  await openAs(page, people.anita, address);
  const question = 'You are signed in as Anita Desai, Shree Ganesh Motors. Do you want to continue as Imran Shaikh, Shree Ganesh Motors?';
  await expect(page.getByText(question)).toBeVisible();
  // Anita keeps her session, as the Inventory tab shows; Imran has just Home and More.
  await page.getByRole('button', { name: 'No' }).click();
  await expect(page.getByRole('tab', { name: 'Inventory' })).toBeVisible();
  await page.goto(address);
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(tabs(page)).toHaveText(['Home', 'More']);
  await expect(page).toHaveURL(/tabs\/dashboard$/);
  await page.waitForLoadState('networkidle');
  // Without any recorded request, the next check would pass on an empty list.
  expect(sent.length).toBeGreaterThan(0);
  expect(sent.filter((value) => value.includes('data='))).toEqual([]);
});

test('a link with an incomplete session changes nothing or leads to the sign-in', async ({ page }) => {
  const withoutGroup = await portalLink(page);
  await openAs(page, people.anita, '/?data=bm8ganNvbg==');
  await expect(page.getByRole('tab', { name: 'Inventory' })).toBeVisible();
  // The link itself is an ordinary one. The backend's answer for the garage is changed to group id
  // 0 instead, and this leads to the sign-in.
  await page.route('**/api/customer/garage/1', async (route) => {
    const response = await route.fetch();
    return route.fulfill({ response, json: { ...((await response.json()) as object), garage_group_id: 0 } });
  });
  await page.goto(withoutGroup);
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Unregistered user. Please sign up first')).toBeVisible();
  await expect(page.getByLabel('Mobile number')).toBeVisible();
});

test('a session link is accepted only if the backend confirms it, and the app shows its user', async ({ page, pageErrors }) => {
  const stranger = await sessionOf(page, people.abdullah);
  const own = await sessionOf(page, people.anita);
  const token = () => page.evaluate(() => localStorage.getItem('vm.AUTH_INFO'));
  await openAs(page, people.anita);
  const before = await token();
  // the user's own number and garage, but the token of another user
  await page.goto(linkOf({ ...own, auth: stranger.auth }));
  await expect(page.getByText('This sign-in link could not be confirmed. Nothing was changed.')).toBeVisible();
  await expect(page.getByRole('tab', { name: 'Inventory' })).toBeVisible();
  expect(await token()).toBe(before);
  // the browser logs the 404 for a user whom the token's owner can't access
  expect(pageErrors.splice(0)).toEqual([expect.stringContaining('404')]);

  // Signing out first means that the next link meets no session, so the app announces the user
  // instead of asking whether to switch.
  await openMenu(page);
  await page.getByText('Log out').click();
  await press(page, 'Log out');
  await expect(page.getByLabel('Mobile number')).toBeVisible();
  // the names in the link could be anything, so the app shows those from the backend
  await page.goto(linkOf({ ...own, garage: { ...own.garage, garage_name: 'Elsewhere' }, user: { ...own.user, display_name: 'Somebody' } }));
  await expect(page.getByText('You continue as Anita Desai, Shree Ganesh Motors.')).toBeVisible();
  await press(page, 'OK');
  await expect(page.getByRole('tab', { name: 'Inventory' })).toBeVisible();
});

test('after the card payment, the result page opens and leads to the home page', async ({ page }) => {
  await openAs(page, people.anita, '/?payment=cancelled');
  await expect(page.getByText('Payment failed')).toBeVisible();
  await page.goto('/?payment=success');
  await expect(page.getByText('Payment successful!')).toBeVisible();
  await page.getByRole('button', { name: 'Home' }).dblclick();
  await expect(page).toHaveURL(/tabs\/dashboard$/);
  // The plain address must open the home page, not the result page once more.
  await page.goto('/');
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible();
});

test("the phone's Back button closes the dialog, then the page, and exits the app at the third press on a tab", async ({ page }) => {
  // the objects that a phone app's shell adds to the page
  await page.addInitScript(() => {
    Object.assign(window, { cordova: {} });
    // The replaced `exitApp` sets the title, which makes an exit visible to the checks at the end
    // of the test.
    Object.assign(navigator, { app: { exitApp: () => (document.title = 'left') } });
    // older phones don't have this function
    Object.assign(Element.prototype, { checkVisibility: undefined });
  });
  const back = () => page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
  await openAs(page, people.anita);
  await openMenu(page);
  await page.getByText('My garage').click();
  await page.getByText('Bays').click();
  await press(page, 'Add new bay');
  await expect(page.getByText('Create new bay')).toBeVisible();
  // The first press takes the dialog, the next two the pages Bays and My garage, which leaves the
  // menu. Waiting for the dialog to go keeps the second press from arriving too early.
  await back();
  await expect(page.getByText('Create new bay')).toHaveCount(0);
  await back();
  await back();
  await expect(page).toHaveURL(/tabs\/menu-screen$/);
  await page.getByRole('tab', { name: 'Home' }).click();
  // On a tab, the first press shows a hint, the second still leaves the app open, and the third
  // exits.
  await back();
  await expect(page.getByText('Press back again to exit')).toBeVisible();
  await back();
  await expect(page).not.toHaveTitle('left');
  await back();
  await expect(page).toHaveTitle('left');
});

test('the owner edits the garage profile, and a failed save keeps the input', async ({ page }) => {
  await openAs(page, people.anita, '/tabs/menu-screen');
  await page.getByText('My garage').click();
  await page.getByText('Garage profile').click();
  await page.getByRole('button', { name: 'Edit profile' }).click();
  const owner = page.getByLabel('Owner name').filter({ visible: true });
  await page.getByRole('radio', { name: 'Bike' }).click();
  // Markup in a name must be shown as plain text; the settings page below is checked for exactly
  // these characters.
  await owner.fill('Anita <img src=x onerror=alert(1)> & Sons');
  await failNext(page, { method: 'PUT', path: 'customer/garage/:g', status: 500 });
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  // The failed save leaves the changes unsaved, so going back asks first, and Cancel stays on the
  // form with its input.
  await page.goBack();
  await expect(page.getByText('Changes not saved')).toBeVisible();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(owner).toHaveValue(/& Sons$/);
  await page.getByRole('button', { name: 'Save' }).dblclick();
  await expect(page.getByText('Garage info updated successfully')).toBeVisible();

  await page.goto('/my-garage-settings');
  await expect(page.getByText('Anita <img src=x onerror=alert(1)> & Sons')).toBeVisible();
  // The saved profile also has to reach the browser's own copy, with the new type and without
  // losing the country, currency and time zone.
  const stored = await page.evaluate(() => JSON.parse(localStorage.getItem('vm.GARAGE_INFO')!) as Record<string, unknown>);
  expect(stored).toMatchObject({ type: 'BIKE', country_code: 'IN', currency_code: 'INR', time_zone: 'Asia/Kolkata' });
});
