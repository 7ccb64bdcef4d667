/*
 * Checks in the browser that service packages keep the right price from creation to reactivation,
 * and that saving one doesn't undo a colleague's change. The first test takes one package through
 * a reload, a failed save, a new discount, deactivation and activation, and its steps build on the
 * state left by the steps before. The second changes the stored package through the API while its
 * editor is open. The locator helpers search the page anew at each use, so they still work after
 * the editor has been closed and reopened.
 */
import type { Page } from '@playwright/test';
import type { ServicePackage } from '#backend/packages';
import { dialog, expect, failNext, openAs, people, press, reload, send, test } from './support/test';

/**
 * Further dialogs open while the editor is shown, so the first modal is taken to be the editor.
 */
const editor = (page: Page) => page.locator('ion-modal').first();
const price = (page: Page) =>
  editor(page)
    .locator('ion-footer')
    .getByText(/^₹ [\d,]+/);
const card = (page: Page, name: string) => page.locator('.vm-card').filter({ hasText: name });

async function addService(page: Page, index: number) {
  await press(page, 'Add service');
  await dialog(page).getByRole('checkbox').nth(index).click();
  await press(page, 'Choose');
}

test('a package is created, sold at one price, deactivated and activated again', async ({ page }) => {
  await openAs(page, people.anita, '/my-garage');
  await press(page, 'Service packages');
  await press(page, 'Create package');
  await press(page, 'Save');
  await expect(page.getByText('Please select at least one service or part')).toBeVisible();

  await addService(page, 0);
  const row = editor(page).locator('app-item-row').first();
  // Exact, since a label would otherwise also match as part of a longer one. The function is used
  // again after the editor has been reopened.
  const field = (label: string) => row.getByLabel(label, { exact: true });
  await field('Rate').fill('100');
  await field('Qty').fill('2');
  await field('Discount %').fill('10');
  // 2 × 100 less 10 % is 180, and 18 % tax makes it 212.40.
  await expect(row).toContainText('₹ 212.40');
  // While a line has its own discount, the package discount shows the resulting amount, here 10 %
  // of 200, and can't be typed.
  const discount = editor(page).getByLabel('Package discount');
  await expect(discount).toHaveValue('20.00');
  await expect(discount).not.toBeEditable();
  await expect(price(page)).toHaveText('₹ 212.40');

  // phones unload the page while the user is in another app
  await reload(page, '"100"');
  await expect(price(page)).toHaveText('₹ 212.40');

  await editor(page).getByRole('button', { name: 'Package type' }).click();
  await press(page, 'Manage package type');
  await press(page, 'Create package type');
  const name = dialog(page).getByLabel('Name *');
  // Blanks alone don't count as a name.
  await name.fill('   ');
  const saveType = dialog(page).getByRole('button', { name: 'Save' });
  await saveType.click();
  await expect(page.getByText('Please give a valid name')).toBeVisible();
  await name.fill('Seasonal');
  await saveType.click();
  await expect(page.getByText('Type created successfully')).toBeVisible();
  await expect(editor(page).getByRole('button', { name: 'Package type' })).toContainText('Seasonal');

  await editor(page).getByLabel('Package name').fill('Two washes');
  await failNext(page, { method: 'POST', path: 'oms/service_package', status: 500 });
  await press(page, 'Save');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  // The failure was meant for one request, so this attempt gets through. The double click must
  // still leave a single card.
  await editor(page).getByRole('button', { name: 'Save' }).dblclick();
  await expect(page.getByText('Package created successfully.')).toBeVisible();
  await expect(card(page, 'Two washes')).toHaveCount(1);
  await expect(card(page, 'Two washes')).toContainText('₹ 212.40');

  const edit = () => card(page, 'Two washes').getByRole('button', { name: 'Edit details' }).click();
  await edit();
  await expect(price(page)).toHaveText('₹ 212.40');
  await press(page, 'Close');
  await expect(editor(page)).toBeHidden();
  await edit();
  // Without a discount on the line, the package discount can be typed. It is taken off the taxed
  // amount: 200 × 1.18 = 236, and 236 − 36 = 200.
  await field('Discount %').fill('');
  await discount.fill('36');
  await expect(price(page)).toHaveText('₹ 200.00');
  await press(page, 'Close');
  // Closing with changes asks first. Cancel returns to the editor with the input kept, as the
  // price saved next shows.
  await press(page, 'Cancel');
  await press(page, 'Save');
  await expect(card(page, 'Two washes')).toContainText('₹ 200.00');

  await edit();
  await press(page, 'Deactivate');
  await expect(card(page, 'Two washes')).toHaveCount(0);
  await page.getByText('Not active').click();
  await expect(card(page, 'Two washes')).toContainText('Inactive');
  await edit();
  await expect(price(page)).toHaveText('₹ 200.00');
  await press(page, 'Activate');
  await expect(card(page, 'Two washes')).toHaveCount(0);
  // Exact, because "Not active" contains the same word.
  await page.getByText('Active', { exact: true }).click();
  await page.getByRole('searchbox').fill('wash');
  await expect(card(page, 'Two washes')).toBeVisible();
  await expect(page.locator('.vm-card')).toHaveCount(1);
});

test('editing the description of a package keeps the price that a colleague has changed', async ({ page }) => {
  await openAs(page, people.anita, '/garage-packages');
  await card(page, 'Summer check').getByRole('button', { name: 'Edit details' }).click();
  // Waits until the editor shows the old price, so that the colleague's change below comes after
  // loading.
  await expect(price(page)).toHaveText('₹ 3,833.00');
  const list = 'oms/service_package/v1?garage_id=1&package_name=Summer%20check';
  const stored = async () => (await send<{ content: ServicePackage[] }>(page, 'GET', list)).content[0]!;
  const existing = await stored();
  // The first line alone gets dearer: 100 plus 18 % tax is 118, which takes the package from 3,833
  // to 3,951.
  const lines = existing.services_json.map((line, index) => (index ? line : { ...line, unit_price: line.unit_price + 100 }));
  const changes = { garage_id: 1, service_package_name: existing.service_package_name, mrp: 3951, services_json: lines };
  await send(page, 'PUT', `oms/service_package/${existing.service_package_id}`, changes);

  await editor(page).getByLabel('Description').fill('Cold air again');
  // Saving reads the stored package first. If that fails, nothing may be written, so the old
  // description must still be there.
  await failNext(page, { method: 'GET', path: 'oms/service_package/v1', status: 500 });
  await press(page, 'Save');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  expect((await stored()).description).toBe(existing.description);
  await editor(page).getByRole('button', { name: 'Save' }).dblclick();
  await expect(page.getByText('Package updated successfully.')).toBeVisible();
  await expect(card(page, 'Summer check')).toContainText('₹ 3,951.00');
  const { description, services_json } = await stored();
  expect([description, services_json[0]!.unit_price]).toEqual(['Cold air again', lines[0]!.unit_price]);
});
