import type { Page } from '@playwright/test';
import type { Checklist } from '../src/backend/checklists';
import type { Inspection } from '../src/backend/inspections';
import type { Order } from '../src/backend/orders';
import { rows } from './support/new-order';
import { openWith } from './support/session';
import { expect, failNext, loseAnswer, openAs, press, send, test } from './support/test';

const stored = async (page: Page) =>
  (await send<{ inspection_list: Inspection[] }>(page, 'GET', 'oms/inspection?garage_id=1&page=0')).inspection_list;
const checkpoint = (page: Page, name: string) => page.locator('app-checkpoint-row').filter({ hasText: name });
const find = (page: Page, name: string, light: string) => checkpoint(page, name).getByRole('button', { name: light, exact: true }).click();
const total = (page: Page) => page.locator('app-sheet-total .vm-total');

async function pick(page: Page, name: string, type: 'SERVICES' | 'PARTS') {
  await checkpoint(page, name).getByRole('button', { name: type }).click();
  await page.locator('ion-modal').getByRole('checkbox').first().click();
  await press(page, 'Choose');
  await expect(page.locator('ion-modal')).toHaveCount(0);
}
async function finish(page: Page) {
  await press(page, 'Finish Inspection');
  await press(page, 'Yes');
}
async function writeNote(page: Page, name: string, note: string) {
  await checkpoint(page, name)
    .getByRole('button', { name: /^Add Note/ })
    .click();
  await page.locator('ion-modal textarea').fill(note);
  await press(page, 'Save');
}

test('a vehicle is inspected past a bad connection, and what its owner approves becomes an order', async ({ page }) => {
  await openAs(page);
  const [inspectionSheet] = await send<Checklist[]>(page, 'GET', 'oms/checklist/v2?garage_id=1&checklist_type=INSPECTION');
  const before = await stored(page);
  const { customer: userInfo, user_vehicle: vehicleInfo } = before[0]!;
  await openWith(page, '/inspection-sheet', { mode: 'CREATE', inspectionSheet, userInfo, vehicleInfo, odometer: 42_000 });

  await find(page, 'Headlamps', 'Red');
  await pick(page, 'Headlamps', 'SERVICES');
  await pick(page, 'Headlamps', 'PARTS');
  const [service, part] = [page.locator('app-proposed-item').first(), page.locator('app-proposed-item').last()];
  await service.getByRole('textbox').fill('2');
  await service.getByRole('button', { name: /price/i }).click();
  await page.getByPlaceholder('Item price').fill('150');
  await press(page, 'Add price');
  await part.getByRole('button', { name: /price/i }).click();
  await page.getByPlaceholder('Item price').fill('40');
  await press(page, 'Add price');
  await expect(total(page)).toContainText('340.00');

  // refused, the sheet is as it was; without an answer nobody knows, and one goes on
  await failNext(page, { method: 'POST', path: 'oms/inspection', status: 500 });
  await finish(page);
  await expect(page.getByText('Something went wrong, please contact administrator.')).toBeVisible();
  await loseAnswer(page, '**/api/oms/inspection?*');
  await finish(page);
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  await find(page, 'Wipers', 'Yellow');
  await page.waitForTimeout(400);
  await page.reload();
  await expect(service.getByRole('textbox')).toHaveValue('2');
  await finish(page);
  await expect(page.getByRole('button', { name: 'Skip For Now' })).toBeVisible();
  const [made, ...others] = await stored(page);
  expect(others).toHaveLength(before.length);
  expect(made).toMatchObject({ status: 'CREATED', odometer_reading: 42_000 });
  expect(made!.inspection_groups[0]!.inspection_tasks).toMatchObject([{ value: 'red' }, { value: '' }, { value: 'yellow' }, {}]);

  // what comes to mind afterwards is sent at once, or says that it wasn't
  await failNext(page, { method: 'PUT', path: 'oms/inspection/task/:id', status: 500 });
  await writeNote(page, 'Wipers', 'Leave stripes on the left');
  await expect(checkpoint(page, 'Wipers').getByText('Not saved yet')).toBeVisible();
  await press(page, 'Try again');
  await expect(checkpoint(page, 'Wipers').getByText('Not saved yet')).toBeHidden();
  const photo = await page.evaluate(() => document.createElement('canvas').toDataURL('image/jpeg').split(',')[1]!);
  const chooser = page.waitForEvent('filechooser');
  await checkpoint(page, 'Wipers')
    .getByRole('button', { name: /^Add photo/ })
    .click();
  await press(page, 'Use Camera');
  await (await chooser).setFiles({ name: 'wiper.jpg', mimeType: 'image/jpeg', buffer: Buffer.from(photo, 'base64') });
  await press(page, 'Save');
  await expect(checkpoint(page, 'Wipers').getByRole('button', { name: 'Open image' })).toBeVisible();
  await expect
    .poll(async () => (await stored(page))[0]!.inspection_groups[0]!.inspection_tasks[2])
    .toMatchObject({ garage_note: 'Leave stripes on the left', image_url: expect.stringContaining('/files/') as string });

  await service.getByRole('button', { name: /^Approve/ }).click();
  await press(page, 'Convert to repair order');
  await expect(page.getByText('Please approve/reject all services/parts.')).toBeVisible();
  await press(page, 'Ok');
  await part.getByRole('button', { name: /^Reject/ }).click();
  await page.locator('ion-modal textarea').fill('Too dear');
  await press(page, 'Save');
  await expect(total(page)).toContainText('300.00');
  await press(page, 'Convert to repair order');
  await expect(rows(page)).toHaveCount(1);
  await expect(rows(page).getByLabel('Qty')).toHaveValue('2');
  await expect(rows(page).getByLabel('Rate')).toHaveValue('150');
});

test('the inspection of an order is filled in again, and nothing is left behind unasked', async ({ page }) => {
  await openAs(page);
  const { order_id } = (await stored(page)).find(({ status }) => status === 'CONVERTED')!;
  const order = await send<Order>(page, 'GET', `oms/order/data?order_id=${order_id}`);
  await openWith(page, '/order-details', { order });
  await press(page, 'Inspection');
  await expect(checkpoint(page, 'Headlamps').getByText('Green')).toBeVisible();
  await press(page, 'Edit');
  await find(page, 'Headlamps', 'Yellow');

  await press(page, 'Back');
  await expect(page.getByText('Are you sure you want to continue?')).toBeVisible();
  await press(page, 'No');
  await failNext(page, { method: 'PUT', path: 'oms/inspection/:id', status: 500 });
  await finish(page);
  await expect(page.getByText('Something went wrong, please contact administrator.')).toBeVisible();
  await finish(page);
  await expect(page.getByRole('button', { name: 'Skip For Now' })).toBeVisible();
  const kept = (await stored(page)).find((one) => one.order_id === order_id)!;
  expect(kept).toMatchObject({ status: 'CONVERTED' });
  expect(kept.inspection_groups[0]!.inspection_tasks[0]).toMatchObject({ value: 'yellow' });
  await press(page, 'Back');
  await expect(page.locator('app-summary-card')).toBeVisible();
});
