/*
 * Checks that the desktop layout can be worked with the keyboard: a whole order from creation to
 * payment, the choice of a vehicle's make and model, and the effect of Escape and Enter on
 * dialogs. Keys go to whatever has the focus, so the tests wait for the expected focus or content
 * before typing; otherwise a key could reach the previous page or dialog. All tests carry the
 * desktop tag.
 */
import { orderWithoutAppointment } from './support/orders';
import { dialog, expect, openAs, people, press, says, seen, send, test } from './support/test';

test(
  'on a desktop, an order for an existing vehicle is created, billed and paid with the keyboard and at most twelve clicks',
  { tag: '@desktop' },
  async ({ page }) => {
    test.slow();
    await openAs(page, people.anita);
    const { customer_id, user_vehicle_info_response: car } = await orderWithoutAppointment(page);
    const { reg_number } = car!;
    // with a tax number, the form shows more fields, which Enter also has to pass
    await send(page, 'PUT', `customer/customer/${customer_id}`, { gst: '29ABCDE1234F1Z5' });
    // Counted by click and openOrder. The path below uses exactly twelve: four to create the
    // order, six from opening it to the invoice, and two for the payment, so one more click makes
    // the test fail.
    let clicks = 0;
    const click = async (name: string) => {
      const button = page.getByRole('button', { name }).filter({ visible: true });
      // Waits until a single button matches, for instance while one page replaces another.
      await expect(button).toHaveCount(1);
      await button.click();
      clicks++;
    };
    const openOrder = async () => {
      await seen(page, 'app-order-card').filter({ hasText: reg_number! }).first().getByRole('button').first().click();
      clicks++;
    };
    const answer = async () => {
      // Enter would do something else if it were pressed before the alert has moved the focus to
      // "Yes".
      await expect(page.locator('ion-alert').getByRole('button', { name: 'Yes', exact: true })).toBeFocused();
      await page.keyboard.press('Enter');
    };

    await click('Create order');
    await expect(page.getByPlaceholder('VIN/license plate no.')).toBeFocused();
    await page.keyboard.type(reg_number!);
    await page.keyboard.press('Enter');
    await says(page, 'Personal details');
    // Enter moves from field to field, and after the last one to the next page
    await expect(async () => {
      await page.keyboard.press('Enter');
      await expect(page).toHaveURL(/create-repair-order/, { timeout: 500 });
    }).toPass();

    await click('Add service');
    const search = dialog(page).getByRole('searchbox');
    await expect(search).toBeFocused();
    await page.keyboard.type('alignment');
    // In the search field, Enter ticks the service that was found instead of closing the dialog.
    await page.keyboard.press('Enter');
    await expect(page.getByRole('checkbox', { name: 'Wheel alignment' })).toBeChecked();
    // Goes one step back from the search field, to a button on which Enter closes the dialog.
    await page.keyboard.press('Shift+Tab');
    await page.keyboard.press('Enter');
    await expect(dialog(page)).toHaveCount(0);
    await click('Continue');
    await click('Create repair order');
    await says(page, 'Order created successfully');

    await openOrder();
    await click('In progress');
    await answer();
    await click('Vehicle ready');
    await answer();
    await click('Prepare invoice');
    await click('Preview invoice');
    await click('Create invoice');
    await says(page, 'Set reminder for next service');
    // Dismisses the reminder without a click, which would exceed the limit of twelve.
    await page.keyboard.press('Escape');
    await openOrder();
    await click('Add payment');
    await expect(page.getByLabel('Amount')).toBeFocused();
    // through amount, reference number and date
    for (let field = 0; field < 3; field++) await page.keyboard.press('Enter');
    await says(page, 'Payment added successfully');
    expect(clicks).toBeLessThanOrEqual(12);
  },
);

test(
  "after choosing a new vehicle's make and model with the keyboard, Enter moves to the next field",
  { tag: '@desktop' },
  async ({ page }) => {
    await openAs(page, people.anita, '/create-customer');
    await page.getByRole('searchbox').fill('KA01ZZ9999');
    await press(page, 'Add new vehicle');
    await page.getByRole('button', { name: 'Make' }).press('Enter');
    const search = dialog(page).getByRole('searchbox');
    // Choosing the make opens the list of models by itself, so the loop runs through two dialogs
    // without a click between them.
    for (const [name, offered] of [
      ['hyundai', 'Hyundai'],
      ['i20 petrol', 'Hyundai i20 Petrol'],
    ] as const) {
      // Shows that the list of this round has replaced the previous one. Without this check, the
      // model could be typed into the dialog of the makes.
      await expect(dialog(page).getByText(offered, { exact: true })).toBeVisible();
      await expect(search).toBeFocused();
      await page.keyboard.type(name);
      await page.keyboard.press('Enter');
    }
    await expect(page.getByLabel('Odometer')).toBeFocused();
    // Enter still opens the list of a focused button
    await page.getByRole('button', { name: 'Model' }).press('Enter');
    await expect(search).toBeFocused();
  },
);

test("Escape closes a dialog but never leaves the page, and Enter doesn't confirm a logout", { tag: '@desktop' }, async ({ page }) => {
  await openAs(page, people.anita, '/create-customer');
  await page.getByRole('searchbox').fill('KA01ZZ9999');
  await press(page, 'Add new vehicle');
  await page.getByRole('button', { name: 'Make' }).click();
  const search = dialog(page).getByRole('searchbox');
  await expect(search).toBeFocused();
  await page.keyboard.type('hyundai');
  await page.keyboard.press('Enter');
  // The dialog of the models has to be open first, or Escape would close the one for the make.
  await expect(dialog(page).getByText('Hyundai i20 Petrol')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(dialog(page)).toHaveCount(0);
  // With no dialog left, a second Escape must have no effect: the form is still there and keeps
  // the chosen make.
  await page.keyboard.press('Escape');
  await expect(page.getByRole('button', { name: 'Make' })).toContainText('Hyundai');

  await page.goto('/tabs/menu-screen');
  await page.getByText('Log out').click();
  // The focus is on "Cancel", so a hasty Enter closes the alert and the user stays logged in.
  await expect(page.locator('ion-alert').getByRole('button', { name: 'Cancel' })).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await expect(page.getByText('Log out')).toBeVisible();
});
