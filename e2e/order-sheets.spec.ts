import type { Page } from '@playwright/test';
import type { HealthCard } from '#backend/checklists';
import { findOrders, fillInIntake } from './support/orders';
import { openWith } from './support/session';
import { chooseFile, expect, failNext, loseAnswer, openAs, press, reload, says, seen, send, test } from './support/test';

const checkpoint = (page: Page, name: string) => page.getByRole('group', { name }).filter({ visible: true });

async function choose(page: Page, checklist: string): Promise<void> {
  await seen(page, 'ion-select').filter({ hasText: 'Checklist' }).click();
  await page.getByRole('radio', { name: checklist }).click();
}

test('an order gets a health card and a checklist for the delivery of the vehicle', async ({ page }) => {
  await openAs(page);
  const orders = await findOrders(page, 'statuses=IN_PROGRESS');
  const order = orders.find(({ order_type }) => order_type === 'REPAIR_ORDER')!;
  const sheets = async () =>
    (await send<HealthCard[]>(page, 'GET', `oms/healthcard/v2?garage_id=1&order_id=${order.order_id}`)).map((sheet) => [
      sheet.check_list_type,
      ...sheet.check_list.groups.flatMap(({ tasks }) => tasks.flatMap(({ task_desc, value }) => (value ? `${task_desc}: ${value}` : []))),
    ]);
  await openWith(page, '/order-details', { order });
  const openHealthCard = async () => {
    await press(page, 'Options');
    await press(page, 'Create/edit health card');
  };
  await openHealthCard();

  await choose(page, 'General health check');
  await page.getByRole('button', { name: 'Add remark' }).first().click();
  await page.getByLabel('Remark').fill('Changed last month');
  await press(page, 'Save');
  await expect(page.getByText('Please select at least one checkpoint value.')).toBeVisible();

  // the upload of a photo fails, and the phone unloads the page meanwhile
  await failNext(page, { method: 'POST', path: 'document/image/upload', status: 500 });
  await press(page, 'Add image: Coolant');
  await chooseFile(page, 'Load from library', 'e2e/support/vin-code.png');
  await expect(page.getByText('Not uploaded')).toBeVisible();
  await checkpoint(page, 'Engine oil').getByRole('button', { name: 'Green' }).click();
  await reload(page, '"green"');
  await expect(checkpoint(page, 'Engine oil').getByRole('button', { name: 'Green' })).toHaveAttribute('aria-pressed', 'true');
  await expect(page.getByText('Changed last month')).toBeVisible();

  // the sheet is stored, but the response is lost. Then it is saved with another value
  await loseAnswer(page, '**/api/oms/healthcard');
  await press(page, 'Save');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  await checkpoint(page, 'Coolant').getByRole('button', { name: 'Red' }).click();
  await page.getByRole('button', { name: 'Save' }).dblclick();
  await expect(page.getByText('Health report generated successfully')).toBeVisible();
  const healthCard = ['HEALTH_CARD', 'Engine oil: green', 'Coolant: red'];
  expect(await sheets()).toEqual([healthCard]);

  await openHealthCard();
  await expect(page.getByRole('button', { name: 'Open image' })).toBeVisible();
  await checkpoint(page, 'Coolant').getByRole('button', { name: 'Clear' }).click();
  await press(page, 'Back');
  await press(page, 'Yes');

  await press(page, 'Create: Out-checklist');
  await choose(page, 'Delivery check');
  await checkpoint(page, 'Vehicle washed').getByRole('button', { name: 'Green' }).click();
  await failNext(page, { method: 'POST', path: 'oms/healthcard', status: 500 });
  await press(page, 'Save');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  await press(page, 'Save');
  await expect(page.getByText('Check sheet generated successfully')).toBeVisible();
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible();
  expect(await sheets()).toEqual([healthCard, ['CHECK_OUT', 'Vehicle washed: green']]);
});

test('when two users fill in the same sheet, the values of both are kept, with a question where they differ', async ({ page, context }) => {
  test.slow();
  await openAs(page);
  const orders = await findOrders(page, 'statuses=IN_PROGRESS');
  const order = orders.find(({ order_type }) => order_type === 'REPAIR_ORDER')!;
  const other = await context.newPage();
  await other.goto('/');
  const open = async (address: string, params: object, checklist?: string) => {
    for (const window of [page, other]) {
      await openWith(window, address, { order, ...params });
      if (checklist) await choose(window, checklist);
    }
  };
  const setValue = (window: Page, name: string, value: string) => checkpoint(window, name).getByRole('button', { name: value }).click();
  /** Waits until the sheet is closed and the page below has reloaded. */
  const waitUntilClosed = (window: Page) => window.waitForURL(/dashboard/);
  const save = async (window: Page) => {
    await press(window, 'Save');
    await waitUntilClosed(window);
  };
  const storedValues = async () => {
    const sheets = await send<HealthCard[]>(page, 'GET', `oms/healthcard/v2?garage_id=1&order_id=${order.order_id}`);
    return sheets
      .at(-1)!
      .check_list.groups.flatMap(({ tasks }) => tasks.flatMap(({ task_desc, value }) => (value ? `${task_desc}: ${value}` : [])));
  };

  await open('/healthcard', {}, 'General health check');
  await setValue(other, 'Engine oil', 'Green');
  await setValue(other, 'Coolant', 'Yellow');
  await setValue(page, 'Coolant', 'Red');
  await setValue(page, 'Air filter', 'Red');
  await save(other);
  await press(page, 'Save');
  await expect(page.getByText('You have both changed: Coolant (Yellow)')).toBeVisible();
  await press(page, 'Cancel');
  await expect(checkpoint(page, 'Engine oil').getByRole('button', { name: 'Green' })).toHaveAttribute('aria-pressed', 'true');
  await press(page, 'Save');
  await press(page, 'Keep mine');
  await waitUntilClosed(page);
  expect(await storedValues()).toEqual(['Engine oil: green', 'Coolant: red', 'Air filter: red']);

  // clearing a value counts as a change, too
  await open('/healthcard', {});
  await setValue(page, 'Engine oil', 'clear');
  await setValue(other, 'Belts', 'Green');
  await save(other);
  await save(page);
  expect(await storedValues()).toEqual(['Coolant: red', 'Air filter: red', 'Belts: green']);

  // another checklist would replace the whole health card
  await open('/healthcard', {});
  await choose(page, 'Delivery check');
  await setValue(page, 'Vehicle washed', 'Green');
  await setValue(other, 'Belts', 'Yellow');
  await save(other);
  await press(page, 'Save');
  await expect(page.getByText('Saved now: General health check')).toBeVisible();
  await press(page, 'Use theirs');
  await expect(checkpoint(page, 'Belts').getByRole('button', { name: 'Yellow' })).toHaveAttribute('aria-pressed', 'true');
  expect(await storedValues()).toEqual(['Coolant: red', 'Air filter: red', 'Belts: yellow']);

  await open('/check-sheet', { type: 'CHECK_OUT' }, 'Delivery check');
  await setValue(other, 'Vehicle washed', 'Green');
  await setValue(page, 'Old parts shown', 'Red');
  await save(other);
  await save(page);
  expect(await storedValues()).toEqual(['Vehicle washed: green', 'Old parts shown: red']);
});

test('if inspections are enabled, the user can inspect the vehicle before creating the order, or skip it', async ({ page }) => {
  await openAs(page);
  await send(page, 'POST', 'customer/garage/1/property/v1', { property_name: 'isInspectionEnabled', property_value: 'true' });
  await page.goto('/create-customer');
  await fillInIntake(page);
  await press(page, 'Multi-point inspection Select and continue');
  await expect(page.getByText('Inspection sheet')).toBeVisible();
  await press(page, 'Back');
  await press(page, 'Skip inspection');
  await expect(page.getByText('Repair order')).toBeVisible();
  await says(page, 'KA01ZZ9999');
});
