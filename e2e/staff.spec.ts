/*
 * Follows staff members from their creation by the owner to their own sign-in, and checks that
 * roles, a changed number and a deactivation take effect for them. The first test uses a garage of
 * its own with a single owner, which the check for the last owner depends on. The second one needs
 * two sessions at the same time, so the owner works in a separate browser context while the
 * employee's page stays signed in.
 */
import type { Page } from '@playwright/test';
import type { Person } from '../local-backend/sample/people';
import { registerGarage } from './support/session';
import { expect, field, loseAnswer, openAs, people, press, reload, seen, signIn, test } from './support/test';

/**
 * The people made here belong to no garage at first. They become an owner through registerGarage
 * or a staff member through the form.
 */
const person = (display_name: string, mobile_number: string): Person => ({
  display_name,
  mobile_number,
  country_phone_code: '91',
  garages: [],
});
const leela = person('Leela Rao', '9000000010');
const meera = person('Meera Nair', '9000000011');

const card = (page: Page, { display_name }: Person) => seen(page, '.vm-card').filter({ hasText: display_name });

test('a new owner adds an adviser, who can open only what the owner allows', async ({ page, pageErrors }) => {
  test.slow();
  await registerGarage(page.context(), 'Rao & Sons #1', leela);
  await openAs(page, leela, '/tabs/menu-screen');
  await page.getByText('My garage').click();
  await page.getByText('Staff').click();
  await expect(card(page, leela)).toContainText('Owner');
  await press(page, 'Add staff member');

  await field(page, 'First name').fill('Meera');
  await field(page, 'Last name').fill('Nair');
  // The number is entered with a leading zero, which has to be dropped: the chat link further
  // below expects the country code followed by the bare number.
  await field(page, 'Mobile number').fill(`0${meera.mobile_number}`);
  await press(page, 'Create user');
  await expect(page.getByText('Please select at least one role to proceed.')).toBeVisible();
  await seen(page, '[data-field=roles]').click();
  await press(page, 'Save');
  // The match is exact, because the message of the form, which ends in "to proceed", contains the
  // same words.
  await expect(page.getByText('Please select at least one role', { exact: true })).toBeVisible();
  await page.getByRole('checkbox', { name: 'Order: Edit' }).click();
  // Editing orders includes viewing and creating them, so these two boxes are locked and appear in
  // the summary although nobody has clicked them.
  for (const step of ['View', 'Create']) await expect(page.getByRole('checkbox', { name: `Order: ${step}` })).toBeDisabled();
  await page.getByRole('checkbox', { name: 'Customers and vehicles' }).click();
  // the second click must not reach the button "Create user" below
  await page.getByRole('button', { name: 'Save', exact: true }).dblclick();
  await expect(page.getByText('View orders, Create orders, Edit orders, Customers and vehicles')).toBeVisible();
  await field(page, 'Maximum discount').fill('101');
  await press(page, 'Create user');
  await expect(page.getByText("A discount can't be above 100 %.")).toBeVisible();
  await field(page, 'Maximum discount').fill('10');
  await press(page, 'Generate passcode');
  await expect(field(page, 'Passcode')).toHaveValue(/^\w{6}$/);
  // The unfinished form has to survive a reload with its entries.
  await reload(page, '"pass_code":"');
  await expect(field(page, 'First name')).toHaveValue('Meera');

  // The user is created, but the response is lost. Neither the repetition nor its double click may
  // add a second one, which the single card in the list confirms.
  await loseAnswer(page, '**/api/users/');
  await press(page, 'Create user');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await page.getByRole('button', { name: 'Create user' }).dblclick();
  await expect(page.getByText('User created successfully')).toBeVisible();
  await page.getByText('Staff').filter({ visible: true }).click();
  await expect(card(page, meera)).toHaveCount(1);

  // The route is set on the context, because the chat opens in a new window that a route of this
  // page wouldn't cover. The empty answer keeps the test independent of the real service.
  await page.context().route('https://api.whatsapp.com/**', (route) => route.fulfill({ body: '' }));
  const chat = page.waitForEvent('popup');
  await card(page, meera).getByRole('button', { name: 'WhatsApp' }).click();
  const { searchParams } = new URL((await chat).url());
  expect(searchParams.get('phone')).toBe(`91${meera.mobile_number}`);
  // The garage name contains & and #, which would cut the text off if the link didn't encode them.
  expect(searchParams.get('text')).toContain('to join Rao & Sons #1 via Velmora');

  await card(page, leela).getByText(leela.display_name).click();
  await seen(page, '[data-field=roles]').click();
  await page.getByRole('checkbox', { name: 'Owner', exact: true }).click();
  // Another role is selected in place of the owner role. Without it, the form would complain about
  // the missing role and never get to the check for the last owner.
  await page.getByRole('checkbox', { name: 'Payments' }).click();
  await press(page, 'Save');
  await press(page, 'Update user');
  await expect(page.getByText('A garage needs at least one owner')).toBeVisible();

  await openAs(page, meera, '/garage-users');
  // The address of the staff list was opened directly, but without the permission the user ends up
  // on the dashboard.
  await expect(page).toHaveURL(/tabs\/dashboard$/);
  await expect(page.locator('ion-tab-button')).toHaveText(['Home', 'More']);
  await page.getByRole('tab', { name: 'More' }).click();
  await page.getByText('My garage').click();
  await page.getByText('Staff').filter({ visible: true }).click();
  await expect(page.getByText('You have no access. Please ask your garage owner.')).toBeVisible();
  await page.goto('/tabs/dashboard');
  await page.getByText('Create order').click();
  await expect(page).toHaveURL(/create-customer/);
});

test('the owner corrects a mobile number, which signs the old device out, and deactivates a user, who is told so', async ({
  page,
  browser,
}) => {
  test.slow();
  const { deepak } = people;
  // A copy is changed, since the people are shared with other tests.
  const renumbered = { ...deepak, mobile_number: '9000000012' };
  // Sessions belong to a browser context, so a second page in the same context would replace the
  // employee's sign-in with the owner's.
  const owner = await (await browser.newContext()).newPage();
  // Opens the employee's form, applies one change and waits for the confirmation, so that the
  // employee's page isn't reloaded before the change is stored. The card is found by name, which
  // stays the same when the number changes.
  const edit = async (change: () => Promise<void>) => {
    await owner.goto('/garage-users');
    await card(owner, deepak).getByText(deepak.display_name).click();
    await change();
    await press(owner, 'Update user');
    await expect(owner.getByText('User updated successfully')).toBeVisible();
  };
  await openAs(page, deepak);
  await expect(page).toHaveURL(/job-board/);
  await openAs(owner, people.anita);
  await edit(() => field(owner, 'Mobile number').fill(renumbered.mobile_number));
  // The employee's device learns about the change when it contacts the backend again, which the
  // reload brings about.
  await page.reload();
  await expect(page.getByText('Your garage has signed this device out. Please sign in again.')).toBeVisible();
  await signIn(page, renumbered);
  await expect(page).toHaveURL(/job-board/);

  await edit(() => owner.getByRole('switch', { name: 'Active' }).filter({ visible: true }).click());
  await page.reload();
  await expect(page.getByText('This user is inactive!')).toBeVisible();
  await signIn(page, renumbered);
  // The inactive user still receives a code and can enter it, but the sign-in finds no garage for
  // them.
  await expect(page.getByText(`${renumbered.mobile_number} doesn't belong to a garage yet.`)).toBeVisible();
  // This context was opened by the test itself, so the test also closes it.
  await owner.context().close();
});
