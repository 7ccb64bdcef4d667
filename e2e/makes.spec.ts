import type { Page } from '@playwright/test';
import { dialog, expect, failNext, openAs, people, press, seen, test } from './support/test';

const rows = (page: Page) => seen(page, 'ion-item');

test('a garage adds a model to a make and corrects it', async ({ page }) => {
  await openAs(page, people.anita, '/preferences');
  await page.getByText('Vehicle makes and models').click();
  await press(page, 'Close');
  await press(page, 'Create vehicle model');
  await expect(page.getByText('Please select brand')).toHaveCount(2);
  await page.locator('button.vm-pick', { hasText: 'Choose make' }).click();
  await dialog(page).getByRole('searchbox').fill('Kaveri');
  await expect(dialog(page).getByRole('radio')).toHaveText(['Other']);
  await dialog(page).getByRole('searchbox').fill('');
  await dialog(page).getByRole('radio', { name: 'Tata' }).click();
  await expect(rows(page).filter({ hasText: 'Tata' }).first()).toBeVisible();
  await expect(page.getByRole('button', { name: 'Edit', exact: true }).filter({ visible: true })).toHaveCount(0);

  await press(page, 'Create vehicle model');
  await dialog(page).getByLabel('Model name').fill('Avinya & Co');
  await dialog(page).locator('ion-select').first().click();
  await page.getByRole('radio', { name: 'Electric' }).click();
  await dialog(page).locator('ion-select').nth(1).click();
  await page.getByRole('radio', { name: 'SUV' }).click();
  await dialog(page).getByRole('button', { name: 'Save' }).dblclick();
  const ownModel = rows(page).filter({ hasText: 'Tata Avinya & Co Electric' });
  await expect(ownModel).toHaveCount(1);

  // after the browser unloaded the page, the make is still selected. The vehicle class keeps its stored value, although its list fails to
  // load
  await page.reload();
  await failNext(page, { method: 'GET', path: 'user/vehicle/class/all', status: 500 });
  await ownModel.getByRole('button', { name: 'Edit' }).click();
  const name = dialog(page).getByLabel('Model name');
  await name.fill(' ');
  await press(page, 'Update');
  await expect(page.getByText('Model name should not be empty')).toBeVisible();
  await name.fill('Avinya');
  await press(page, 'Update');
  await rows(page).filter({ hasText: 'Tata Avinya Electric' }).getByRole('button', { name: 'Edit' }).click();
  await expect(dialog(page).locator('ion-select').nth(1)).toContainText('SUV');
});

test('a garage manages its list of part manufacturers', async ({ page }) => {
  await openAs(page, people.anita, '/preferences');
  await page.getByText('Part manufacturers').click();
  const names = dialog(page).getByRole('radio');
  await expect(names).toHaveCount(5);
  await press(page, 'New');
  await press(page, 'Add');
  await expect(page.getByText('Manufacturer name is required')).toBeVisible();
  await dialog(page).getByLabel('Name').fill('Tunga "Seals" & Co');
  await dialog(page).getByRole('button', { name: 'Add' }).dblclick();
  await expect(names).toHaveCount(6);

  const row = (name: string) => page.locator('.vm-options > *', { hasText: name });
  const field = page.getByRole('textbox', { name: 'Edit manufacturers' });
  await row('Nandi Brakes').getByRole('button', { name: 'Edit' }).click();
  await field.fill(' ');
  await press(page, 'Save');
  await expect(page.getByText('Please enter manufacturer name')).toBeVisible();
  await row('Tunga').getByRole('button', { name: 'Edit' }).click();
  await expect(field).toHaveValue('Tunga "Seals" & Co');
  await field.fill('Tunga Seals');
  await failNext(page, { method: 'PUT', path: 'oms/manufacturer/:id', status: 500 });
  await press(page, 'Save');
  await expect(page.getByText('Something went wrong')).toBeVisible();
  await expect(row('Tunga "Seals" & Co')).toBeVisible();
  await press(page, 'Save');
  await expect(page.getByText('Manufacturer updated successfully')).toBeVisible();
  await dialog(page).getByRole('searchbox').fill('TUNGA');
  await expect(names).toHaveText(['Tunga Seals']);
  await names.click();
  await expect(dialog(page)).toHaveCount(0);
});
