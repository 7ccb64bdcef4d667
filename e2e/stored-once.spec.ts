import type { Page } from '@playwright/test';
import type { Order } from '#backend/orders';
import { openWith } from './support/session';
import { expect, loseAnswer, openAs, people, press, send, test } from './support/test';

const dialog = (page: Page) => page.locator('ion-modal');

test('a tag is stored once, whoever sends it again, and twice on purpose', async ({ page, faults }) => {
  await openAs(page, people.anita, '/garage-tags');
  const fill = async () => {
    await page.getByRole('button', { name: 'create new tag' }).first().click();
    await dialog(page).getByLabel('Tag name').fill('Taxi fleet');
    await dialog(page).locator('ion-select').click();
    await page.getByRole('radio', { name: 'Other' }).click();
  };
  const tags = page.locator('.vm-tag', { hasText: 'Taxi fleet' });
  await fill();
  await loseAnswer(page, '**/api/oms/tags');
  await press(page, 'SAVE');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  faults.splice(0);
  await press(page, 'Close');
  await expect(page.getByText('This may be stored all the same')).toBeVisible();
  await press(page, 'Cancel');
  await page.getByRole('button', { name: 'SAVE' }).dblclick();
  await expect(page.getByText('Tag created successfully')).toBeVisible();
  await expect(tags).toHaveCount(1);

  await fill();
  // browsers send a request again by themselves when a connection breaks
  await page.route('**/api/oms/tags', async (route) => (await route.fetch(), route.continue()), { times: 1 });
  await press(page, 'SAVE');
  await expect(tags).toHaveCount(2);
  await page.reload();
  await expect(tags).toHaveCount(2);
});

test('a note that was changed after its answer got lost is neither ignored nor stored beside the first unasked', async ({
  page,
  faults,
}) => {
  await openAs(page);
  const { orders } = await send<{ orders: Order[] }>(page, 'GET', 'oms/order/search/v3?garage_id=1&statuses=IN_PROGRESS');
  const order = orders.find(({ services_break_up }) => services_break_up.length)!;
  const stored = async () =>
    (await send<{ order_note: string }[]>(page, 'GET', `oms/order_internal_notes?order_id=${order.order_id}`)).map(
      (note) => note.order_note,
    );
  await openWith(page, '/order-details', { order });
  await press(page, 'Options');
  await press(page, 'Add/View Internal Notes');
  await dialog(page).locator('ion-select').click();
  await page.locator('ion-popover').getByText(order.services_break_up[0]!.service_name).click();
  const note = dialog(page).getByRole('textbox');
  await note.fill('Brakes squeal');
  await loseAnswer(page, '**/api/oms/order_internal_notes');
  await press(page, 'Save');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  faults.splice(0);
  await note.fill('Brakes squeal in the rain');
  await press(page, 'Save');
  await expect(page.getByText('Your first try was stored after all')).toBeVisible();
  await press(page, 'Cancel');
  expect(await stored()).toEqual(['Brakes squeal']);
  await expect(note).toHaveValue('Brakes squeal in the rain');
  await press(page, 'Save');
  await press(page, 'Save as another one');
  await expect(note).toHaveValue('');
  expect((await stored()).sort()).toEqual(['Brakes squeal', 'Brakes squeal in the rain']);
});

test('a message needs no connection, not even in the first seconds', async ({ page, context, faults }) => {
  await page.goto('/');
  await press(page, 'Get started');
  const next = page.getByRole('button', { name: 'Next' });
  await next.waitFor();
  await context.setOffline(true);
  for (let time = 0; time < 2; time++) {
    await next.click();
    const message = page.getByText('Please enter mobile number to generate verification code');
    await expect(message).toBeVisible();
    await expect(message).toHaveCount(0);
  }
  faults.splice(0);
});
