import type { PageParams } from '#core/pages/page-table';
import type { DiscountCode } from '#backend/discounts';
import type { Order } from '#backend/orders';
import { findOrders, rows } from './support/orders';
import { openWith } from './support/session';
import { dialog, expect, failNext, openAs, people, press, seen, send, test, waitForDraft } from './support/test';

test('an order accepts a valid discount code, and has the full price again after the code is removed', async ({ page }) => {
  await openAs(page, people.anita);
  const orders = await findOrders(page);
  const { user_info_response: userInfo, user_vehicle_info_response: vehicleInfo } = orders[0]!;
  const create = (code: Partial<DiscountCode>) => {
    const defaults = { garage_id: 1, status: true, valid_from: '2024-01-01T00:00:00', unlimited: true };
    return send<DiscountCode>(page, 'POST', 'coupon/discount_code', { ...defaults, ...code });
  };
  await create({ discount_code: 'LEAST500', discount_type: 'PERCENTAGE', discount_value: 5, minimum_order_amount: 500 });
  await create({ discount_code: 'BIG500', discount_type: 'AMOUNT', discount_value: 500 });
  await create({ discount_code: 'CAP50', discount_type: 'PERCENTAGE', discount_value: 10, max_discount: 50 });

  const params = { mode: 'CREATE', userInfo, vehicleInfo } satisfies Partial<PageParams['CreateRepairOrder']>;
  await openWith(page, '/create-repair-order', params);
  await press(page, 'Add service');
  await dialog(page).getByRole('searchbox').fill('Vehicle wash');
  await dialog(page).getByRole('checkbox', { name: 'Vehicle wash' }).click();
  await press(page, 'Choose');
  const row = rows(page).first();
  const rate = row.getByLabel('Rate');
  const percent = row.getByLabel('Discount %');
  const code = page.getByLabel('Discount code', { exact: true });
  const apply = async (text: string) => {
    await code.fill(text);
    await press(page, 'Apply');
  };

  await rate.fill('499.99');
  await apply('LEAST500');
  await expect(page.getByText('Total estimate must be greater than minimum order value for coupon code')).toBeVisible();
  await expect(code).toHaveValue('LEAST500');

  await rate.fill('300');
  await press(page, 'Select code');
  await page.getByRole('radio', { name: 'BIG500' }).click();
  await dialog(page).getByRole('button', { name: 'Apply' }).click();
  await expect(page.getByText('Discount not applicable')).toBeVisible();
  await press(page, 'OK');

  // the code is valid for this service only
  await failNext(page, { method: 'GET', path: 'coupon/discount_code/validate', status: 500 });
  await apply('wash100');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  await press(page, 'Apply');
  await expect(page.getByText('WASH100')).toBeVisible();
  const total = seen(page, 'ion-footer .vm-total');
  await expect(total).toHaveText('₹ 236.00');
  const removeCode = async () => {
    await press(page, 'Remove coupon code');
    await page.locator('ion-alert').getByRole('button', { name: 'Remove coupon code' }).click();
    await expect(page.locator('ion-alert')).toHaveCount(0);
  };
  await removeCode();
  await expect(total).toHaveText('₹ 354.00');

  // two washes include a free oil filter. The backend calculates the prices; its first attempt fails
  await press(page, 'Add part');
  await dialog(page).getByRole('searchbox').fill('Oil filter');
  await dialog(page).getByRole('checkbox', { name: 'Oil filter' }).first().click();
  await press(page, 'Choose');
  const orderDiscount = page.getByLabel('Discount', { exact: true }).filter({ visible: true });
  await orderDiscount.fill('50');
  await failNext(page, { method: 'POST', path: 'coupon/discount_code/promotion/apply', status: 400, message: 'This code has expired' });
  await apply('CLEANOIL');
  await expect(page.getByText('This code has expired')).toBeVisible();
  await expect(orderDiscount).toHaveValue('50.00');
  await orderDiscount.fill('');
  await failNext(page, { method: 'POST', path: 'coupon/discount_code/promotion/apply', status: 500 });
  const failed = page.waitForResponse((answer) => answer.url().includes('promotion/apply') && !answer.ok());
  await apply('CLEANOIL');
  await failed;
  await row.getByLabel('Qty').fill('2');
  const gift = rows(page).last();
  await expect(gift.getByLabel('Discount %')).toHaveValue('100.00');
  await removeCode();
  await gift.getByRole('button', { name: 'Remove' }).click();
  await row.getByLabel('Qty').fill('1');

  await rate.fill('1000');
  await percent.fill('20');
  await apply('CAP50');
  await expect(page.getByText('The order already has a higher discount than this code gives')).toBeVisible();
  await expect(total).toHaveText('₹ 944.00');
  await percent.fill('0');
  await press(page, 'Apply');
  await expect(percent).toHaveValue('5.00');
  await row.getByLabel('Qty').fill('2');
  await expect(percent).toHaveValue('2.50');
  await waitForDraft(page, '"quantity":"2"');
  await page.reload();
  await expect(page.getByText('CAP50')).toBeVisible();
  await expect(total).toHaveText('₹ 2,301.00');

  await press(page, 'Continue');
  const stored = page.waitForResponse((answer) => answer.url().includes('oms/order/order') && answer.request().method() === 'POST');
  await press(page, 'Create repair order');
  await press(page, 'Without signature');
  const order = (await (await stored).json()) as Order;
  expect(order).toMatchObject({ discount_code: 'CAP50', total_invoice_amount: 2301 });
  const uses = async () =>
    (await send<DiscountCode>(page, 'GET', 'coupon/discount_code/validate?garage_id=1&discount_code=CAP50')).used_count;
  expect(await uses()).toBe(1);

  await expect(page.getByText('Order created successfully')).toBeVisible();
  await openWith(page, '/create-repair-order', { mode: 'EDIT', order, userInfo, vehicleInfo });
  await expect(percent).not.toBeEditable();
  await removeCode();
  await expect(total).toHaveText('₹ 2,360.00');
  await press(page, 'Update order');
  await expect(page.getByText('Order updated successfully')).toBeVisible();
  expect(await uses()).toBe(0);
});
