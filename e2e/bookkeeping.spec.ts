/*
 * Checks the bookkeeping pages of one garage owner: connecting an accounting service, exporting to
 * Tally and buying message credits. Each test starts by signing in and mostly acts through the
 * page, while the purchase is finally checked over the API. Some steps continue in a second window
 * or on a checkout page, so waits for windows and downloads are set up before the click that
 * causes them. Double clicks and failed requests show that an action takes effect only once.
 */
import { readFile } from 'node:fs/promises';
import { expect, failNext, openAs, people, press, segment, send, test } from './support/test';

test('a garage can connect one accounting service, after confirming on the page of that service', async ({ page }) => {
  await openAs(page, people.anita, '/my-garage');
  await page.getByText('Accounting integrations').click();
  await press(page, 'Connect Xero');
  await page.getByRole('checkbox').click();
  await press(page, 'Connect Xero');
  // After this click Open Xero has to be disabled, and the next click on the checkbox enables it
  // again.
  await page.getByRole('checkbox').click();
  await expect(page.getByRole('button', { name: 'Open Xero' })).toBeDisabled();
  await page.getByRole('checkbox').click();
  const opened = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Open Xero' }).dblclick();
  const xero = await opened;
  await xero.getByRole('button', { name: 'Allow' }).dblclick();
  await expect(xero.getByText('is connected now')).toBeVisible();
  // The app and one window for Xero: the double click must not open a second one.
  expect(page.context().pages()).toHaveLength(2);
  await xero.close();
  // browsers fire this event when the user returns from another window, but not in headless mode
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(page.getByRole('status').getByText('Connected')).toBeVisible();
  await press(page, 'Back');
  await expect(page.getByRole('button', { name: 'Connect QuickBooks' })).toBeDisabled();
  // Only QuickBooks is left without a connection, and its button stays disabled while Xero is
  // connected.
  await expect(page.getByText('Not connected')).toHaveCount(1);
  // Loads the app afresh, so the connection can't come from the memory of the page.
  await page.goto('/integrations');
  await expect(page.getByText('Xero is connected')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Connect QuickBooks' })).toBeDisabled();
});

test('if the browser blocks a new window, the user can open it with a link', async ({ page }) => {
  await openAs(page, people.anita, '/integrations');
  // window.open returns null when a browser blocks the window. The replacement lasts until the
  // next page load, so it is made after opening the page. void keeps evaluate from returning the
  // window object.
  await page.evaluate(() => void Object.assign(window, { open: () => null }));
  await press(page, 'Connect QuickBooks');
  const opened = page.waitForEvent('popup');
  await page.getByRole('link', { name: 'Open window' }).click();
  await expect((await opened).getByRole('button', { name: 'Allow' })).toBeVisible();
  await expect(page.getByRole('alert')).toHaveCount(0);
});

test('a Tally export covers three months at most and is listed first', async ({ page }) => {
  await openAs(page, people.anita, '/tabs/menu-screen');
  await page.getByText('Tally export').click();
  await press(page, 'Generate Tally export');
  await expect(page.getByText('Please select date')).toBeVisible();

  // The start anchor and the space after the number keep 5 from matching 15 or 25.
  const day = (number: number) => page.locator('calendar-month').getByRole('button', { name: new RegExp(`^${number} `) });
  const go = async (way: 'Previous' | 'Next', months: number) => {
    for (let month = 0; month < months; month++) await page.locator('calendar-range').getByRole('button', { name: way }).click();
  };
  await page.getByText('Click to select a date').click();
  // If the calendar opens in June, this goes back to 5 February and then forward to 6 May, one day
  // more than three months. The second attempt goes from May back to 5 February and ends on 5 May,
  // which is just allowed.
  await go('Previous', 4);
  await day(5).click();
  await go('Next', 3);
  await day(6).click();
  await expect(page.getByText('Date range limit exceeded')).toBeVisible();
  await press(page, 'Dismiss');
  await go('Previous', 3);
  await day(5).click();
  await go('Next', 3);
  await day(5).click();

  // The locator is evaluated anew at each use, so it counts the exports listed at that moment.
  const rows = page.getByRole('button', { name: 'Download XML' });
  await failNext(page, { method: 'POST', path: 'oms/tally', status: 500 });
  await press(page, 'Generate Tally export');
  await expect(page.getByText('Something went wrong')).toBeVisible();
  await expect(rows).toHaveCount(0);
  // The failed attempt left no row, and the double click must add just one.
  await page.getByRole('button', { name: 'Generate Tally export' }).dblclick();
  await expect(rows).toHaveCount(1);
  await expect(page.getByText(/^05-\d\d-\d{4} - 05-\d\d-\d{4}$/)).toBeVisible();
  await expect(page.locator('ion-card', { has: rows }).getByText(/^05 \w{3} \d{4} - 05 \w{3} \d{4}$/)).toBeVisible();

  const opened = page.waitForEvent('popup');
  // Waiting on the context catches the download whichever window it starts in.
  const download = page.context().waitForEvent('download');
  await rows.click();
  const file = await readFile(await (await download).path(), 'utf8');
  // Node has no DOMParser of its own, so the page parses the file.
  const root = await page.evaluate((xml) => new DOMParser().parseFromString(xml, 'application/xml').documentElement.tagName, file);
  expect(root).toBe('ENVELOPE');
  await (await opened).close();

  // The export was made for sales, so the receipts stay empty.
  await segment(page, 'Receipts').click();
  await expect(page.getByText('No Tally reports found')).toBeVisible();
  await segment(page, 'Sales').click();
  await expect(rows).toHaveCount(1);
});

test('message credits are bought on the checkout page and added only once', async ({ page }) => {
  await openAs(page, people.anita, '/tabs/menu-screen');
  await page.getByText('Message credits').click();
  await expect(page.getByText('50.00')).toBeVisible();
  await page.locator('ion-select').click();
  // Without exact, the name would also match a longer number that ends in 5000 SMS.
  await page.getByRole('radio', { name: '5000 SMS', exact: true }).click();
  await expect(page.getByText('250.00')).toBeVisible();

  // The first press fails before the checkout page, so Buy has to work again from the same page.
  await failNext(page, { method: 'POST', path: 'ledger/sms_purchase/initiate_stripe_payment', status: 500 });
  await press(page, 'Buy');
  await expect(page.getByText('Something went wrong')).toBeVisible();
  await press(page, 'Buy');
  await page.getByRole('link', { name: 'Cancel' }).click();
  await expect(page.getByText('Payment failed')).toBeVisible();

  // Starts over with the preselected package after the cancelled payment.
  await page.goto('/buy-sms');
  await expect(page.getByText('50.00')).toBeVisible();
  await page.getByRole('button', { name: 'Buy' }).dblclick();
  await page.getByRole('button', { name: 'Pay' }).dblclick();
  await expect(page.getByText('Payment successful!')).toBeVisible();
  await press(page, 'Home');
  await expect(page).toHaveURL(/tabs\/dashboard$/);
  // The cancelled 5000 messages must not be included, and the double clicks on Buy and Pay must
  // not add the package twice.
  expect(await send(page, 'GET', 'customer/garage/1')).toMatchObject({ message_credits: 1000 });
});
