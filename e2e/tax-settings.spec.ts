import type { TaxCategory } from '#backend/lists';
import { answer, dialog, expect, field, openAs, people, press, says, send, test } from './support/test';

test("leaving the tax settings needs a confirmation if a category has no rate or changes aren't saved", async ({ page }) => {
  await openAs(page, people.anita, '/my-garage-settings');
  const taxes = await send<TaxCategory[]>(page, 'GET', 'oms/tax_category?garage_id=1&all=true');
  const { tax_name, tax_component_list } = taxes.find(({ total_value }) => total_value === 18)!;
  const card = page.locator('ion-card').filter({ has: page.getByRole('heading', { name: tax_name, exact: true }) });
  await press(page, 'Edit tax settings');
  for (let count = tax_component_list.length; count; count--) {
    await card.getByRole('button', { name: 'Delete component' }).first().click();
    await answer(page, 'Yes');
    await expect(card.getByRole('button', { name: 'Delete component' })).toHaveCount(count - 1);
  }
  await press(page, 'Back');
  await says(page, `"${tax_name}" has no rate`);
  await answer(page, 'Cancel');
  await expect(card.getByLabel('Tax %')).toBeFocused();
  await page.goBack();
  await answer(page, 'Cancel');
  await card.getByRole('button', { name: 'Add component' }).click();
  await page.getByPlaceholder('Name*').fill('GST');
  await page.getByPlaceholder('Tax % value*').fill('18');
  await answer(page, 'Add');
  await expect(card).toContainText('18 %');

  await field(page, 'Group tax number').fill('G-77');
  await press(page, 'Back');
  await says(page, 'Changes not saved');
  await answer(page, 'Cancel');
  await expect(field(page, 'Group tax number')).toHaveValue('G-77');

  await press(page, 'Add category');
  await dialog(page).getByLabel('Category name').fill(` ${tax_name.toLowerCase()}`);
  await dialog(page).getByLabel('Tax %').fill('5');
  await dialog(page).getByRole('button', { name: 'Save' }).click();
  await says(page, 'This name already exists');
  await dialog(page).getByLabel('Category name').fill('Import');
  await dialog(page).getByRole('button', { name: 'Save' }).click();
  await says(page, 'Tax category created successfully');

  await press(page, 'Save');
  await says(page, 'Garage info updated successfully');
});
