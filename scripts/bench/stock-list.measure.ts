import type { BrowserContextOptions, Page } from '@playwright/test';
import { send } from '../../e2e/support/test';
import { openPage, scrollingBlock, type Bench, type Measure } from './measure';

const ROWS = 1000;

interface Stock {
  total_elements: number;
  part_response_list: { part_id: number }[];
}

/** Adds stock for more parts, because the sample garage has slightly too few. */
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

async function scrollStock(bench: Bench, row: string, options?: BrowserContextOptions): Promise<number> {
  const page = await openPage(bench, options);
  await page.goto('/tabs/menu-screen');
  await keepMoreStock(page);
  await page.goto('/tabs/private/inventory/444');
  const rows = page.locator('app-stock-table').locator(row);
  return scrollingBlock(page, rows, { count: ROWS, perPage: 100, more: 'Load more' });
}

const measure: Measure = async (bench) => {
  const desktop = { viewport: { width: 1280, height: 800 } };
  return [
    { name: `Blocked by scrolling ${ROWS} stocks, median`, value: await scrollStock(bench, '.vm-card'), limit: 100, unit: 'ms' },
    { name: 'The same on a desktop', value: await scrollStock(bench, 'tbody > tr', desktop), limit: 100, unit: 'ms' },
  ];
};
export default measure;
