import { findOrders, rows } from './support/orders';
import { openWith } from './support/session';
import { dialog, expect, failNext, openAs, people, press, seen, send, test } from './support/test';

// pages and dialogs slide, as they do for most people: who knows the way doesn't wait for them
test.use({ contextOptions: { reducedMotion: 'no-preference' } });

test('a page opens once, and takes what is typed while it slides in', { tag: '@desktop' }, async ({ page }) => {
  await openAs(page);
  const button = seen(page, 'button').filter({ hasText: 'Work in progress' });
  // a page has entered once it has slid in
  const begun = button.evaluate(
    () =>
      new Promise((tell) =>
        addEventListener('ionViewDidEnter', () => tell((document.activeElement as HTMLInputElement).placeholder), {
          capture: true,
          once: true,
        }),
      ),
  );
  await button.focus();
  await page.keyboard.press('Enter');
  await page.waitForURL(/repair-order/);
  await page.keyboard.press('Enter');
  expect(await begun).toBe('Customer name/phone/reg no.');
  await press(page, 'Back');
  await expect(button).toBeVisible();
});

test('Back twice leaves no changed order without a question', async ({ page }) => {
  await openAs(page);
  await page.getByText('Work to be started').click();
  await page.locator('app-order-card').getByRole('button').first().click();
  await press(page, 'Options');
  await press(page, 'Edit order');
  await page.getByPlaceholder('What should be done next').fill('Change the tyres');
  await press(page, 'Edit vehicle');
  await page.waitForURL(/customer-vehicles/);
  await page.goBack();
  await page.waitForURL(/create-repair-order/);
  await page.goBack();
  await expect(page.getByText('Changes not saved')).toBeVisible();
});

test('Back closes what it asked, and asks again', async ({ page }) => {
  await openAs(page, people.nandini);
  await page.getByText('Inspections', { exact: true }).click();
  await page.getByText('Waiting for approval').first().click();
  await page.getByRole('button', { name: 'View inspection' }).first().click();
  await press(page, 'Edit');
  const light = page.locator('app-checkpoint-row').first().getByRole('button', { pressed: false });
  await light.first().click();
  const question = page.getByText('Are you sure you want to continue?');
  await page.goBack();
  await expect(question).toBeVisible();
  await page.goBack();
  await expect(question).toHaveCount(0);
  await page.goBack();
  await press(page, 'Yes');
  await expect(question).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'View inspection' }).first()).toBeVisible();
});

test('a dialog that was stored asks nothing while it slides out', { tag: '@desktop' }, async ({ page }) => {
  await openAs(page, people.anita, '/my-vendors');
  await press(page, 'Add vendor');
  await dialog(page).getByLabel('Vendor name').fill('Acme Spares');
  // as Back, Escape and a click beside it do
  const closedAgain = page.evaluate(
    () =>
      new Promise((done) =>
        addEventListener('ionModalWillDismiss', ({ target }) => void (target as HTMLIonModalElement).dismiss().then(done), { once: true }),
      ),
  );
  await press(page, 'Save vendor');
  await closedAgain;
  await expect(page.getByText('Acme Spares')).toBeVisible();
});

test('a small dialog begins in its first field, and asks before what was typed there is lost', { tag: '@desktop' }, async ({ page }) => {
  await openAs(page, people.anita, '/bay-master');
  await press(page, 'Add new bay');
  await expect(page.getByLabel('Name')).toBeFocused();
  await page.keyboard.type('Paint booth');
  await page.keyboard.press('Escape');
  await expect(page.getByText('Changes not saved')).toBeVisible();
  await press(page, 'Cancel');
  await press(page, 'Save');
  await expect(page.getByText('Paint booth')).toBeVisible();
});

test('who gives up what was typed in a dialog goes on by keyboard where it was opened', { tag: '@desktop' }, async ({ page }) => {
  await openAs(page, people.anita, '/bay-master');
  await press(page, 'Add new bay');
  await page.getByLabel('Name').fill('Paint booth');
  await page.keyboard.press('Escape');
  await press(page, 'Yes');
  await expect(page.locator('ion-modal, ion-alert')).toHaveCount(0);
  await expect(page.locator('ion-button').filter({ hasText: 'Add new bay' })).toBeFocused();
  await expect(page.locator('body')).not.toHaveClass(/backdrop-no-scroll/);
});

test('who closes a dialog and clicks on at once types into the page', { tag: '@desktop' }, async ({ page }) => {
  await openAs(page, people.anita, '/my-vendors');
  const search = page.getByRole('searchbox');
  const { x, y } = (await search.boundingBox())!;
  await press(page, 'Add vendor');
  const closing = page.evaluate(() => new Promise((tell) => addEventListener('ionModalWillDismiss', () => tell(true), { once: true })));
  await press(page, 'Close');
  await closing;
  await page.mouse.click(x + 50, y + 10);
  await page.keyboard.type('acme');
  await expect(dialog(page)).toHaveCount(0);
  await expect(search).toHaveValue('acme');
});

test('a second tap on what asks a question leaves it open', async ({ page }) => {
  await openAs(page, people.anita, '/my-garage');
  await page.getByText('Estimate and invoice templates').click();
  const choice = page.getByRole('button', { name: 'Select' }).last();
  await choice.scrollIntoViewIfNeeded();
  const tappedTwice = page.evaluate(
    () =>
      new Promise<void>((done) => {
        let first: PointerEvent;
        addEventListener('click', (tap) => (first = tap), { capture: true, once: true });
        const tapAgain = () => {
          // a busy phone tells it late
          const second = Object.defineProperty(new PointerEvent('click', first), 'timeStamp', { value: first.timeStamp + 200 });
          document.elementFromPoint(first.clientX, first.clientY)!.dispatchEvent(second);
          done();
        };
        addEventListener('ionAlertDidPresent', tapAgain, { once: true });
      }),
  );
  await choice.tap();
  await tappedTwice;
  // it would fade out first
  await page.waitForTimeout(500);
  await expect(page.getByRole('alertdialog')).toBeVisible();
});

test('a double click on "Remove" removes one row, not the next one as well', { tag: '@desktop' }, async ({ page }) => {
  await openAs(page);
  const orders = await findOrders(page, 'statuses=CREATED');
  const order = orders.find(({ services_break_up }) => services_break_up.length > 1);
  await openWith(page, '/order-details', { order });
  await press(page, 'Options');
  await press(page, 'Edit order');
  await rows(page).nth(1).waitFor();
  const count = await rows(page).count();
  await rows(page).first().getByRole('button', { name: 'Remove' }).dblclick();
  await expect(rows(page)).toHaveCount(count - 1);
});

test('Back asks nothing about a change that is being saved', async ({ page }) => {
  await openAs(page);
  const expense_date = new Date().toISOString().slice(0, 19);
  await send(page, 'POST', 'oms/expense', { garage_id: 1, expense_head: 'TOWING', expense_date, amount: 100 });
  await page.goto('/tabs/finance');
  await page.locator('app-expense-list').getByRole('button', { name: 'TOWING' }).click();
  await page.getByLabel('Comment').fill('For the waiting room');
  // what is stored now is read first
  await failNext(page, { method: 'GET', path: 'oms/expense/v3', delay_ms: 1500 });
  await press(page, 'Update expense');
  await page.goBack();
  await expect(page.getByText('Expense updated successfully')).toBeVisible();
  await expect(page.getByText('Changes not saved')).toHaveCount(0);
});

test('who answers while the menu that asked still fades out finds the page again, also with a screen reader', async ({ page }) => {
  await openAs(page, people.anita);
  await send(page, 'POST', 'oms/stock_audit', { garage_id: 1, status: 'DRAFT', is_partial: true });
  await page.goto('/tabs/private/stock-audit');
  await page.getByRole('button', { name: 'View' }).first().click();
  await press(page, 'Options');
  await press(page, 'Generate / download CSV report');
  await press(page, 'OK');
  await press(page, 'Options');
});

test('who looks for a later month taps on while the next one loads', async ({ page }) => {
  await openAs(page, people.anita, '/appointments');
  await press(page, 'Calendar');
  const day = page.locator('.month b');
  const today = await day.innerText();
  const next = page.getByRole('button', { name: 'Next month' });
  await expect(next).toBeVisible();
  await page.waitForLoadState('networkidle');
  await failNext(page, { method: 'GET', path: 'oms/appointment', delay_ms: 2000, times: 3 });
  // a finger doesn't wait until nothing covers the button
  for (let taps = 0; taps < 3; taps++) await next.click({ force: true });
  for (let taps = 0; taps < 3; taps++) await press(page, 'Previous month');
  await expect(day).toHaveText(today);
});

test('who types a number at once after choosing its country goes on with a tap where that stood', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.goto('/');
  await press(page, 'Get started');
  const next = page.getByRole('button', { name: 'Next' });
  const { x, y, width, height } = (await next.boundingBox())!;
  const place = [x + width / 2, y + height / 2] as const;
  await page.getByRole('button', { name: 'Country' }).click();
  const isOnCountry = () => page.evaluate(([left, top]) => !!document.elementFromPoint(left, top)?.closest('ion-radio'), place);
  await expect.poll(isOnCountry).toBe(true);
  await page.touchscreen.tap(...place);
  await page.getByLabel('Mobile number').fill('612345678');
  await next.tap();
  await expect(page.getByLabel('Enter verification code')).toBeVisible();
});
