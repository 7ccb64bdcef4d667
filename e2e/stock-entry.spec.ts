import type { Page } from '@playwright/test';
import type { Page as Answer } from '../src/backend/paging';
import type { PartRecord } from '../src/backend/catalogue';
import type { LostSale, StockMaster } from '../src/backend/stock';
import { expect, failNext, loseAnswer, openAs, people, press, send, test } from './support/test';

const dialog = (page: Page) => page.locator('ion-modal');
const field = (page: Page, label: string) => page.getByRole('textbox', { name: label }).filter({ visible: true });
const toast = (page: Page, text: string) => expect(page.getByText(text).filter({ visible: true })).toBeVisible();

const notInStock = async (page: Page) =>
  (await send<Answer<PartRecord, 'part_response_list'>>(page, 'GET', 'oms/stock/not_available/part?garage_id=1')).part_response_list[0]!;
const stockOf = async (page: Page, part_id: number) =>
  (await send<StockMaster[]>(page, 'GET', `oms/stock?garage_id=1&is_below_threshold=false&part_ids=${part_id}`))[0]!;

test('a part goes into stock, and its count stays right whatever happens meanwhile', async ({ page, faults }) => {
  await openAs(page, people.farida, '/tabs/private/inventory/444');
  const { part_id, part_display_name } = await notInStock(page);
  const row = page.getByRole('button', { name: part_display_name }).filter({ visible: true });
  await press(page, 'More');
  await press(page, 'Add Part to Inventory');
  await dialog(page).getByRole('radio', { name: part_display_name }).click();
  await press(page, 'Save');
  await toast(page, 'Please enter current stock available');
  await field(page, 'Current Stock').fill('4');
  await field(page, 'Min Stock').fill('7.9');
  await page.getByRole('button', { name: 'Save' }).filter({ visible: true }).dblclick();

  await row.click();
  await press(page, 'Edit Stock');
  const stored = await stockOf(page, part_id);
  expect(stored).toMatchObject({ running_stock: 4, alert_threshold: 7 });

  // one more is found on the shelf, and one is sold before it is saved
  await field(page, 'Current Stock').fill('5');
  await field(page, 'Rack Id').fill('B-7');
  await send(page, 'PUT', `oms/stock/${stored.stock_master_id}`, { running_stock: 3 });
  await failNext(page, { method: 'PUT', path: 'oms/stock/:id', status: 500 });
  await press(page, 'Save');
  await toast(page, 'Something went wrong');
  await page.reload();
  await expect(field(page, 'Current Stock')).toHaveValue('5');
  await loseAnswer(page, '**/api/oms/stock/*');
  await press(page, 'Save');
  await toast(page, 'Check your internet connection');
  faults.splice(0);
  await expect(field(page, 'Rack Id')).toHaveValue('B-7');
  await press(page, 'Save');
  await toast(page, 'stock updated successfully');
  expect(await stockOf(page, part_id)).toMatchObject({ running_stock: 4, rack_id: 'B-7' });

  await row.click();
  await page.locator('ion-segment-button', { hasText: 'History' }).filter({ visible: true }).click();
  const movements = page.locator('app-movement-cards .vm-card').filter({ visible: true });
  await expect(movements).toHaveText([/^\+1.*Mode: Manual/, /^-1/, /^\+4/]);
});

test('the older form keeps prices that nobody touched, and warns of a sale below cost', async ({ page }) => {
  await openAs(page, people.anita, '/inventory-old');
  const { part_id, part_display_name, purchase_price } = await notInStock(page);
  await press(page, 'Add stock');
  await press(page, 'select part');
  await dialog(page).getByRole('radio', { name: part_display_name }).click();
  await field(page, 'Current Stock').fill('2');
  await field(page, 'Price').last().fill('1');
  await press(page, 'Save');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  expect(await stockOf(page, part_id)).toBeUndefined();
  await press(page, 'Save');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Ok' }).click();
  await toast(page, 'stock added successfully');
  expect(await stockOf(page, part_id)).toMatchObject({ running_stock: 2, part: { purchase_price, mrp: 1 } });
});

test('somebody leaves without the part they asked for', async ({ page }) => {
  await openAs(page, people.imran, '/part-inquiry');
  const stored: LostSale[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith('oms/lost_sale')) stored.push(request.postDataJSON() as LostSale);
  });
  const search = page.getByRole('searchbox').filter({ visible: true });
  await search.fill('Brake fluid');
  await page.getByRole('button', { name: 'Brake fluid' }).click();
  await expect(page.getByText('Rack ID')).toBeVisible();
  // the next one isn't sold here, and has nothing to do with the former
  await search.fill('Snow chains');
  await expect(page.getByText('Part not found')).toBeVisible();
  await press(page, 'Record Lost Sales');
  await press(page, 'Save');
  await toast(page, 'Please select reason');
  await dialog(page).locator('ion-select').click();
  await page.getByRole('radio', { name: 'Not Available' }).click();
  await press(page, 'Save');
  await toast(page, 'Lost sale reason logged successfully');
  expect(stored).toMatchObject([{ part_name: 'Snow chains', reason: 'Not Available' }]);
  expect(stored[0]!.part_id).toBeUndefined();
});
