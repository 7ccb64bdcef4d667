import type { Page } from '@playwright/test';
import type { GarageUser } from '#core/session/records';
import type { DiscountCode } from '#backend/discounts';
import type { Order } from '#backend/orders';
import { findOrders, rows } from './support/orders';
import { openWith } from './support/session';
import { expect, openAs, people, press, seen, send, test } from './support/test';

const total = (page: Page) => seen(page, 'ion-footer .vm-total');

/**
 * Creates an order for a service of 6,000 and two parts of 400 each, without tax. The order doesn't contain the discount that is agreed with
 * its customer.
 */
async function createOrder(page: Page): Promise<Order> {
  const orders = await findOrders(page, 'statuses=CREATED,IN_PROGRESS');
  const existing = orders.find(({ services_break_up, parts_break_up }) => services_break_up.length && parts_break_up.length)!;
  const { customer_id, user_car_id, services_break_up, parts_break_up } = existing;
  const { service_id, service_name, tax_category } = services_break_up[0]!;
  const { part_id, part_name } = parts_break_up[0]!;
  const service = { service_id, service_name, quantity: 1, unit_price: 6000, price: 6000, tax_category };
  const part = { part_id, part_name, quantity: 2, unit_price: 400, price: 800, tax_category };
  const lines = { services_break_up: [service], parts_break_up: [part], total_invoice_amount: 8024 };
  const order = { garage_id: 1, order_type: 'REPAIR_ORDER', customer_id, user_car_id, ...lines };
  const credit = { garage_id: 1, customer_id, enabled: true, service_discount: 10, part_discount: 5 };
  const [stored] = await Promise.all([send<Order>(page, 'POST', 'oms/order/order', order), send(page, 'POST', 'oms/credit', credit)]);
  return stored;
}

test('an order keeps its discount code, even if the code changes later, until the order no longer meets its conditions', async ({
  page,
}) => {
  test.slow();
  await openAs(page, people.anita);
  const conditions = { garage_id: 1, status: true, valid_from: '2024-01-01T00:00:00', unlimited: true, minimum_order_amount: 5000 };
  const code = { ...conditions, discount_code: 'BIG1000', discount_type: 'AMOUNT', discount_value: 1000 };
  const { discount_code_id } = await send<DiscountCode>(page, 'POST', 'coupon/discount_code', code);
  const order = await createOrder(page);
  const edit = async () => {
    const latest = await send<Order>(page, 'GET', `oms/order/data?order_id=${order.order_id}`);
    await openWith(page, '/create-repair-order', { mode: 'EDIT', order: latest, userInfo: latest.user_info_response });
    await expect(rows(page).first()).toBeVisible();
    await page.waitForLoadState('networkidle');
  };
  const update = async () => {
    await press(page, 'Update order');
    await expect(page.getByText('Order updated successfully')).toBeVisible();
    // waits until the editor is closed, because opening it again too early would show the previous order
    await page.locator('ion-alert').getByRole('button').click();
    await page.waitForURL((url) => !url.pathname.includes('create-repair-order'));
  };

  await edit();
  await expect(total(page)).toHaveText('₹ 8,024.00');
  await page.getByLabel('Discount code', { exact: true }).fill('BIG1000');
  await press(page, 'Apply');
  await expect(total(page)).toHaveText('₹ 6,844.00');
  await update();
  await send(page, 'PUT', `coupon/discount_code/${discount_code_id}`, { ...code, status: false, discount_value: 3000 });

  const users = await send<GarageUser[]>(page, 'GET', 'customer/garage/user?garage_id=1');
  const technician = users.find(({ mobile_number }) => mobile_number === people.suresh.mobile_number)!;
  const { part_id, part_name } = order.parts_break_up[0]!;
  const work = { user_ids: [technician.user_id], hours: 1, comment: '', note: '', item_id: part_id, item_type: 'PART' };
  await send(page, 'POST', 'oms/assignment/v2', { order_id: order.order_id, garage_id: 1, order_servicing_detail_request: [work] });
  await openWith(page, '/mechanic-work-details', { technician });
  const own = page.locator('app-work-rows', { hasText: `# ${order.external_order_id}` });
  await own.getByRole('radio', { name: part_name }).filter({ visible: true }).click();
  await page.getByLabel('Additional consumed qty:').fill('3');
  await press(page, 'Consume part');
  await page.locator('ion-alert').getByRole('button', { name: 'Consume part' }).click();
  await expect(page.getByText('consumed successfully')).toBeVisible();

  await edit();
  await expect(total(page)).toHaveText('₹ 7,316.00');
  await rows(page).first().getByRole('button', { name: 'Remove' }).click();
  await press(page, 'Update order');
  await expect(page.getByText('Total estimate must be greater than minimum order value for coupon code')).toBeVisible();
  await press(page, 'Remove coupon code');
  await page.locator('ion-alert').getByRole('button', { name: 'Remove coupon code' }).click();
  const discount = page.getByLabel('Discount', { exact: true });
  await discount.fill('100');
  await expect(total(page)).toHaveText('₹ 1,298.00');
  await update();

  await edit();
  await expect(discount).toHaveValue('100.00');
  await expect(total(page)).toHaveText('₹ 1,298.00');
});
