import type { BrowserContextOptions, Page } from '@playwright/test';
import { send } from '../../e2e/support/test';
import { median, openPage, scroll, slowDown, type Bench, type Measure } from './measure';

const ROWS = 1000;

interface Stock {
  total_elements: number;
  part_response_list: { part_id: number }[];
}

/** The sample garage keeps stock of a few parts less. */
async function keepMoreStock(page: Page): Promise<void> {
  const { total_elements } = await send<Stock>(page, 'GET', 'oms/stock/v2?garage_id=1');
  if (total_elements >= ROWS) return;
  const { part_response_list } = await send<Stock>(
    page,
    'GET',
    `oms/stock/not_available/part?garage_id=1&page_size=${ROWS - total_elements}`,
  );
  for (const { part_id } of part_response_list)
    await send(page, 'POST', 'oms/stock', { part_id, garage_id: 1, type: 'PART', running_stock: 1 });
}

async function scrollStock(bench: Bench, row: string, look?: BrowserContextOptions): Promise<number> {
  const page = await openPage(bench, look);
  await page.goto('/tabs/menu-screen');
  await keepMoreStock(page);
  await page.goto('/tabs/private/inventory/444');
  const rows = page.locator('app-stock-table').locator(row);
  for (let count = 100; count < ROWS; count += 100) {
    await rows.nth(count - 1).waitFor({ state: 'attached' });
    await page.getByRole('button', { name: 'Load More' }).click();
  }
  await rows.nth(ROWS - 1).waitFor({ state: 'attached' });
  await slowDown(page);
  const blocks: number[] = [];
  for (let time = 0; time < 5; time++) blocks.push(await page.evaluate(scroll));
  await page.context().close();
  return median(blocks);
}

const measure: Measure = async (bench) => {
  const desktop = { viewport: { width: 1280, height: 800 } };
  return [
    { name: `Blocked by scrolling ${ROWS} stocks, median`, value: await scrollStock(bench, '.vm-card'), limit: 100, unit: 'ms' },
    { name: 'The same on a desktop', value: await scrollStock(bench, 'tbody > tr', desktop), limit: 100, unit: 'ms' },
  ];
};
export default measure;
