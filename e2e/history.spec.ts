/*
 * Follows the browser's history through sign-in, reloads, dialogs and a change of garage, and
 * checks where Back and Forward lead. A page answered by the test itself plays another website, so
 * it is visible whether Back stays in the app or leaves it. Some tests remove the Navigation API
 * to take the path of older browsers. Several call `history.back()` inside the page, because they
 * need exact timing or expect a dialog to close instead of a new page. The last tests cover
 * starting with outdated settings, a silent database or no parameters.
 */
import type { Page } from '@playwright/test';
import type { Garage } from '#core/session/records';
import { drawSignature, findOrders, addPricedPart, fillInIntake } from './support/orders';
import { openWith } from './support/session';
import { dialog, expect, openAs, people, press, seen, send, signIn, test } from './support/test';

const home = (page: Page) => page.getByRole('tab', { name: 'Home' });

test('Back never leads from the first page to the sign-in', async ({ page, browser }) => {
  await signIn(page, people.suresh);
  await expect(page).toHaveURL(/job-board/);
  await page.goBack();
  // long enough to open another page, which must not happen
  await page.waitForTimeout(500);
  await expect(page).toHaveURL(/job-board/);

  // A new context has its own storage, so the first user isn't signed in there. The test has
  // created it, and so has to close it too.
  const other = await browser.newContext();
  const owner = await other.newPage();
  await signIn(owner, people.rajesh);
  // This user has to choose a garage after signing in. Back must not return to that choice either.
  await owner.getByText('Shree Ganesh Motors Whitefield').click();
  await expect(home(owner)).toBeVisible();
  await owner.goBack();
  await owner.waitForTimeout(500);
  await expect(home(owner)).toBeVisible();
  await other.close();
});

for (const isReloaded of [false, true])
  test(`Back and Forward work in browsers without the Navigation API${isReloaded ? ', also after a reload' : ''}`, async ({ page }) => {
    // Init scripts run before the page's own scripts in each new document, so the API is also
    // missing after a reload.
    await page.addInitScript(() => Reflect.deleteProperty(window, 'navigation'));
    await page.route('http://elsewhere.test/', (route) => route.fulfill({ body: 'Another website' }));
    // Does nothing in the variant without a reload. Otherwise it waits for the content, so that
    // the next Back meets a started app.
    const reload = async () => {
      if (!isReloaded) return;
      await page.reload();
      await expect(page.locator('.ion-page ion-content').first()).toBeVisible();
    };

    await page.goto('http://elsewhere.test/');
    await openAs(page, people.anita, '/customer');
    await reload();
    // The customers were opened by their address, with the other website before them. The app's
    // own button still has to lead to the home page and not out of the app.
    await press(page, 'Back');
    await expect(page).toHaveURL(/dashboard$/);

    await page.getByRole('tab', { name: 'More' }).click();
    await page.getByText('My garage').click();
    await expect(page).toHaveURL(/my-garage/);
    await reload();
    await press(page, 'Back');
    await expect(page).toHaveURL(/menu-screen$/);
    await page.goBack();
    await expect(page).toHaveURL(/dashboard$/);
    await reload();
    // the pages before the home page are closed
    await page.goBack();
    await expect(page).toHaveURL(/dashboard$/);
    // Staying on the home page must not cost the user the later entries: both pages can still be
    // reached with Forward.
    await page.goForward();
    await expect(page).toHaveURL(/menu-screen$/);
    await page.goForward();
    await expect(page).toHaveURL(/my-garage/);
  });

for (const isOld of [false, true])
  test(`Back leads to the home page after an order was created${isOld ? ', also without the Navigation API' : ''}`, async ({ page }) => {
    if (isOld) await page.addInitScript(() => Reflect.deleteProperty(window, 'navigation'));
    await openAs(page, people.anita);
    await page.getByText('Create order').click();
    await expect(page.getByPlaceholder('VIN/license plate no.')).toBeVisible();
    await fillInIntake(page);
    await addPricedPart(page);
    await press(page, 'Continue');
    await press(page, 'Create repair order');
    await drawSignature(page);
    await press(page, 'Save');
    await expect(page.getByText('Order created successfully')).toBeVisible();
    // on a slow phone, a second press comes before the first one has changed the page
    const phone = await page.context().newCDPSession(page);
    // Makes the processor 15 times slower, so that the change of page surely takes longer than the
    // 10 ms between the two presses below.
    await phone.send('Emulation.setCPUThrottlingRate', { rate: 15 });
    // Both presses are made inside the page, because a round trip from the test for each would
    // make the gap longer and uneven.
    await page.evaluate(() => {
      history.back();
      setTimeout(() => history.back(), 10);
    });
    // The steps of creating the order must be skipped: neither press may end on a form whose order
    // already exists.
    await expect(page).toHaveURL(/dashboard$/);
    await expect(home(page)).toBeVisible();
    await page.goBack();
    await expect(page).toHaveURL(/dashboard$/);
  });

test('on a page that was opened by its address, Back first closes a dialog and then leaves the page', async ({ page }) => {
  await page.route('http://elsewhere.test/', (route) => route.fulfill({ body: 'Another website' }));
  await openAs(page);
  await page.goto('http://elsewhere.test/');
  await page.goto('/garage-tags');
  // The second round shows that closing a dialog with Back leaves the history in order, so the
  // next dialog again takes exactly one Back.
  for (let time = 0; time < 2; time++) {
    await press(page, 'Create new tag');
    await expect(dialog(page)).toBeVisible();
    await page.evaluate(() => history.back());
    await expect(dialog(page)).toHaveCount(0);
    await expect(page).toHaveURL(/garage-tags/);
  }
  await page.evaluate(() => history.back());
  await expect(page).toHaveURL('http://elsewhere.test/');

  // from the home page, Back doesn't return to a page that was opened by its address
  await page.goto('/garage-tags');
  await press(page, 'Create new tag');
  await expect(dialog(page)).toBeVisible();
  await page.evaluate(() => history.back());
  await expect(dialog(page)).toHaveCount(0);
  // Here the button in the page is used, not the browser's Back, which would lead to the other
  // website.
  await press(page, 'Back');
  await expect(page).toHaveURL(/dashboard$/);
  const moves = await page.evaluate(async () => {
    let count = 0;
    addEventListener('popstate', () => count++);
    // The pauses let each press settle before the next. Three presses with two moves each give at
    // most 6, and a page that kept moving by itself would exceed that.
    for (let press = 0; press < 3; press++) {
      history.back();
      await new Promise((resolve) => setTimeout(resolve, 500));
    }
    return count;
  });
  // each press goes back and forward again
  expect(moves).toBeLessThanOrEqual(6);
  await expect(page).toHaveURL(/dashboard$/);
});

test('on a page that was opened by its address, Back asks before unsaved settings are lost', async ({ page }) => {
  await page.route('http://elsewhere.test/', (route) => route.fulfill({ body: 'Another website' }));
  await openAs(page);
  await expect(home(page)).toBeVisible();
  await page.goto('http://elsewhere.test/');
  await page.goto('/mandatory-fields');
  const setting = page.getByRole('switch').filter({ visible: true }).first();
  // Read first, so the test works whether the setting is on or off in the test data.
  const wasOn = await setting.isChecked();
  await setting.click();
  // After Cancel the page stays and the switch keeps its new position, so the second Back has
  // something to ask about again. Yes then leaves.
  for (const answer of ['Cancel', 'Yes']) {
    await page.evaluate(() => history.back());
    await expect(page.getByText('Changes not saved')).toBeVisible();
    await press(page, answer);
    if (answer === 'Cancel') await expect(setting).toBeChecked({ checked: !wasOn });
  }
  await expect(page).toHaveURL('http://elsewhere.test/');
});

test("after changing the garage, the browser's history opens no page of the previous garage", async ({ page }) => {
  await openAs(page, people.rajesh, '/customer');
  await seen(page, 'ion-content button').first().click();
  await expect(page).toHaveURL(/customer-details/);
  await page.reload();
  await expect(page.getByText('Total business')).toBeVisible();

  await page.goto('/choose-garage');
  await page.getByText('Shree Ganesh Motors Whitefield').click();
  await expect(home(page)).toBeVisible();
  // Must be set up before going back, or the event could be missed. It shows that the document is
  // loaded anew, so nothing of the previous garage stays in memory.
  const loaded = page.waitForEvent('load');
  await page.goBack();
  await loaded;
  await expect(page).toHaveURL(/tabs\/dashboard$/);
  await expect(page.getByText('Total business')).toHaveCount(0);
});

test('settings of the garage that were changed elsewhere apply after a reload, on any page', async ({ page }) => {
  await openAs(page, people.anita);
  const orders = await findOrders(page, 'statuses=IN_PROGRESS');
  const order = orders[0]!;
  await openWith(page, '/create-repair-order', { mode: 'EDIT', order, userInfo: order.user_info_response });
  const tax = page.getByRole('button', { name: 'Tax %' }).first();
  await expect(tax).toBeVisible();
  // Separates the id, which belongs in the address, from the other fields. These are sent back in
  // full with a single change.
  const { garage_id, ...garage } = await page.evaluate(() => JSON.parse(localStorage.getItem('vm.GARAGE_INFO')!) as Garage);
  // Sent straight to the backend, so the page still has the old settings until it is reloaded.
  await send(page, 'PUT', `customer/garage/${garage_id}`, { ...garage, is_tax_applicable: false });
  await page.reload();
  await expect(page.getByText('Update order')).toBeVisible();
  await expect(tax).toHaveCount(0);
});

test("users can sign in even if the browser's database doesn't respond", async ({ page }) => {
  await page.addInitScript(() => {
    // The returned object never reports success or an error, so code that waits for the database
    // without a time limit would hang.
    indexedDB.open = () => ({}) as IDBOpenDBRequest;
  });
  await signIn(page, people.anita);
  await expect(home(page)).toBeVisible();
});

test('a page that was opened without its parameters links to the page where they are chosen', async ({ page }) => {
  await openAs(page, people.anita, '/add-vehicle');
  await expect(page.getByText('No customer chosen')).toBeVisible();
  await press(page, 'Customers');
  await expect(page).toHaveURL(/\/customer\//);
  for (const address of ['/customer-vehicles', '/invoice', '/create-repair-order']) {
    // Loading the address directly passes no parameters, so the page has to say what is missing
    // instead of failing.
    await page.goto(address);
    await expect(page.getByText(/No (customer|order) chosen/)).toBeVisible();
  }
});

test('the test pages pass parameters, open a dialog and lead back', async ({ page }) => {
  const logged: string[] = [];
  page.on('console', (message) => logged.push(message.text()));
  await openAs(page, people.anita, '/test');
  await press(page, 'Redirect to Test 2 Page');
  await expect(page.getByText('This is Test 1 Page')).toBeHidden();
  await press(page, 'Check Data');
  // Messages from the console reach the test with a delay, so the list is polled instead of being
  // read once.
  await expect.poll(() => logged).toContain('I am testing');
  await press(page, 'Open Modal');
  await press(page, 'Dismiss');
  await expect(dialog(page)).toHaveCount(0);
  await press(page, 'Go back');
  await expect(page.getByText('This is Test 1 Page')).toBeVisible();
});
