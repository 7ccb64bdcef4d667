import { expect, failNext, openAs, people, press, test } from './support/test';

test('services and parts are found, and categories are filed in their tree', async ({ page }) => {
  await openAs(page, people.anita, '/my-garage');
  await page.getByRole('button', { name: 'Services and parts', exact: true }).click();
  const list = page.locator('app-master-list');
  const rows = list.locator('.vm-card, tbody tr');
  const total = (segment: string) => list.locator('ion-segment-button', { hasText: segment }).locator('.vm-chip');
  const all = Number(await total('Parts').textContent());
  await list.locator('ion-segment-button', { hasText: 'Parts' }).click();

  // two letters change nothing; the answer to three comes after that to the next word
  const search = list.getByRole('searchbox');
  await search.fill('oi');
  await failNext(page, { method: 'GET', path: 'oms/part/v3', delay_ms: 1500 });
  const late = page.waitForResponse(/part_name=oil&?/);
  const asked = page.waitForRequest(/part_name=oil&?/);
  await search.fill('oil');
  await asked;
  await search.fill('wiper');
  await expect(rows.first()).toContainText('Wiper');
  await late;
  await expect(rows.filter({ hasText: /oil/i })).toHaveCount(0);
  expect(Number(await total('Parts').textContent())).toBeLessThan(all);
  await search.fill('');
  await expect(total('Parts')).toHaveText(String(all));
  await press(page, 'Load More');
  await expect(rows).toHaveCount(200);

  await press(page, 'Options');
  await press(page, 'Manage Category');
  const create = async (name: string, parent?: string) => {
    await press(page, 'Create Category');
    await press(page, 'Create Category');
    await expect(page.getByText('Please enter category name to continue')).toBeVisible();
    await page.getByRole('textbox', { name: 'Category name' }).fill(name);
    if (parent) {
      await page.getByText('Top-level category').click();
      await page.getByRole('button', { name: 'Select Parent Category' }).click();
      await page.locator('ion-modal').getByRole('button', { name: parent, exact: true }).last().click();
      await press(page, 'Apply');
    }
    await press(page, 'Create Category');
    await expect(page.getByText('Category created successfully')).toBeVisible();
  };
  await create('Hybrid drive');
  await create('Drive battery', 'Hybrid drive');
});

test('a changed price is in the list at once, and in the history with who changed it', async ({ page }) => {
  await openAs(page, people.anita, '/my-garage');
  await page.getByRole('button', { name: 'Services and parts', exact: true }).click();
  const list = page.locator('app-master-list').filter({ visible: true });
  await list.locator('ion-segment-button', { hasText: 'Parts' }).click();
  const row = list.locator('.vm-card, tbody tr').filter({ hasText: 'Coolant' }).first();
  await row.getByRole('button', { name: 'Edit' }).click();
  const price = page.getByRole('textbox', { name: 'Sales Price' }).filter({ visible: true });
  await expect(price).toHaveValue('340');
  await price.fill('365');
  await press(page, 'Save');
  await expect(row).toContainText('₹365');
  await row.getByRole('button', { name: 'History' }).click();
  const cards = page.locator('app-header:has-text("Change history") + ion-content ion-card');
  await expect(cards.first()).toContainText(/By Anita Desai On .*Price : 340 ----> 365/s);
  await expect(cards.last()).toContainText('Part Name : N/A ----> Coolant');
});
