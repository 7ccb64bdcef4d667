import type { Locator } from '@playwright/test';
import { readFile } from 'node:fs/promises';
import { dialog, expect, failNext, openAs, people, press, segment, test } from './support/test';

/** Refreshes the row until the report is generated. */
const waitForReport = (row: Locator) =>
  expect(async () => {
    const refresh = row.getByRole('button', { name: 'Refresh' });
    if (await refresh.isVisible()) await refresh.click({ timeout: 5000 });
    await expect(row.getByRole('button', { name: 'CSV' })).toBeVisible({ timeout: 2000 });
  }).toPass();

test('a report is requested only once, generated in the background and opened', async ({ page }) => {
  await openAs(page, people.anita, '/all-reports');
  await page.getByText('Tax reports').click();
  const generate = page.getByRole('button', { name: 'Generate', exact: true });
  await page.getByRole('checkbox', { name: 'Input tax report' }).click();
  await generate.click();
  await expect(page.getByText('Please select at least one from input/output')).toBeVisible();
  await page.getByRole('checkbox', { name: 'Input tax report' }).click();
  await page.getByRole('checkbox', { name: 'Output tax report' }).click();

  // only the failed report is requested again
  await failNext(page, { method: 'POST', path: 'analytics/reports/vat/output', status: 500 });
  await generate.dblclick();
  // the report appears automatically after a moment
  await Promise.all([expect(page.getByText('Your report is ready')).toBeVisible(), page.getByRole('button', { name: 'Yes' }).click()]);
  const rows = page.locator('app-report-row');
  await expect(rows).toHaveCount(1);
  await expect(rows.getByRole('button', { name: 'CSV' })).toBeVisible();
  await expect(generate).toBeEnabled();
  await generate.click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(generate).toBeDisabled();
  await expect(rows).toHaveCount(1);
  await page.getByText('Output tax report').last().click();
  await expect(rows).toHaveCount(1);

  await waitForReport(rows);
  const opened = page.context().waitForEvent('page');
  await rows.getByRole('button', { name: 'PDF' }).click();
  await (await opened).close();

  await press(page, 'Filter');
  await dialog(page).locator('ion-select').click();
  await page.getByRole('radio', { name: 'Last month' }).click();
  await press(page, 'Apply');
  await expect(page.getByText('No data found')).toBeVisible();
  await expect(page.getByText('No reports found')).toBeVisible();
});

test('the daily reports are listed by page, and each page replaces the previous one', async ({ page }) => {
  await openAs(page, people.anita, '/all-reports');
  await page.getByText('Daily report').click();
  const days = page.locator('ion-card', { hasText: 'PM' });
  await expect(days).toHaveCount(10);
  const [latest] = await days.allTextContents();
  const opened = page.context().waitForEvent('page');
  await days.first().getByRole('button', { name: 'PDF' }).click();
  await (await opened).close();

  await failNext(page, { method: 'GET', path: 'oms/reports/get/analytics/:g', status: 500 });
  await press(page, 'Load more');
  await expect(days.first()).toHaveText(latest!);
  await press(page, 'Try again');
  await expect(days.first()).not.toHaveText(latest!);
  await expect(days).toHaveCount(10);
  await press(page, 'Refresh');
  await expect(days.first()).toHaveText(latest!);
});

test('a report for two branches contains the rows of both', async ({ page }) => {
  await openAs(page, people.rajesh, '/management-dashboard');
  await segment(page, 'Reports').click();
  await page.getByText('Income reports', { exact: true }).click();
  await press(page, 'Generate');
  await expect(page.getByText('Please select at least one outlet')).toBeVisible();
  await page.getByRole('button', { name: 'Outlets' }).click();
  for (const name of ['Shree Ganesh Motors', 'Shree Ganesh Motors Whitefield'])
    await page.getByRole('checkbox', { name, exact: true }).click();
  await press(page, 'OK');
  await page.locator('app-period ion-select').click();
  // on its first days, this month may have no rows for one of the branches
  await page.getByRole('radio', { name: 'Last month' }).click();
  await press(page, 'Generate');
  await press(page, 'Yes');

  const row = page.locator('app-report-row');
  await waitForReport(row);
  const [file] = await Promise.all([page.waitForEvent('download'), row.getByRole('button', { name: 'CSV' }).click()]);
  const lines = (await readFile(await file.path(), 'utf8')).split('\r\n').slice(1, -1);
  const names = new Set(lines.map((line) => line.split(',')[0]!.replaceAll('"', '')));
  expect(names).toEqual(new Set(['Shree Ganesh Motors', 'Shree Ganesh Motors Whitefield', 'Total']));
});
