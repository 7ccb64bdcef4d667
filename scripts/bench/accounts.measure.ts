import type { BrowserContextOptions } from '@playwright/test';
import { openPage, scrollingBlock, type Bench, type Measure } from './measure';

const ROWS = 1000;
const PAGE = 50;

/** Replaces the backend's response, since no sample garage has this many expenses in a month. */
const expenses = (page: number) => ({
  expenses: Array.from({ length: PAGE }, (_, index) => ({
    expense_id: page * PAGE + index + 1,
    expense_head: 'ELECTRICITY',
    vendor_name: 'Vendor',
    expense_date: '2026-01-01T10:00:00',
    amount: 100.5 + index,
    paid_amount: index,
    status: 'CREDIT',
  })),
  last: (page + 1) * PAGE >= ROWS,
});

async function scrollExpenses(bench: Bench, row: string, options?: BrowserContextOptions): Promise<number> {
  const page = await openPage(bench, options);
  await page.route('**/api/oms/expense/v3?*', (route) =>
    route.fulfill({ json: expenses(Number(new URL(route.request().url()).searchParams.get('page_number'))) }),
  );
  await page.goto('/tabs/finance');
  const rows = page.locator('app-expense-list').locator(row);
  return scrollingBlock(page, rows, { count: ROWS, perPage: PAGE, more: 'Load more' });
}

const measure: Measure = async (bench) => {
  const desktop = { viewport: { width: 1280, height: 800 } };
  return [
    { name: `Blocked by scrolling ${ROWS} expenses, median`, value: await scrollExpenses(bench, '.vm-card'), limit: 100, unit: 'ms' },
    { name: 'The same on a desktop', value: await scrollExpenses(bench, 'tbody > tr', desktop), limit: 100, unit: 'ms' },
  ];
};
export default measure;
