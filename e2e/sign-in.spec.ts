import { expect, lastCode, openAs, people, press, requestCode, signIn, test } from './support/test';

test('the code from the message opens the garage, and the session outlives a reload', async ({ page }) => {
  await signIn(page, people.anita);
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible();
  await page.reload();
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible();
});

test('a wrong code is refused and can be corrected', async ({ page }) => {
  await requestCode(page, people.anita);
  const code = await lastCode(page.request, people.anita);
  const field = page.getByLabel('Enter verification code');
  await field.fill(code === '1234' ? '4321' : '1234');
  await press(page, 'Submit');
  await expect(page.getByText('Invalid OTP, please enter valid otp')).toBeVisible();
  await field.fill(code);
  await press(page, 'Submit');
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible();
});

test('an expired session leads back to the sign-in', async ({ page }) => {
  await openAs(page, people.anita);
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible();
  await page.request.post('/api/_test/expire');
  await page.goto('/');
  await expect(page.getByText('Please Login')).toBeVisible();
  await expect(page.getByLabel('Mobile number')).toBeVisible();
});
