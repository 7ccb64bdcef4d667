/*
 * Takes users through the sign-in by a code, with the interruptions that may occur on the way: a
 * reload, a wrong code, a failed request, a change of user and an expired session. The code is
 * read with lastCode, which makes sense only after the app has requested one. Tests that are about
 * a later stage start from a stored session instead of signing in through the form.
 */
import arabic from '#texts/ar' with { type: 'json' };
import { storeSession } from './support/session';
import { expect, failNext, lastCode, openAs, people, press, requestCode, signIn, test } from './support/test';

test('the user signs in with the code from the message, and stays signed in after a reload', async ({ page }) => {
  await signIn(page, people.anita);
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible();
  await page.reload();
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible();
});

test('the sign-in continues after a reload, a wrong code and a failed request', async ({ page }) => {
  await requestCode(page, people.anita);
  await page.reload();
  await expect(page.getByLabel('Mobile number')).toHaveValue(people.anita.mobile_number);
  const code = await lastCode(page.request, people.anita);
  const field = page.getByLabel('Enter verification code');
  // The wrong code has to differ from the real one, so 4321 is used if the real code happens to be
  // 1234.
  await field.fill(code === '1234' ? '4321' : '1234');
  await press(page, 'Submit');
  await expect(page.getByText('Invalid OTP, please enter a valid OTP')).toBeVisible();
  await field.fill(code);
  // The code is right this time, but the request for the user fails after it. The second submit
  // sends the same code again, so the failure must not force the user to request a new one.
  await failNext(page, { method: 'GET', path: 'customer/garage/user', status: 500 });
  await press(page, 'Submit');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  await press(page, 'Submit');
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible();
});

test('the next user who signs in sees the app in their own language', async ({ page }) => {
  await storeSession(page.context(), people.abdullah, 'ar');
  await page.goto('/tabs/menu-screen');
  await page.locator('ion-item', { hasText: arabic['Log out'] }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: arabic['Log out'] }).click();
  await page.getByRole('button', { name: arabic.Country }).click();
  await page.getByRole('radio', { name: '(+91)' }).click();
  // The number is typed with Arabic digits, a country prefix and spaces. The code read below
  // belongs to the same person as in the other tests, so the app has to normalise this input.
  await page.getByLabel(arabic['Mobile number']).fill('+٩١ ٩٨٤٥ ٠٢٢ ٣٣٤');
  // The wait starts before the click, so that a quick response isn't missed. The code can be read
  // only after this response.
  const sent = page.waitForResponse('**/api/auth/g/otp');
  await press(page, arabic.Next);
  await sent;
  await page.getByLabel(arabic['Enter verification code']).fill(await lastCode(page.request, people.anita));
  await press(page, arabic.Submit);
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible();
  // The previous user's Arabic layout ran from right to left, and this must not outlast their
  // session.
  await expect(page.locator('html')).toHaveAttribute('dir', 'ltr');
});

test('an expired session leads to the sign-in', async ({ page }) => {
  await openAs(page, people.anita);
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible();
  await page.request.post('/api/_test/expire');
  await page.goto('/');
  await expect(page.getByText('Please log in')).toBeVisible();
  await expect(page.getByLabel('Mobile number')).toBeVisible();
});
