import type { GarageUser } from '#core/session/records';
import type { Order, PartBreakupItem } from '#backend/orders';
import type { ActivityLog, WorkLogGroup } from '#backend/technicians';
import { findOrders, readOrder } from './support/orders';
import { openWith } from './support/session';
import { expect, failNext, loseAnswer, openAs, people, press, segment, send, test } from './support/test';

const LOGS = '**/api/oms/activity_log';
const HOUR = 3_600_000;

test('a technician clocks in, changes to another order, uses a part and clocks out, even if responses are lost', async ({
  page,
  pageErrors,
}) => {
  await page.clock.install({ time: Date.now() - 4 * HOUR });
  await openAs(page, people.suresh);
  const technician = await page.evaluate(() => JSON.parse(localStorage.getItem('vm.GARAGE_USER_INFO')!) as GarageUser);
  const orders = await findOrders(page, 'statuses=CREATED');
  const [first, second] = orders.filter((order) => order.services_break_up.length && order.parts_break_up.length);
  const part = second!.parts_break_up[0]!;
  const assign = async ({ order_id, services_break_up: [service] }: Order, part_id?: number) => {
    const work = { user_ids: [technician.user_id], hours: 2, comment: 'Check the hoses', note: '' };
    const items = [{ ...work, item_id: service!.service_id, item_type: 'SERVICE' }];
    if (part_id) items.push({ ...work, item_id: part_id, item_type: 'PART' });
    await send(page, 'POST', 'oms/assignment/v2', { order_id, garage_id: 1, order_servicing_detail_request: items });
    return service!.service_name;
  };
  const service = await assign(first!);
  await assign(second!, part.part_id);

  const rowOf = (order: Order, name: string) =>
    page
      .locator('app-work-rows', { hasText: `# ${order.external_order_id}` })
      .getByRole('radio', { name })
      .filter({ visible: true });
  const clock = page.getByRole('timer');
  const comment = page.getByLabel('Any comments?');
  await openWith(page, '/mechanic-work-details', { technician });

  await loseAnswer(page, LOGS);
  await rowOf(first!, service).click();
  await comment.fill('Hose is new');
  await page.getByRole('button', { name: 'Clock in' }).dblclick();
  await expect(page.getByText(`${service}: clocked in successfully`)).toBeVisible();
  await expect(page.getByText('Check the hoses')).toBeVisible();
  pageErrors.splice(0);
  await segment(page, 'Jobs').click();
  await expect(page.locator('app-jobs-tab').getByText(`#${first!.external_order_id}`)).toBeVisible();
  await segment(page, 'Completed').click();
  await expect(page.getByText('No orders found')).toBeVisible();

  await page.clock.fastForward('01:30:00');
  await page.reload();
  await expect(clock).toHaveText(/^01:30:/);
  await expect(comment).toHaveValue('Hose is new');

  await press(page, 'Change work');
  await rowOf(second!, `# ${second!.external_order_id}`).click();
  await expect(page.getByText('Mark old order or service as completed')).toBeVisible();
  await comment.fill('Waits for a seal');
  await failNext(page, { method: 'PUT', path: 'oms/activity_log/switch/:id', status: 500 });
  await press(page, 'Switch');
  await expect(page.getByRole('button', { name: 'Switch' })).toBeEnabled();
  await expect(comment).toHaveValue('Waits for a seal');
  await page.getByText('Mark old order or service as completed').click();
  await press(page, 'Switch');
  await expect(page.getByText(`Switched from ${service} to order #${second!.external_order_id}`)).toBeVisible();

  await comment.fill('The seal is here');
  await page.clock.fastForward('00:20:00');
  await press(page, 'Change work');
  await rowOf(second!, part.part_name).click();
  await comment.fill('Fits well');
  await loseAnswer(page, LOGS);
  await press(page, 'Consume part');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await page.getByRole('button', { name: 'Consume part' }).dblclick();
  await expect(page.getByText(`${part.quantity} ${part.part_name} consumed successfully`)).toBeVisible();
  await expect(comment).toHaveValue('The seal is here');

  await page.getByRole('button', { name: 'Clock out' }).dblclick();
  await expect(page.getByText(`Order #${second!.external_order_id}: clocked out successfully`)).toBeVisible();
  await expect(clock).toHaveText('00:00:00');

  const logsOf = (order: Order) => send<WorkLogGroup[]>(page, 'GET', `oms/activity_log/service_group?order_id=${order.order_id}`);
  expect(await logsOf(first!)).toMatchObject([{ type: 'SERVICE', total_time: 90, note: 'Waits for a seal' }]);
  expect(await logsOf(second!)).toMatchObject([
    { type: 'PART', quantity: part.quantity, note: 'Fits well' },
    { type: 'ORDER', total_time: 20, note: 'The seal is here' },
  ]);
  const { technician_activity_logs: logs } = await send<{ technician_activity_logs: ActivityLog[] }>(
    page,
    'GET',
    `oms/activity_log?garage_id=1&page_number=0&user_id=${technician.user_id}`,
  );
  expect(logs.filter(({ order_id }) => [first!.order_id, second!.order_id].includes(order_id!))).toHaveLength(3);
});

test('technicians who share a device see only their own comments, and general work needs a comment', async ({ page }) => {
  await openAs(page, people.anita);
  const users = await send<GarageUser[]>(page, 'GET', 'customer/garage/user?garage_id=1');
  const [suresh, prakash] = [people.suresh, people.prakash].map((item) => users.find((user) => user.mobile_number === item.mobile_number)!);
  const open = (technician: GarageUser | undefined) => openWith(page, '/mechanic-work-details', { technician });
  const comment = page.getByLabel('Any comments?');

  await open(suresh);
  await page.getByRole('button', { name: 'Select service, part or order' }).click();
  await page.getByRole('radio', { name: 'General', exact: true }).click();
  await press(page, 'Clock in');
  await expect(page.getByText('Please enter comments for general service clock-in')).toBeVisible();
  await comment.fill('Tidying up');
  await open(prakash);
  await expect(comment).not.toHaveValue('Tidying up');

  await open(suresh);
  await expect(comment).toHaveValue('Tidying up');
  await page.getByRole('button', { name: 'Select service, part or order' }).click();
  await page.getByRole('radio', { name: 'General', exact: true }).click();
  await press(page, 'Clock in');
  await expect(page.getByRole('button', { name: 'Clock out' })).toBeVisible();
  const { technician_activity_logs: running } = await send<{ technician_activity_logs: ActivityLog[] }>(
    page,
    'GET',
    `oms/activity_log?garage_id=1&page_number=0&status=true&user_id=${suresh!.user_id}`,
  );
  expect(running).toMatchObject([{ type: 'GENERAL', user_name: 'Suresh Gowda', note: 'Tidying up' }]);
  expect(running[0]).not.toHaveProperty('order_id');
});

test("a part that is on several lines of an order is used line by line, without overwriting a colleague's quantity", async ({ page }) => {
  await openAs(page, people.anita);
  const users = await send<GarageUser[]>(page, 'GET', 'customer/garage/user?garage_id=1');
  const technician = users.find(({ mobile_number }) => mobile_number === people.suresh.mobile_number)!;
  const orders = await findOrders(page, 'statuses=CREATED');
  const { customer_id, parts_break_up } = orders.find((order) => order.parts_break_up.length)!;
  const { part_id, part_name } = parts_break_up[0]!;
  const line = { part_id, part_name, unit_price: 100, discount: 0 };
  const { order_id, external_order_id } = await send<Order>(page, 'POST', 'oms/order/order', {
    garage_id: 1,
    order_type: 'REPAIR_ORDER',
    customer_id,
    total_invoice_amount: 1400,
    parts_break_up: [2, 5, 7].map((quantity) => ({ ...line, quantity, price: 100 * quantity })),
  });
  const items = [{ item_id: part_id, item_type: 'PART', user_ids: [technician.user_id], note: '' }];
  await send(page, 'POST', 'oms/assignment/v2', { order_id, garage_id: 1, order_servicing_detail_request: items });
  const use = (quantity: number, shown_quantity: number) => {
    const log = { garage_id: 1, user_id: technician.user_id, type: 'PART', order_id, item_id: part_id, quantity, shown_quantity };
    return send(page, 'POST', 'oms/activity_log', { ...log, end_time: '2026-01-05T06:00:00' });
  };
  const stored = async () => {
    const { parts_break_up: lines, total_invoice_amount } = await readOrder(page, order_id);
    return { lines: lines.map(({ quantity, price, done }: PartBreakupItem) => [quantity, price, !!done]), total_invoice_amount };
  };
  const row = (quantity: number) =>
    page
      .locator('app-work-rows', { hasText: `# ${external_order_id}` })
      .getByRole('radio', { name: `${part_name} (${quantity})` })
      .filter({ visible: true });

  await openWith(page, '/mechanic-work-details', { technician });
  await row(2).click();
  await expect(row(5)).not.toBeChecked();
  await press(page, 'Consume part');
  await expect(row(2)).toBeHidden();
  expect(await stored()).toEqual({
    lines: [
      [2, 200, true],
      [5, 500, false],
      [7, 700, false],
    ],
    total_invoice_amount: 1400,
  });

  // a line that a colleague has used up leaves the list, where selecting it would use the old quantity
  await row(7).click();
  await use(6, 7);
  await press(page, 'Consume part');
  await expect(page.getByText('A colleague has changed the quantity of this part. Please check it.')).toBeVisible();
  await expect(page.locator('app-part-fields')).toContainText(/Consumed so far\s*6/);
  await expect(row(7)).toBeHidden();
  await expect(row(5)).toBeVisible();
  await press(page, 'Cancel');

  await page.getByRole('button', { name: 'Select service, part or order' }).click();
  await page.getByText('In progress').click();
  await row(2).click();
  await page.getByLabel('Additional consumed qty:').fill('1');
  const useMore = async () => {
    await press(page, 'Consume part');
    await page.getByRole('alertdialog', { name: 'Insufficient part' }).getByRole('button', { name: 'Consume part' }).click();
  };
  await use(3, 2);
  await useMore();
  await expect(page.getByText('A colleague has changed the quantity of this part. Please check it.')).toBeVisible();
  await expect(page.locator('app-part-fields')).toContainText(/Consumed so far\s*3/);
  await useMore();
  await expect(page.getByText(`1 ${part_name} consumed successfully`)).toBeVisible();
  expect(await stored()).toEqual({
    lines: [
      [4, 400, true],
      [5, 500, false],
      [6, 600, true],
    ],
    total_invoice_amount: 1500,
  });
});
