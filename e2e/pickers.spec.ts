/*
 * Works through the dialogs in which parts and services are picked for a new order, up to the rows
 * they leave in the cart. Both tests start from a customer found by number plate. They check that
 * a selection outlives new searches, failed requests and accidental closing, and that it reaches
 * the cart only with "Choose". The dialog's locators are evaluated at each use, so they also fit
 * when it is opened again.
 */
import { dialog, expect, failNext, openAs, people, press, test, waitForLateResponse } from './support/test';

test('parts are searched, selected with a quantity and added to the order, despite failures', async ({ page }) => {
  await openAs(page, people.anita, '/create-customer');
  await page.getByRole('searchbox').fill('KA01');
  await page.getByRole('button', { name: 'KA01' }).first().click();
  await press(page, 'Next');
  await press(page, 'Add part');

  const picker = dialog(page);
  const search = picker.getByRole('searchbox');
  const parts = picker.locator('tbody tr');
  const tick = (text: string | RegExp) => parts.filter({ hasText: text }).first().getByRole('checkbox').click();
  const header = picker.locator('app-picker-header');

  // the response to the first search arrives after the one to the second
  await failNext(page, { method: 'GET', path: 'oms/part/v3', delay_ms: 2000 });
  // Both waits start before the typing, or a quick request could be missed. They are awaited
  // further down.
  const late = page.waitForResponse(/part_name=brake/);
  const requested = page.waitForRequest(/part_name=brake/);
  await search.fill('brake');
  // The second search must not begin before the first request is on its way, otherwise there might
  // be no late response to test.
  await requested;
  await search.fill('wiper');
  await expect(parts.first()).toContainText('Wiper');
  // Only after the late response has arrived does the absence of brake discs prove that it was
  // ignored.
  await waitForLateResponse(page, late);
  await expect(parts.filter({ hasText: 'Brake disc' })).toHaveCount(0);

  // The number in brackets is the stock. The pattern accepts (7) or (10), but not (0).
  const available = parts.filter({ hasText: /\([1-9]\d*\)/ }).first();
  // The bold text starts with the part number, which identifies this part in later searches and in
  // the cart.
  const [number] = (await available.locator('b').textContent())!.trim().split(' ') as [string];
  await available.getByRole('button', { name: 'Quantity' }).click();
  const quantity = available.getByLabel('Quantity');
  await expect(quantity).toBeFocused();
  await quantity.fill('5000');
  await press(page, 'Choose');
  await expect(page.getByText('Required stock quantity exceeds the available stock')).toBeVisible();
  // Refusing the excess keeps the part selected with a quantity of 1 and leaves the dialog open.
  await press(page, 'Cancel');
  await expect(quantity).toHaveValue('1');
  await expect(page.getByRole('alertdialog')).toHaveCount(0);

  await search.fill('');
  // A part without stock is added only after a confirmation: the count in the header stays at 1
  // after Cancel and rises to 2 after Yes.
  await tick('(0)');
  await expect(page.getByText('Part is out of stock')).toBeVisible();
  await press(page, 'Cancel');
  await expect(header).toContainText('1');
  await tick('(0)');
  await press(page, 'Yes');
  await expect(header).toContainText('2');

  await failNext(page, { method: 'GET', path: 'oms/part/v3', status: 500 });
  await search.fill(number);
  await press(page, 'Try again');
  // The rows come from a new response, so the tick shows that the selection is kept apart from the
  // list.
  await expect(parts.filter({ hasText: number }).getByRole('checkbox')).toBeChecked();
  await press(page, 'Choose');

  const rows = page.locator('app-cart-row');
  await expect(rows).toHaveCount(2);
  await press(page, 'Add part');
  // The first part in stock may be the one already in the cart, so the second is taken to get a
  // real change.
  const other = parts.filter({ hasText: /\([1-9]\d*\)/ }).nth(1);
  await other.locator('b').click();
  await expect(other.getByRole('checkbox')).toBeChecked();
  // closing the dialog by mistake doesn't lose the selection
  await press(page, 'Close');
  await press(page, 'Cancel');
  await expect(other.getByRole('checkbox')).toBeChecked();
  // The browser's back button has to ask the same question as Close. Yes drops the new part, so
  // the cart keeps its 2 rows.
  await page.goBack();
  await press(page, 'Yes');
  await expect(picker).toHaveCount(0);
  await expect(rows).toHaveCount(2);

  // the dialog closes after the user has confirmed a quantity above the stock
  await press(page, 'Add part');
  await search.fill(number);
  // waits for the response, because it renders the rows again
  await expect(parts).toHaveCount(1);
  const chosen = parts.getByLabel('Quantity');
  await expect(chosen).toHaveValue('1');
  await chosen.fill('5000');
  await press(page, 'Choose');
  await press(page, 'Yes');
  await expect(picker).toHaveCount(0);
  // The dialog started with the cart's quantity of 1, and the new one replaces it instead of being
  // added, which would give 5001.
  await expect(rows.filter({ hasText: number }).getByLabel('Qty')).toHaveValue('5000');

  // without a changed selection, the dialog closes without a question
  await press(page, 'Add service');
  const service = picker.getByRole('checkbox').first();
  await service.click();
  await page.keyboard.press('Escape');
  await press(page, 'Cancel');
  // The second click takes back the first, so the selection is the original one and Close needs no
  // confirmation.
  await service.click();
  await press(page, 'Close');
  await expect(picker).toHaveCount(0);
});

test("a part or service that isn't in the catalogue can be created in the dialog, and is selected then", async ({ page }) => {
  await openAs(page, people.anita, '/create-customer');
  await page.getByRole('searchbox').fill('KA01');
  await page.getByRole('button', { name: 'KA01' }).first().click();
  await press(page, 'Next');

  await press(page, 'Add part');
  await dialog(page).getByRole('searchbox').fill('Roof box');
  await expect(dialog(page).getByText('No parts found')).toBeVisible();
  await press(page, 'Add new part');
  await expect(dialog(page).getByLabel('Part name')).toHaveValue('Roof box');
  // Despite the double click only one part may be created. Two rows with this name would make the
  // check of the tick below fail.
  await dialog(page).getByRole('button', { name: 'Add part', exact: true }).dblclick();
  const part = dialog(page).locator('tbody tr', { hasText: 'Roof box' });
  await expect(part.getByRole('checkbox')).toBeChecked();
  await press(page, 'Choose');

  await press(page, 'Add service');
  await press(page, 'Add new service');
  await dialog(page).getByLabel('Service name').fill('Roof box fitting');
  await dialog(page).getByRole('button', { name: 'Add service', exact: true }).dblclick();
  await expect(dialog(page).getByRole('checkbox', { name: 'Roof box fitting' })).toBeChecked();
  await press(page, 'Choose');
  // One part and one service. Both had been ticked automatically, so "Choose" was enough to add
  // them.
  await expect(page.locator('app-cart-row')).toHaveCount(2);
});
