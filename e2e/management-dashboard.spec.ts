import { dialog, expect, failNext, openAs, people, press, test, waitForLateResponse } from './support/test';

test('an owner views the figures of all branches, of selected branches and for a selected period', async ({ page }) => {
  const modal = dialog(page);
  const income = page.getByRole('img', { name: 'Income' });
  const change = page.getByRole('button', { name: 'Change' });

  await openAs(page, people.rajesh);
  await failNext(page, { method: 'GET', path: 'customer/garage/:g/group/:group_id', status: 500 });
  await failNext(page, { method: 'POST', path: 'analytics/stats', status: 500 });
  await press(page, 'Management dashboard');
  await expect(page.getByText('The outlets could not be loaded')).toBeVisible();
  await press(page, 'Try again');
  await expect(page.getByText('3/3 Outlets')).toBeVisible();
  await expect(page.getByText('Some figures could not be loaded')).toBeVisible();
  await failNext(page, { method: 'POST', path: 'analytics/stats', delay_ms: 2000 });
  await press(page, 'Try again');
  await expect(page.getByRole('region').getByRole('status').first()).toBeVisible();
  await expect(page.getByRole('region', { name: 'Orders' })).toContainText(/Month to date\s*\d+/);
  await expect(page.getByRole('button', { name: 'Try again' })).toHaveCount(0);

  await page.getByText('Analytics').click();
  await expect(income).toHaveAccessibleName(/^Income: \w{3} \d{4} [\d,.]+, /);
  await page.getByText('Show as table').first().click();
  // the table shows this month and the last one, or the two months before this one as long as it has no income
  await expect(page.getByRole('table', { name: 'Income' }).getByRole('row').nth(1)).toBeVisible();
  await page.getByRole('button', { name: 'By outlet' }).click();
  await expect(income).toHaveAccessibleName(/Shree Ganesh Motors Whitefield [\d,.]+/);

  await change.press('Enter');
  await expect(modal).toBeVisible();
  await modal.getByLabel('From date').press('Escape');
  await expect(change).toBeFocused();
  await change.click();
  const day = new Date().toISOString().slice(0, 10);
  const before = (days: number) => new Date(Date.parse(day) - days * 86_400_000).toISOString().slice(0, 10);
  await modal.getByLabel('From date').fill(before(32));
  await modal.getByLabel('To date').fill(day);
  await modal.getByRole('button', { name: 'Day' }).click();
  await press(page, 'Apply');
  await expect(page.getByText('please group by month')).toBeVisible();
  await page.mouse.click(20, 20);
  await press(page, 'Dismiss');
  await modal.getByLabel('From date').fill(before(31));
  // the response for this period arrives after other branches were selected
  await failNext(page, { method: 'POST', path: 'analytics/stats/grouped', delay_ms: 3000 });
  const late = page.waitForResponse('**/analytics/stats/grouped');
  await press(page, 'Apply');
  await expect(modal).toHaveCount(0);

  await press(page, 'Select outlets');
  await modal.getByRole('checkbox', { name: 'Select all' }).click();
  await press(page, 'Proceed');
  await expect(page.getByText('Please select at least one outlet')).toBeVisible();
  await modal.getByRole('checkbox', { name: 'Koramangala' }).click();
  await press(page, 'Proceed');
  await expect(page.getByText('1/3 Outlets')).toBeVisible();
  await expect(page.getByText('Shree Ganesh Motors Koramangala').first()).toBeVisible();
  await expect(income).toHaveAccessibleName(/^Income: \d\d \w{3} \d{4} /);
  const ofOneBranch = await income.getAttribute('aria-label');
  await waitForLateResponse(page, late);
  await expect(income).toHaveAccessibleName(ofOneBranch!);
});
