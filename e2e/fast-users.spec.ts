/*
 * Sends input while pages, menus and dialogs are still moving, and checks that it is neither lost
 * nor carried out twice. Where the moment matters, a listener for one of Ionic's events is
 * installed in the page before the action and awaited after it, because an event that fires
 * earlier would be missed. Other tests delay a response to keep a request running while the user
 * goes on. Raw mouse, touch and keyboard input is used where Playwright's waiting for a steady
 * element would hide the problem.
 */
import { findOrders, rows } from './support/orders';
import { openWith } from './support/session';
import { dialog, expect, failNext, openAs, people, press, seen, send, test } from './support/test';

// pages and dialogs are animated here, as for most users, because experienced users don't wait for the animation
test.use({ contextOptions: { reducedMotion: 'no-preference' } });

test('a page opens only once, and accepts input during its animation', { tag: '@desktop' }, async ({ page }) => {
  await openAs(page);
  // `focusedField` below is deliberately not awaited at once: its listener has to be in place
  // before Enter opens the page. `capture` lets the window see the event even if it doesn't
  // bubble.
  const button = seen(page, 'button').filter({ hasText: 'Work in progress' });
  // `ionViewDidEnter` fires at the end of the animation
  const focusedField = button.evaluate(
    () =>
      new Promise((resolve) =>
        addEventListener('ionViewDidEnter', () => resolve((document.activeElement as HTMLInputElement).placeholder), {
          capture: true,
          once: true,
        }),
      ),
  );
  await button.focus();
  await page.keyboard.press('Enter');
  await page.waitForURL(/repair-order/);
  // The address has changed, but the animation may still run. If the old button still had the
  // focus, this Enter would open the page a second time, and a single Back wouldn't lead to the
  // button again.
  await page.keyboard.press('Enter');
  expect(await focusedField).toBe('Customer name/phone/reg no.');
  await press(page, 'Back');
  await expect(button).toBeVisible();
});

test("pressing Back twice doesn't leave a changed order without a question", async ({ page }) => {
  await openAs(page);
  await page.getByText('Work to be started').click();
  await page.locator('app-order-card').getByRole('button').first().click();
  await press(page, 'Options');
  await press(page, 'Edit order');
  await page.getByPlaceholder('What should be done next').fill('Change the tyres');
  await press(page, 'Edit vehicle');
  await page.waitForURL(/customer-vehicles/);
  // The first Back leaves the vehicles, and the second comes as soon as the address has changed,
  // without waiting for the animation. The typed text is still unsaved then, so the second one has
  // to ask.
  await page.goBack();
  await page.waitForURL(/create-repair-order/);
  await page.goBack();
  await expect(page.getByText('Changes not saved')).toBeVisible();
});

test('Back closes its own question, and asks again the next time', async ({ page }) => {
  await openAs(page, people.nandini);
  await page.getByText('Inspections', { exact: true }).click();
  await page.getByText('Waiting for approval').first().click();
  await page.getByRole('button', { name: 'View inspection' }).first().click();
  await press(page, 'Edit');
  // `pressed: false` finds a light that isn't chosen yet, so the click is a real change.
  // Afterwards the same locator would find a different light.
  const light = page.locator('app-checkpoint-row').first().getByRole('button', { pressed: false });
  await light.first().click();
  const question = page.getByText('Are you sure you want to continue?');
  // The first Back opens the question, the second closes it and stays in the editor, and the third
  // has to open it again. Yes then leaves the editor.
  await page.goBack();
  await expect(question).toBeVisible();
  await page.goBack();
  await expect(question).toHaveCount(0);
  await page.goBack();
  await press(page, 'Yes');
  await expect(question).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'View inspection' }).first()).toBeVisible();
});

test('a dialog that was saved asks no question while it closes', { tag: '@desktop' }, async ({ page }) => {
  await openAs(page, people.anita, '/my-vendors');
  await press(page, 'Add vendor');
  await dialog(page).getByLabel('Vendor name').fill('Acme Spares');
  // Back, Escape and a click next to the dialog close it in the same way
  const closedAgain = page.evaluate(
    () =>
      new Promise((resolve) =>
        addEventListener('ionModalWillDismiss', ({ target }) => void (target as HTMLIonModalElement).dismiss().then(resolve), {
          once: true,
        }),
      ),
  );
  // Saving starts to close the dialog, and the listener above at once asks to close it again. If
  // the input still counted as unsaved, this second attempt would raise the question.
  await press(page, 'Save vendor');
  await closedAgain;
  await expect(page.getByText('Acme Spares')).toBeVisible();
});

test('a small dialog focuses its first field, and asks before its input is lost', { tag: '@desktop' }, async ({ page }) => {
  await openAs(page, people.anita, '/bay-master');
  await press(page, 'Add new bay');
  // The next line types into whatever has the focus, so the text would be lost without this.
  await expect(page.getByLabel('Name')).toBeFocused();
  await page.keyboard.type('Paint booth');
  await page.keyboard.press('Escape');
  await expect(page.getByText('Changes not saved')).toBeVisible();
  // Cancel answers the question and not the dialog. The typed name stays, and Save can still store
  // it.
  await press(page, 'Cancel');
  await press(page, 'Save');
  await expect(page.getByText('Paint booth')).toBeVisible();
});

test('after discarding the input of a dialog, the focus returns to the button that opened it', { tag: '@desktop' }, async ({ page }) => {
  await openAs(page, people.anita, '/bay-master');
  await press(page, 'Add new bay');
  await page.getByLabel('Name').fill('Paint booth');
  await page.keyboard.press('Escape');
  await press(page, 'Yes');
  // Waits until both the dialog and the question are gone, because the focus is settled only after
  // the last of them.
  await expect(page.locator('ion-modal, ion-alert')).toHaveCount(0);
  await expect(page.locator('ion-button').filter({ hasText: 'Add new bay' })).toBeFocused();
  // Ionic sets this class on the body while a dialog is open. If it stayed, the page could no
  // longer be scrolled.
  await expect(page.locator('body')).not.toHaveClass(/backdrop-no-scroll/);
});

test('after closing a dialog, a click and the next input reach the page at once', { tag: '@desktop' }, async ({ page }) => {
  await openAs(page, people.anita, '/my-vendors');
  const search = page.getByRole('searchbox');
  // Measured before the dialog covers the field. A click on the locator would wait until nothing
  // covers it, and so wouldn't show whether the closing dialog swallows the click.
  const { x, y } = (await search.boundingBox())!;
  await press(page, 'Add vendor');
  const closing = page.evaluate(
    () => new Promise((resolve) => addEventListener('ionModalWillDismiss', () => resolve(true), { once: true })),
  );
  await press(page, 'Close');
  await closing;
  // Comes right after the dialog has started to close. The point lies inside the search field, a
  // little away from its corner, and the typed text then goes to whatever this click has focused.
  await page.mouse.click(x + 50, y + 10);
  await page.keyboard.type('acme');
  await expect(dialog(page)).toHaveCount(0);
  await expect(search).toHaveValue('acme');
});

test("a second tap on a button that opens a question doesn't close the question", async ({ page }) => {
  await openAs(page, people.anita, '/my-garage');
  await page.getByText('Estimate and invoice templates').click();
  const choice = page.getByRole('button', { name: 'Select' }).last();
  await choice.scrollIntoViewIfNeeded();
  // Both listeners must be installed before the tap: one remembers the first tap, the other
  // repeats it when the alert has appeared.
  const tappedTwice = page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        let first: PointerEvent;
        // `capture` on the window records the tap before the button's own handlers run, so `first`
        // is set before the alert can open.
        addEventListener('click', (tap) => (first = tap), { capture: true, once: true });
        // The copy has the position of the first tap, but a new event gets the current time. An
        // own property hides the read-only `timeStamp`: if the first tap was at 1000, the second
        // claims 1200, even if the alert needed 450 ms to appear.
        const tapAgain = () => {
          // a busy phone reports the second tap late
          const second = Object.defineProperty(new PointerEvent('click', first), 'timeStamp', { value: first.timeStamp + 200 });
          // Goes to the element that is now at this point, which may belong to the alert, just as
          // with a real finger.
          document.elementFromPoint(first.clientX, first.clientY)!.dispatchEvent(second);
          resolve();
        };
        addEventListener('ionAlertDidPresent', tapAgain, { once: true });
      }),
  );
  await choice.tap();
  await tappedTwice;
  // long enough for the alert to fade out, if it were closing
  await page.waitForTimeout(500);
  await expect(page.getByRole('alertdialog')).toBeVisible();
});

test('a double click on "Remove" removes only one row', { tag: '@desktop' }, async ({ page }) => {
  await openAs(page);
  const orders = await findOrders(page, 'statuses=CREATED');
  // More than one service is needed, so that the second click could hit the row that moves up.
  const order = orders.find(({ services_break_up }) => services_break_up.length > 1);
  await openWith(page, '/order-details', { order });
  await press(page, 'Options');
  await press(page, 'Edit order');
  // The count is taken once the second row is there, not while the list is still empty.
  await rows(page).nth(1).waitFor();
  const count = await rows(page).count();
  await rows(page).first().getByRole('button', { name: 'Remove' }).dblclick();
  await expect(rows(page)).toHaveCount(count - 1);
});

test('Back asks no question about a change that is being saved', async ({ page }) => {
  await openAs(page);
  // Cuts off the milliseconds and the `Z`: `2026-01-05T06:00:00.000Z` becomes
  // `2026-01-05T06:00:00`.
  const expense_date = new Date().toISOString().slice(0, 19);
  await send(page, 'POST', 'oms/expense', { garage_id: 1, expense_head: 'TOWING', expense_date, amount: 100 });
  await page.goto('/tabs/finance');
  await page.locator('app-expense-list').getByRole('button', { name: 'TOWING' }).click();
  await page.getByLabel('Comment').fill('For the waiting room');
  // the stored expense is loaded first
  await failNext(page, { method: 'GET', path: 'oms/expense/v3', delay_ms: 1500 });
  await press(page, 'Update expense');
  await page.goBack();
  await expect(page.getByText('Expense updated successfully')).toBeVisible();
  // Checked after the success message, when a question raised during the save would have had time
  // to appear.
  await expect(page.getByText('Changes not saved')).toHaveCount(0);
});

test('after answering a question while its menu fades out, the page is accessible again, also for screen readers', async ({ page }) => {
  await openAs(page, people.anita);
  // Makes sure that the list has an audit to open.
  await send(page, 'POST', 'oms/stock_audit', { garage_id: 1, status: 'DRAFT', is_partial: true });
  await page.goto('/tabs/private/stock-audit');
  await page.getByRole('button', { name: 'View' }).first().click();
  await press(page, 'Options');
  await press(page, 'Generate / download CSV report');
  // The alert is answered while the menu behind it may still be fading out. Ionic hides the page
  // from screen readers while something lies over it, and has to undo this although the two
  // overlap.
  await press(page, 'OK');
  // found by its role, and so not hidden from screen readers
  await press(page, 'Options');
});

test('the user can go on to later months while the next one loads', async ({ page }) => {
  await openAs(page, people.anita, '/appointments');
  await press(page, 'Calendar');
  const day = page.locator('.month b');
  const today = await day.innerText();
  const next = page.getByRole('button', { name: 'Next month' });
  await expect(next).toBeVisible();
  // Requests that are still running would otherwise use up the delays meant for the three months.
  await page.waitForLoadState('networkidle');
  await failNext(page, { method: 'GET', path: 'oms/appointment', delay_ms: 2000, times: 3 });
  // `force`, because a user also taps while something covers the button
  for (let taps = 0; taps < 3; taps++) await next.click({ force: true });
  // Three months forward and three back must end where it began. If the two later taps had been
  // ignored during the loading, the calendar would end two months early.
  for (let taps = 0; taps < 3; taps++) await press(page, 'Previous month');
  await expect(day).toHaveText(today);
});

test('right after choosing a country and typing the number, a tap reaches the button behind the closed list', async ({ page }) => {
  // Overrides the setting of the other tests in this file, so the list appears and disappears
  // without an animation.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.goto('/');
  await press(page, 'Get started');
  const next = page.getByRole('button', { name: 'Next' });
  const { x, y, width, height } = (await next.boundingBox())!;
  const buttonCenter = [x + width / 2, y + height / 2] as const;
  await page.getByRole('button', { name: 'Country' }).click();
  // Tells whether a country of the open list lies over the middle of the Next button. Only then
  // does the following tap choose a country at the very point where the button is waiting behind
  // the list.
  const isOnCountry = () => page.evaluate(([left, top]) => !!document.elementFromPoint(left, top)?.closest('ion-radio'), buttonCenter);
  await expect.poll(isOnCountry).toBe(true);
  await page.touchscreen.tap(...buttonCenter);
  await page.getByLabel('Mobile number').fill('612345678');
  await next.tap();
  await expect(page.getByLabel('Enter verification code')).toBeVisible();
});
