import { unzipSync } from 'fflate';
import type { Page } from '@playwright/test';
import type { DiscountCode } from '#backend/discounts';
import type { Order } from '#backend/orders';
import { findOrders } from './support/orders';
import {
  dialog,
  expect,
  failNext,
  field,
  fileBehind,
  loseAnswer,
  openAs,
  people,
  press,
  reload,
  seen,
  segment,
  send,
  test,
} from './support/test';

const card = (page: Page, code: string) => seen(page, '.vm-card').filter({ hasText: code });
const tick = (page: Page, name: string) => page.getByRole('checkbox', { name }).filter({ visible: true }).click();
const findCodes = async (page: Page, text: string) => {
  const address = `coupon/discount_code/v1?garage_id=1&page_number=0&discount_code=${text}`;
  return (await send<{ discount_code_responses: DiscountCode[] }>(page, 'GET', address)).discount_code_responses;
};

/** Opens the form for a new code, and fills in what all types of codes need. */
async function startCode(page: Page, code: string, name: string) {
  await press(page, 'Create new');
  await field(page, 'Promotion code').fill(code);
  await field(page, 'Promotion name').fill(name);
  await tick(page, 'Lifetime');
  await tick(page, 'Unlimited');
}

test('discount codes of each type are created only once', async ({ page, pageErrors }) => {
  test.slow();
  await openAs(page, people.anita, '/tabs/menu-screen');
  await send(page, 'POST', 'oms/part', { garage_id: 1, part_name: 'Cabin cloth', type: 'SPARE', mrp: 90 });
  await press(page, 'Discount codes');

  await startCode(page, 'summer-10', 'Summer');
  await field(page, 'Discount value').fill('15');
  await press(page, 'Create coupon code');
  await expect(page.getByText('A promotion code can only contain letters and digits.')).toBeVisible();
  await field(page, 'Promotion code').fill('summer15');
  await field(page, 'Promotion name').click();
  await expect(page.getByText('This discount code already exists')).toBeVisible();
  await field(page, 'Promotion code').fill('summer10');
  await field(page, 'Promotion name').click();
  await expect(field(page, 'Promotion code')).toHaveValue('SUMMER10');
  // phones unload the page while the user is in another app
  await reload(page, '"SUMMER10"');
  await expect(field(page, 'Discount value')).toHaveValue('15');
  await loseAnswer(page, '**/api/coupon/discount_code/v1');
  await press(page, 'Create coupon code');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await page.getByRole('button', { name: 'Create coupon code' }).filter({ visible: true }).dblclick();
  await expect(page.getByText('Promotion code successfully generated')).toBeVisible();
  await expect(card(page, 'SUMMER10')).toContainText('0 / Unlimited');
  await expect(card(page, 'SUMMER10')).toContainText('15%');
  expect(await findCodes(page, 'SUMMER10')).toHaveLength(1);

  await startCode(page, 'OILGIFT', 'Oil gift');
  await segment(page, 'Buy and get').click();
  const [buy, get] = [page.locator('app-rule-item').first(), page.locator('app-rule-item').last()];
  await buy.locator('ion-select').click();
  await page.locator('ion-popover').getByText('Part category').click();
  await buy.getByRole('button', { name: 'Item' }).click();
  await dialog(page).getByRole('searchbox').fill('Oil');
  await dialog(page).getByText('Oils and fluids').click();
  await press(page, 'Apply');
  await buy.getByRole('button', { name: 'One more' }).click();
  await get.locator('ion-select').click();
  await page.locator('ion-popover').getByText('Part', { exact: true }).click();
  await get.getByRole('button', { name: 'Item' }).click();
  await press(page, 'Choose');
  await expect(get.getByRole('button', { name: 'Item' })).toContainText('Select item');
  await get.getByRole('button', { name: 'Item' }).click();
  await page.getByRole('radio', { name: 'Cabin cloth' }).click();
  await expect(page.getByText('Cabin cloth has no number yet.')).toBeVisible();
  await get.getByRole('button', { name: 'Item' }).click();
  await page.getByRole('radio', { name: 'Oil filter' }).first().click();
  await tick(page, 'Free');
  await expect(get.getByLabel('Discount %')).toHaveValue('100');
  await expect(get.getByLabel('Discount %')).not.toBeEditable();
  await press(page, 'Create coupon code');
  await card(page, 'OILGIFT').getByRole('button', { name: 'OILGIFT' }).click();
  const details = dialog(page);
  await expect(details).toContainText('2 x Oils and fluids');
  await expect(details).toContainText(/1 x .*Oil filter/);
  await press(page, 'Close');

  await startCode(page, 'POINTS5', 'More points');
  await segment(page, 'Loyalty cashback').click();
  const cashback = page.locator('app-cashback-part');
  await cashback.locator('ion-segment-button').first().click();
  await cashback.getByLabel('Cashback value', { exact: true }).fill('110');
  await press(page, 'Create coupon code');
  await expect(page.getByText('Loyalty cashback percentage cannot be greater than 100')).toBeVisible();
  await cashback.locator('ion-segment-button').last().click();
  await cashback.getByLabel('Cashback value', { exact: true }).fill('5');
  await field(page, 'Days to use the cashback').fill('30');
  await press(page, 'Create coupon code');
  await expect(card(page, 'POINTS5')).toContainText('30 days');

  // the way back from the list doesn't lead through the forms
  await press(page, 'Back');
  await expect(page).toHaveURL(/menu-screen/);
});

test('a discount code can be edited only after it was loaded, and lists the orders that used it', async ({ page }) => {
  await openAs(page, people.anita, '/view-discount-codes');
  const [code] = (await findCodes(page, 'WASH100')) as [DiscountCode];
  const orders = await findOrders(page, 'statuses=CREATED');
  const [order] = orders as [Order];
  await send(page, 'PUT', `oms/order/${order.order_id}`, { discount_code_id: code.discount_code_id, discount_code: 'WASH100' });

  await page.getByRole('searchbox').fill('wash');
  await expect(seen(page, '.vm-card')).toHaveCount(1);
  await failNext(page, { method: 'GET', path: 'coupon/discount_code/v1', status: 500 });
  await card(page, 'WASH100').getByRole('button', { name: 'Edit' }).click();
  await expect(page.getByRole('button', { name: 'Try again' }).filter({ visible: true })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Update coupon code' })).toBeDisabled();
  await press(page, 'Try again');
  await expect(page.getByText('Vehicle wash', { exact: true })).toBeVisible();
  await field(page, 'Discount value').fill('150');
  await press(page, 'Back');
  await press(page, 'Cancel');
  await press(page, 'Update coupon code');
  await expect(page.getByText('Discount master updated successfully')).toBeVisible();
  await expect(card(page, 'WASH100')).toContainText('₹150');
  expect(await findCodes(page, 'WASH100')).toMatchObject([
    { type: 'COUPON', discount_value: 150, applicable_for: 'SERVICE', services_list: code.services_list, life_time: true, used_count: 1 },
  ]);

  await card(page, 'WASH100').getByRole('button', { name: 'Consumption details' }).click();
  await page
    .getByRole('button', { name: String(order.external_order_id) })
    .filter({ visible: true })
    .click();
  await expect(page).toHaveURL(/order-details/);
});

test('QR codes are ordered, bundled and downloaded', async ({ page }) => {
  await openAs(page, people.anita, '/my-garage');
  await press(page, 'QR codes');
  await expect(page.getByText('QR codes not found')).toBeVisible();
  const quantity = page.getByLabel('Enter QR quantity');
  for (const [wrong, error] of [
    ['1001', 'Please enter at most 1000'],
    ['2.5', 'Please enter a whole number'],
  ] as const) {
    await quantity.fill(wrong);
    await press(page, 'Generate QR');
    await expect(page.getByText(error)).toBeVisible();
    await expect(quantity).toHaveValue(wrong);
  }
  await quantity.fill('100');
  await page.getByRole('button', { name: 'Generate QR' }).dblclick();
  await expect(page.getByText('QR code generated successfully')).toBeVisible();

  await press(page, 'QR codes');
  const request = page.getByRole('button', { name: 'Request QR download' });
  await expect(request).toHaveCount(1);
  await failNext(page, { method: 'GET', path: 'analytics/zip/invoice/qr/:g', status: 500 });
  await request.click();
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  await request.click();
  await expect(page.getByText('The QR codes are being created')).toBeVisible();
  await expect(request).toBeDisabled();
  await press(page, 'Refresh');
  const bundle = await (await fileBehind(page, 'Download QR codes')).body();
  expect(Object.keys(unzipSync(bundle))).toHaveLength(100);
});
