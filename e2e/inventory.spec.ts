import type { Page } from '@playwright/test';
import { taxOf } from './support/stock';
import { dialog, expect, failNext, openAs, press, send, test } from './support/test';

interface Stock {
  total_elements: number;
  stock_master_response_list: { stock_master_id: number; part_id: number; part: { part_display_name: string } }[];
}
const stock = (page: Page, query: string) => send<Stock>(page, 'GET', `oms/stock/v2?garage_id=1&${query}`);

test('stock is searched, filtered and sorted, and parts that are running out are added to a purchase order', async ({ page }) => {
  await openAs(page);
  const [entry] = (await stock(page, 'search_string=wiper')).stock_master_response_list;
  const { stock_master_id, part_id, part } = entry!;
  const body = { part_id, garage_id: 1, type: 'PART', running_stock: 2, alert_threshold: 5, capacity: 10 };
  await send(page, 'PUT', `oms/stock/${stock_master_id}`, body);
  const low = (await stock(page, 'is_below_threshold=true')).total_elements;

  await page.locator('ion-tab-button', { hasText: 'Inventory' }).click();
  const home = page.locator('ion-tabs');
  const rows = home.locator('app-stock-table .vm-card');
  const search = home.getByRole('searchbox', { name: 'Search part' });
  await expect(home.getByRole('button', { name: 'Inventory alert' })).toHaveText(String(low));

  await press(page, 'Filter');
  await press(page, 'Apply');
  await expect(page.getByText('Please select at least one filter')).toBeVisible();
  await press(page, 'Select manufacturer');
  await dialog(page).getByText('Deccan Filters').click();
  await press(page, 'Choose');
  await press(page, 'Apply');
  await expect(rows.filter({ hasText: 'Deccan Filters' })).toHaveCount(100);
  await expect(rows).toHaveCount(100);

  // a search applies to the filtered stock. Clearing the search field also clears the filter
  await search.fill('cabin');
  await expect(rows.first()).toContainText(/cabin/i);
  await expect(rows.filter({ hasNotText: /cabin/i })).toHaveCount(0);
  await expect(rows.filter({ hasNotText: 'Deccan Filters' })).toHaveCount(0);
  await search.fill('');
  await expect(rows.filter({ hasNotText: 'Deccan Filters' })).not.toHaveCount(0);
  await expect(home.getByRole('button', { name: 'Clear filter' })).toHaveCount(0);

  await failNext(page, { method: 'GET', path: 'oms/stock/v2', status: 500 });
  await press(page, 'Sort');
  await page.getByText('Ascending').click();
  await press(page, 'Apply');
  await press(page, 'Try again');
  await expect(rows).toHaveCount(100);
  const least = (await stock(page, 'inventory_sort_by=INVENTORY_COUNT&sort_isDescending=false')).stock_master_response_list[0]!;
  await expect(rows.first()).toContainText(least.part.part_display_name);

  await press(page, `Inventory alert ${low}`);
  const alert = page.locator('app-stock-alerts .vm-card', { hasText: part.part_display_name });
  await expect(alert).toContainText('Order qty8');
  const order = page.locator('app-stock-alerts ion-button', { hasText: 'Purchase order' });
  await page.getByRole('checkbox', { name: 'Select all' }).click();
  await expect(order).toContainText(String(low));
  await page.getByRole('checkbox', { name: 'Select all' }).click();
  await alert.getByRole('checkbox').click();
  await order.click();
  await expect(page.getByLabel('Order qty')).toHaveValue('8');
  await press(page, 'Vendor * Select vendor');
  await dialog(page).getByText('Metro Spares').click();
  await press(page, 'Apply');
  await press(page, 'Create order');
  await expect(page.getByText('Order created successfully')).toBeVisible();
  await expect(order).toHaveText(/Purchase order\s*1$/);
});

test(
  'the old inventory view applies its filter to the next search, and leads back to the new view',
  { tag: '@desktop' },
  async ({ page }) => {
    await openAs(page);
    const [entry] = (await stock(page, 'search_string=horn')).stock_master_response_list;
    const { stock_master_id, part_id, part } = entry!;
    await send(page, 'PUT', `oms/stock/${stock_master_id}`, { part_id, garage_id: 1, type: 'PART', purchase_price: 118, mrp: 150 });
    // the old view also subtracts the purchase tax, not the sales tax
    const tax_category_id = await taxOf(page, 5);
    await send(page, 'PUT', `oms/part/${part_id}`, { tax_category_id });

    await page.locator('ion-tab-button', { hasText: 'Inventory' }).click();
    const priced = page.getByRole('row', { name: part.part_display_name }).filter({ visible: true });
    await page.getByRole('searchbox', { name: 'Search part' }).fill('horn');
    await expect(priced).toContainText('100.00');
    await press(page, 'More');
    await page.getByRole('button', { name: 'Old inventory view' }).click();

    const old = page.locator('ion-router-outlet > .ion-page').filter({ has: page.getByRole('button', { name: 'Upload CSV' }) });
    const rows = old.locator('app-stock-table tbody tr');
    await old.getByRole('searchbox').fill('horn');
    await expect(rows.filter({ hasText: part.part_display_name })).toContainText('100.00');
    await old.getByRole('searchbox').fill('');
    await press(page, 'Filter');
    await page.getByRole('radio', { name: 'Manufacturer' }).click();
    await press(page, 'Apply');
    await expect(page.getByText('Please select manufacturer to continue')).toBeVisible();
    await press(page, 'Select manufacturer');
    await dialog(page).getByText('Deccan Filters').click();
    await press(page, 'Choose');
    await press(page, 'Apply');
    await expect(rows.filter({ hasNotText: 'Deccan Filters' })).toHaveCount(0);
    await press(page, 'Refresh');
    await expect(rows.filter({ hasNotText: 'Deccan Filters' })).not.toHaveCount(0);
    const found = page.waitForResponse(/search_string=brake/);
    await old.getByRole('searchbox').fill('brake');
    await found;
    await expect(rows.filter({ hasNotText: 'Deccan Filters' })).toHaveCount(0);

    await press(page, 'Back');
    await expect(priced).toContainText('100.00');
  },
);
