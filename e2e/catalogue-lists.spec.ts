import { dialog, expect, failNext, field, openAs, people, press, seen, test, waitForLateResponse } from './support/test';

test('services and parts are searched, edited in the list and assigned to categories', async ({ page }) => {
  await openAs(page, people.anita, '/my-garage');
  await page.getByRole('button', { name: 'Services and parts', exact: true }).click();
  const list = page.locator('app-master-list');
  const rows = list.locator('.vm-card');
  const tab = (name: string) => list.locator('ion-segment-button', { hasText: name });
  const total = tab('Parts').locator('.vm-chip');
  const all = (await total.textContent())!;
  await tab('Parts').click();

  // two characters don't start a search. The response for "oil" arrives after the one for the next search
  const search = list.getByRole('searchbox');
  await search.fill('oi');
  await failNext(page, { method: 'GET', path: 'oms/part/v3', delay_ms: 1500 });
  const late = page.waitForResponse(/part_name=oil/);
  const requested = page.waitForRequest(/part_name=oil/);
  await search.fill('oil');
  await requested;
  await search.fill('wiper');
  await expect(rows.first()).toContainText('Wiper');
  await waitForLateResponse(page, late);
  await expect(rows.filter({ hasText: /oil/i })).toHaveCount(0);
  await expect(total).not.toHaveText(all);
  await search.fill('');
  await expect(total).toHaveText(all);

  await press(page, 'Load more');
  const edited = rows.nth(150);
  const name = await edited.locator('h2').textContent();
  await edited.getByRole('button', { name: 'Edit' }).click();
  await page.getByRole('textbox', { name: 'Selling price' }).fill('777');
  await press(page, 'Save');
  await expect(edited).toContainText('777');
  await expect(edited.locator('h2')).toHaveText(name!);
  await expect(edited).toBeInViewport();

  // adding a service doesn't change the scroll position of the list
  await tab('Services').click();
  const service = rows.nth(40);
  await service.scrollIntoViewIfNeeded();
  await list.getByRole('button', { name: 'Service', exact: true }).click();
  await page.getByLabel('Service name').fill('Underbody wax');
  await press(page, 'Add service');
  await expect(page.getByText('Service created successfully')).toBeVisible();
  await expect(service).toBeInViewport();
  await tab('Parts').click();

  await press(page, 'Options');
  await press(page, 'Manage category');
  const tree = seen(page, 'app-category-tree');
  const categories = tree.locator('.vm-branch');
  const own = (category: string) => categories.filter({ hasText: category });
  await press(page, 'Create category');
  const create = page.locator('ion-footer').getByRole('button', { name: 'Create category' });
  await create.click();
  await expect(page.getByText('Please enter category name to continue')).toBeVisible();
  await page.getByLabel('Category name').fill('Hybrid drive');
  await failNext(page, { method: 'POST', path: 'oms/component_category/v1', status: 500 });
  await create.click();
  await expect(page.getByLabel('Category name')).toHaveValue('Hybrid drive');
  await create.dblclick();
  await expect(own('Hybrid drive')).toHaveCount(1);

  await press(page, 'Create category');
  await page.getByLabel('Category name').fill('Drive battery');
  await page.getByText('Top-level category').click();
  await create.click();
  await expect(page.getByText('Please select category parent to continue')).toBeVisible();
  await page.getByRole('button', { name: 'Select parent category' }).click();
  await dialog(page).getByRole('button', { name: 'Hybrid drive' }).click();
  await press(page, 'Apply');
  await create.click();
  await expect(own('Hybrid drive').getByRole('button', { name: 'Delete' })).toHaveCount(0);

  await press(page, 'Back');
  await list.getByRole('button', { name: 'Part', exact: true }).click();
  await page.getByRole('button', { name: 'Category' }).filter({ visible: true }).click();
  await press(page, 'Apply');
  await expect(page.getByText('Please select category to continue')).toBeVisible();
  await dialog(page).getByRole('button', { name: 'Hybrid drive' }).click();
  await dialog(page).getByRole('button', { name: 'Drive battery' }).click();
  await press(page, 'Apply');
  await expect(page.getByRole('button', { name: 'Category' }).filter({ visible: true })).toContainText('Drive battery');
});

test('a changed price is shown in the list at once, and in the history with the name of the user', async ({ page }) => {
  await openAs(page, people.anita, '/my-garage');
  await page.getByRole('button', { name: 'Services and parts', exact: true }).click();
  const list = seen(page, 'app-master-list');
  await list.locator('ion-segment-button', { hasText: 'Parts' }).click();
  const row = list.locator('.vm-card, tbody tr').filter({ hasText: 'Coolant' }).first();
  await row.getByRole('button', { name: 'Edit' }).click();
  const price = field(page, 'Selling price');
  await expect(price).toHaveValue('340');
  await price.fill('365');
  await press(page, 'Save');
  await expect(row).toContainText('₹365');
  await row.getByRole('button', { name: 'History' }).click();
  const cards = page.locator('app-header:has-text("Change history") + ion-content ion-card');
  await expect(cards.first()).toContainText(/By Anita Desai On .*Price : 340 ----> 365/s);
  await expect(cards.last()).toContainText('Part name : N/A ----> Coolant');
});
