import type { Page } from '@playwright/test';
import type { HealthCard } from '#backend/checklists';
import type { Order } from '#backend/orders';
import { takeIn } from './support/new-order';
import { openWith } from './support/session';
import { expect, failNext, loseAnswer, openAs, press, send, test } from './support/test';

const checkpoint = (page: Page, name: string) => page.getByRole('group', { name }).filter({ visible: true });

async function choose(page: Page, checklist: string): Promise<void> {
  await page.locator('ion-select').filter({ hasText: 'Checklist', visible: true }).click();
  await page.getByRole('radio', { name: checklist }).click();
}

test('an order gets its health card and the sheet with which the vehicle leaves', async ({ page }) => {
  await openAs(page);
  const { orders } = await send<{ orders: Order[] }>(page, 'GET', 'oms/order/search/v3?garage_id=1&statuses=IN_PROGRESS&page=0');
  const order = orders.find(({ order_type }) => order_type === 'REPAIR_ORDER')!;
  const sheets = async () =>
    (await send<HealthCard[]>(page, 'GET', `oms/healthcard/v2?garage_id=1&order_id=${order.order_id}`)).map((sheet) => [
      sheet.check_list_type,
      ...sheet.check_list.groups.flatMap(({ tasks }) => tasks.flatMap(({ task_desc, value }) => (value ? `${task_desc}: ${value}` : []))),
    ]);
  await openWith(page, '/order-details', { order });
  const openHealthCard = async () => {
    await press(page, 'Options');
    await press(page, 'Create/Edit Healthcard');
  };
  await openHealthCard();

  await choose(page, 'General health check');
  await page.getByRole('button', { name: 'Add Remark' }).first().click();
  await page.getByLabel('Remark').fill('Changed last month');
  await press(page, 'SAVE');
  await expect(page.getByText('Please select at least one checkpoint value.')).toBeVisible();

  // a photo that can't be sent, and a phone that drops the page meanwhile
  await failNext(page, { method: 'POST', path: 'document/image/upload', status: 500 });
  const chooser = page.waitForEvent('filechooser');
  await press(page, 'Add image: Coolant');
  await press(page, 'Load from Library');
  await (await chooser).setFiles('e2e/support/vin-code.png');
  await expect(page.getByText('Not uploaded')).toBeVisible();
  await checkpoint(page, 'Engine oil').getByRole('button', { name: 'Green' }).click();
  await page.waitForFunction(() => JSON.stringify(history.state).includes('"green"'));
  await page.reload();
  await expect(checkpoint(page, 'Engine oil').getByRole('button', { name: 'Green' })).toHaveAttribute('aria-pressed', 'true');
  await expect(page.getByText('Changed last month')).toBeVisible();

  // the sheet is stored, but its answer gets lost; then it is saved with another finding
  await loseAnswer(page, '**/api/oms/healthcard');
  await press(page, 'SAVE');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  await checkpoint(page, 'Coolant').getByRole('button', { name: 'Red' }).click();
  await page.getByRole('button', { name: 'SAVE' }).dblclick();
  await expect(page.getByText('Health report generated successfully')).toBeVisible();
  const healthCard = ['HEALTH_CARD', 'Engine oil: green', 'Coolant: red'];
  expect(await sheets()).toEqual([healthCard]);

  await openHealthCard();
  await expect(page.getByRole('button', { name: 'Open image' })).toBeVisible();
  await checkpoint(page, 'Coolant').getByRole('button', { name: 'clear' }).click();
  await press(page, 'Back');
  await press(page, 'Yes');

  await press(page, 'Create: Out-Checklist');
  await choose(page, 'Delivery check');
  await checkpoint(page, 'Vehicle washed').getByRole('button', { name: 'Green' }).click();
  await failNext(page, { method: 'POST', path: 'oms/healthcard', status: 500 });
  await press(page, 'SAVE');
  await expect(page.getByText('Something went wrong, please contact administrator.')).toBeVisible();
  await press(page, 'SAVE');
  await expect(page.getByText('Checksheet generated successfully')).toBeVisible();
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible();
  expect(await sheets()).toEqual([healthCard, ['CHECK_OUT', 'Vehicle washed: green']]);
});

test('with inspections on, a vehicle is inspected before its order is written, or not', async ({ page }) => {
  await openAs(page);
  await send(page, 'POST', 'customer/garage/1/property/v1', { property_name: 'isInspectionEnabled', property_value: 'true' });
  await page.goto('/create-customer');
  await takeIn(page);
  await press(page, 'Multi-point inspection Select and continue');
  await expect(page.getByText('Inspection Sheet')).toBeVisible();
  await press(page, 'Back');
  await press(page, 'Skip Inspection');
  await expect(page.getByText('Repair order')).toBeVisible();
  await expect(page.getByText('KA01ZZ9999').filter({ visible: true })).toBeVisible();
});
