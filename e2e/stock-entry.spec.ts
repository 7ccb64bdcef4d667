import type { Page } from '@playwright/test';
import type { Page as Answer } from '#backend/paging';
import type { GarageUser } from '#core/session/records';
import type { PartRecord } from '#backend/catalogue';
import type { LostSale, StockMaster } from '#backend/stock';
import { entryOf } from './support/stock';
import {
  dialog,
  expect,
  failNext,
  field,
  loseAnswer,
  openAs,
  people,
  press,
  says,
  searchField,
  seen,
  segment,
  send,
  test,
} from './support/test';

const firstNotInStock = async (page: Page) =>
  (await send<Answer<PartRecord, 'part_response_list'>>(page, 'GET', 'oms/stock/not_available/part?garage_id=1')).part_response_list[0]!;
const firstInStock = async (page: Page) =>
  (await send<Answer<StockMaster, 'stock_master_response_list'>>(page, 'GET', 'oms/stock/v2?garage_id=1')).stock_master_response_list[0]!;

async function firstVendor(page: Page): Promise<number> {
  const { garage_vendors } = await send<{ garage_vendors: { garage_vendor_id: number }[] }>(
    page,
    'GET',
    'oms/garage_vendor/v2?garage_id=1',
  );
  return garage_vendors[0]!.garage_vendor_id;
}

/** Adds parts to the stock with a delivery. */
async function deliver(page: Page, part_id: number, purchase_quantity: number): Promise<void> {
  await send(page, 'POST', 'oms/stock_purchase/v1', {
    garage_id: 1,
    vendor_id: await firstVendor(page),
    purchase_date: '2025-12-24T10:00:00',
    payment_amount: 0,
    paid_amount: 0,
    purchase_items: [{ part_id, purchase_quantity, purchase_price: 0 }],
  });
}

test('a part is added to the stock, and its count stays correct despite deliveries and failures', async ({ page, pageErrors }) => {
  await openAs(page, people.farida, '/tabs/private/inventory/444');
  const { part_id, part_display_name } = await firstNotInStock(page);
  const row = page.getByRole('button', { name: part_display_name }).filter({ visible: true });
  await press(page, 'More');
  await press(page, 'Add part to inventory');
  await dialog(page).getByRole('radio', { name: part_display_name }).click();
  await press(page, 'Save');
  await says(page, 'Please enter current stock available');
  await field(page, 'Current stock').fill('4');
  await field(page, 'Min stock').fill('7.9');
  // the entry is stored, but the response is lost
  await loseAnswer(page, '**/api/oms/stock');
  await press(page, 'Save');
  await says(page, 'Check your internet connection');
  pageErrors.splice(0);
  await page.getByRole('button', { name: 'Save' }).filter({ visible: true }).dblclick();

  await row.click();
  await press(page, 'Edit stock');
  const stored = (await entryOf(page, part_id))!;
  expect(stored).toMatchObject({ running_stock: 4, alert_threshold: 7 });

  // the user finds one more on the shelf, and two are delivered before the count is saved
  await field(page, 'Current stock').fill('5');
  await field(page, 'Rack ID').fill('B-7');
  await deliver(page, part_id, 2);
  await failNext(page, { method: 'PUT', path: 'oms/stock/:id', status: 500 });
  await press(page, 'Save');
  await says(page, 'Something went wrong');
  await page.reload();
  await expect(field(page, 'Current stock')).toHaveValue('5');
  await loseAnswer(page, '**/api/oms/stock/*');
  await press(page, 'Save');
  await says(page, 'Check your internet connection');
  pageErrors.splice(0);
  await expect(field(page, 'Rack ID')).toHaveValue('B-7');
  await press(page, 'Save');
  await says(page, 'Stock updated successfully');
  await says(page, 'Current stock: 7');
  expect(await entryOf(page, part_id)).toMatchObject({ running_stock: 7, rack_id: 'B-7' });

  await row.click();
  await segment(page, 'History').click();
  const movements = seen(page, 'app-movement-cards .vm-card');
  await expect(movements).toHaveText([/^\+1.*Mode: Manual/, /^\+2/, /^\+4/]);
});

test('if a colleague has changed the count meanwhile, the user is asked before saving, and can remove the vendor', async ({ page }) => {
  await openAs(page, people.farida, '/tabs/private/inventory/444');
  const { stock_master_id, part_id, part } = await firstInStock(page);
  await send(page, 'PUT', `oms/stock/${stock_master_id}`, { running_stock: 7, vendor_id: await firstVendor(page) });
  await page.getByRole('button', { name: part.part_display_name }).click();
  await press(page, 'Edit stock');
  await page.getByRole('button', { name: /^Preferred vendor \w/ }).click();
  await press(page, 'Clear');
  await field(page, 'Current stock').fill('9');
  await send(page, 'PUT', `oms/stock/${stock_master_id}`, { running_stock: 8 });
  await press(page, 'Save');
  await expect(page.getByRole('alertdialog')).toContainText('Current stock: 8. Your count: 9.');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Save' }).click();
  await says(page, 'Stock updated successfully');
  const stored = (await entryOf(page, part_id))!;
  expect(stored.running_stock).toBe(9);
  expect(stored.vendor_id ?? null).toBeNull();
});

test("the old stock form keeps prices that weren't changed, and warns of a selling price below cost", async ({ page }) => {
  await openAs(page, people.anita, '/inventory-old');
  const { part_id, part_display_name, purchase_price } = await firstNotInStock(page);
  await press(page, 'Add stock');
  await press(page, 'Select part');
  await dialog(page).getByRole('radio', { name: part_display_name }).click();
  // two were used before their delivery was entered
  await field(page, 'Current stock').fill('-2');
  await field(page, 'Price').last().fill('1');
  await press(page, 'Save');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  expect(await entryOf(page, part_id)).toBeUndefined();
  await press(page, 'Save');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await says(page, 'Stock added successfully');
  expect(await entryOf(page, part_id)).toMatchObject({ running_stock: -2, part: { purchase_price, mrp: 1 } });
});

test('adding a part to the stock asks before it overwrites a selling price that a colleague has changed', async ({ page }) => {
  await openAs(page, people.anita, '/inventory-old');
  const { part_id, part_display_name } = await firstNotInStock(page);
  await press(page, 'Add stock');
  await press(page, 'Select part');
  await dialog(page).getByRole('radio', { name: part_display_name }).click();
  await field(page, 'Current stock').fill('2');
  await field(page, 'Price').last().fill('50000');
  await send(page, 'PUT', `oms/part/${part_id}`, { mrp: 70000 });
  await press(page, 'Save');
  await says(page, 'Saved now: 70000 (Price)');
  await press(page, 'Cancel');
  expect(await entryOf(page, part_id)).toBeUndefined();
  await press(page, 'Save');
  await press(page, 'Use theirs');
  await says(page, 'Stock added successfully');
  expect(await entryOf(page, part_id)).toMatchObject({ running_stock: 2, part: { mrp: 70000 } });
});

/** Hides purchase prices from this user. The user keeps all other roles, unless `others` replaces them. */
async function hidePrices(page: Page, person: { mobile_number: string }, others?: string): Promise<void> {
  await openAs(page);
  const staff = await send<GarageUser[]>(page, 'GET', 'customer/garage/user?garage_id=1');
  const { user_id, roles } = staff.find(({ mobile_number }) => mobile_number === person.mobile_number)!;
  await send(page, 'PUT', 'customer/garage/user/update', { user_id, roles: `${others ?? roles},PRICE_VIEW_RESTRICTED` });
}

test("users who may not see purchase prices don't find them in the part form, and saving keeps them", async ({ page }) => {
  await hidePrices(page, people.farida);
  await openAs(page, people.farida, '/tabs/private/inventory/444');
  const { part_id, part } = await firstInStock(page);
  await page.getByRole('button', { name: part.part_display_name }).click();
  await press(page, 'Edit stock');
  await press(page, 'Edit part master');
  await field(page, 'Selling price').fill('987');
  await expect(page.getByText(/Purchase price|Margin/).filter({ visible: true })).toHaveCount(0);
  await press(page, 'Save');
  await says(page, '₹987');
  expect(await entryOf(page, part_id)).toMatchObject({ part: { mrp: 987, purchase_price: part.purchase_price } });
});

test("hidden purchase prices aren't shown in the stock summary, past deliveries and audits", async ({ page }) => {
  await hidePrices(page, people.farida);
  const amounts = page.getByText('₹').filter({ visible: true });
  await openAs(page, people.farida, '/tabs/private/inventory/444');
  await press(page, 'Summary');
  await expect(page.locator('app-stock-totals')).toContainText('Total stock');
  await expect(page.locator('app-stock-totals')).not.toContainText('Value');

  await page.goto('/tabs/private/stokin-list');
  await page
    .getByRole('button', { name: /^#\d+$/ })
    .filter({ visible: true })
    .first()
    .click();
  await expect(page.getByRole('columnheader', { name: 'New stock' })).toBeVisible();
  await expect(page.getByText('Stock purchase detail')).toBeVisible();
  await expect(page.getByRole('columnheader', { name: 'Purchase price' })).toHaveCount(0);

  await page.goto('/tabs/private/create-stock-audit');
  await page.getByRole('radio', { name: 'Partial audit' }).click();
  await press(page, 'Start');
  await press(page, 'Confirm');
  const line = seen(page, 'app-audit-line').first();
  await line.getByLabel('Actual stock').fill('1234');
  await expect(line).toContainText('Stock diff:');
  await expect(amounts).toHaveCount(0);
});

test('users who may only view the stock see no vendor memos and no empty menus', { tag: '@desktop' }, async ({ page }) => {
  await hidePrices(page, people.imran, 'VIEW_INVENTORY');
  await openAs(page, people.imran, '/tabs/private/purchase-order-approval');
  await expect(page.getByRole('button', { name: 'View PO' }).first()).toBeVisible();
  await expect(page.getByRole('button', { name: 'Options' }).filter({ visible: true })).toHaveCount(0);

  await page.goto('/tabs/private/stokin-list');
  await seen(page, 'app-table')
    .getByRole('button', { name: /^#\d+$/ })
    .first()
    .click();
  await expect(page.getByRole('columnheader', { name: 'New stock' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Vendor memo' })).toHaveCount(0);
});

test("a customer's request for a part that isn't available is recorded as a lost sale", async ({ page }) => {
  await openAs(page, people.imran, '/part-inquiry');
  const stored: LostSale[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith('oms/lost_sale')) stored.push(request.postDataJSON() as LostSale);
  });
  await expect(page.getByText('Type at least three letters')).toBeVisible();
  const search = searchField(page);
  await search.fill('Brake fluid');
  await page.getByRole('button', { name: 'Brake fluid' }).click();
  await expect(page.getByText('Rack ID')).toBeVisible();
  // the next part isn't in the catalogue, and must not be mixed up with the previous one
  await search.fill('Snow chains');
  await expect(page.getByText('Part not found')).toBeVisible();
  await press(page, 'Record lost sales');
  await press(page, 'Save');
  await says(page, 'Please select reason');
  await field(page, 'Customer name').fill('Ravi');
  await press(page, 'Close');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  await dialog(page).locator('ion-select').click();
  await page.getByRole('radio', { name: 'Not available' }).click();
  await press(page, 'Save');
  await says(page, 'Lost sale reason logged successfully');
  expect(stored).toMatchObject([{ part_name: 'Snow chains', customer_name: 'Ravi', reason: 'Not Available' }]);
  expect(stored[0]!.part_id).toBeUndefined();
});
