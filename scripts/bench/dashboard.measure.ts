import type { Page } from '@playwright/test';
import type { DateFilterOptions, GarageAnalytics } from '#backend/reports';
import { openPage, slowDown, type Measure } from './measure';

const CHARTS = 3;
const BARS = { DAY: 31, MONTH: 12 };

/** Replaces the backend's response, since the sample garages have less than a year of data. */
function analytics({ grouped_by, garage_ids }: DateFilterOptions): GarageAnalytics {
  const keyOf = { DAY: (index: string) => `${index}-12-2025`, MONTH: (index: string) => `2025-${index}` }[grouped_by];
  const keys = Array.from({ length: BARS[grouped_by] }, (_, index) => keyOf(String(index + 1).padStart(2, '0')));
  const series = <T>(outer: readonly (string | number)[], inner: readonly (string | number)[], value: (factor: number) => T) =>
    Object.fromEntries(outer.map((key, row) => [key, Object.fromEntries(inner.map((other, column) => [other, value(row + column + 1)]))]));
  const money = (factor: number) => factor * 12_345.67;
  const spent = (factor: number) => ({ total_expense: money(factor) });
  return {
    income_details: {
      income_per_interval_per_garage: series(keys, garage_ids, money),
      income_per_garage_per_interval: series(garage_ids, keys, money),
    },
    order_count_details: {
      order_counts_per_interval_per_garage: series(keys, garage_ids, Number),
      order_counts_per_garage_per_interval: series(garage_ids, keys, Number),
    },
    expense_details: {
      expense_stats_per_interval_per_garage: series(keys, garage_ids, spent),
      expense_stats_per_garage_per_interval: series(garage_ids, keys, spent),
    },
  };
}

/** Returns the time from the response until the charts are visible with this number of bars. */
const waitForCharts = async ({ charts, bars }: { charts: number; bars: number }) => {
  performance.clearResourceTimings();
  document.querySelector<HTMLElement>('ion-modal ion-footer ion-button')!.click();
  do await new Promise(requestAnimationFrame);
  while (
    [...document.querySelectorAll('app-bar-chart [role=img]')].filter((item) => item.ariaLabel!.split(', ').length === bars).length < charts
  );
  // the browser renders the frame before the next timer
  await new Promise((resolve) => setTimeout(resolve));
  const response = performance.getEntriesByType('resource').find(({ name }) => name.includes('stats/grouped'));
  return performance.now() - (response as PerformanceResourceTiming).responseEnd;
};

async function show(page: Page, interval: 'Day' | 'Month', bars: number): Promise<number> {
  await page.getByRole('button', { name: 'Change' }).click();
  const dialog = page.locator('ion-modal');
  await dialog.getByLabel('From date').fill('2025-12-01');
  await dialog.getByLabel('To date').fill('2025-12-31');
  await dialog.getByRole('button', { name: interval }).click();
  const time = await page.evaluate(waitForCharts, { charts: CHARTS, bars });
  await dialog.waitFor({ state: 'detached' });
  return time;
}

const measure: Measure = async (bench) => {
  const page = await openPage(bench);
  await page.route('**/api/analytics/stats/grouped', (route) =>
    route.fulfill({ json: analytics(route.request().postDataJSON() as DateFilterOptions) }),
  );
  await page.goto('/management-dashboard');
  await page.getByText('Analytics').click();
  await page
    .locator('app-bar-chart')
    .nth(CHARTS - 1)
    .waitFor();
  await slowDown(page);
  const days = await show(page, 'Day', BARS.DAY);
  const months = await show(page, 'Month', BARS.MONTH);
  await page.context().close();
  return [
    { name: `Charts of three outlets, ${BARS.DAY} days`, value: days, limit: 500, unit: 'ms' },
    { name: 'The same, a year by month', value: months, limit: 500, unit: 'ms' },
  ];
};
export default measure;
