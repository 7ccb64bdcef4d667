import type { Page } from '@playwright/test';
import type { Order } from '../src/backend/orders';
import type { OrderStatus } from '../src/backend/words';
import { openWith } from './support/session';
import { expect, failNext, openAs, people, press, send, test } from './support/test';

const badge = (page: Page) => page.locator('app-summary-card .vm-status');
const figure = (page: Page, label: string) => page.locator('app-amounts-card .vm-fact').filter({ hasText: label });
const stored = (page: Page, { order_id }: Order) => send<Order>(page, 'GET', `oms/order/data?order_id=${order_id}`);

async function findOrder(page: Page, status: OrderStatus, fits: (order: Order) => unknown = () => true): Promise<Order> {
  const query = `garage_id=1&statuses=${status}&page=0&include_invoice=true&include_payment=true`;
  const { orders } = await send<{ orders: Order[] }>(page, 'GET', `oms/order/search/v3?${query}`);
  return orders.find((order) => order.order_type === 'REPAIR_ORDER' && fits(order))!;
}

test('work goes on from open to ready, past failures and a colleague', async ({ page }) => {
  await openAs(page);
  const order = await findOrder(page, 'CREATED', ({ services_break_up }) => services_break_up.length > 1);
  // whatever else can't be loaded, the order stands
  for (const path of ['oms/payment', 'oms/invoice/v2', 'oms/healthcard/v2', 'oms/expense/v3', 'oms/tags/all'])
    await failNext(page, { method: 'GET', path, status: 500 });
  await openWith(page, '/order-details', { order });
  await expect(page.getByText('Something went wrong, Please contact Administrator.')).toHaveCount(1);
  await expect(badge(page)).toHaveText('CREATED');
  await press(page, 'Refresh');

  await press(page, 'In progress');
  await failNext(page, { method: 'PUT', path: 'oms/order/:id', status: 500 });
  await press(page, 'YES');
  await expect(badge(page)).toHaveText('CREATED');
  await press(page, 'In progress');
  await press(page, 'YES');
  await expect(badge(page)).toHaveText('IN_PROGRESS');

  // what was ticked outlives a failure
  const [first] = order.services_break_up;
  const services = page.locator('app-items-card').first();
  await services.getByRole('button', { name: 'PROGRESS' }).click();
  const tick = services.getByRole('checkbox').first();
  const wasDone = await tick.isChecked();
  await tick.click();
  await failNext(page, { method: 'PUT', path: 'oms/order/:id/progress', status: 500 });
  await services.getByRole('button', { name: 'save progress' }).click();
  await expect(tick).toBeEnabled();
  await expect(tick).toBeChecked({ checked: !wasDone });
  await services.getByRole('button', { name: 'save progress' }).click();
  await expect(page.getByText('Progress updated successfully!')).toBeVisible();
  await expect(tick).toBeDisabled();
  expect((await stored(page, order)).services_break_up.find(({ service_id }) => service_id === first!.service_id)?.done).toBe(!wasDone);

  // somebody else finished the work meanwhile
  await send(page, 'PUT', `oms/order/${order.order_id}`, { status: 'VEHICLE_READY' });
  await press(page, 'Vehicle ready');
  await press(page, 'YES & Notify Customer');
  await expect(page.getByText('Somebody else changed this order.')).toBeVisible();
  await expect(badge(page)).toHaveText('VEHICLE_READY');
  await expect(page.getByRole('button', { name: 'Prepare Invoice' })).toBeVisible();
});
