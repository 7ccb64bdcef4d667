import type { Page } from '@playwright/test';
import type { Order } from '#backend/orders';
import type { OrderStatus } from '#backend/value-types';
import { formatAmount } from '#rules/money/rounding';
import { figure, findOrders } from './support/orders';
import { openWith } from './support/session';
import { answer, dialog, expect, failNext, fileBehind, loseAnswer, openAs, people, press, seen, send, test } from './support/test';

const badge = (page: Page) => page.locator('app-summary-card .vm-status');
const stored = (page: Page, { order_id }: Order) => send<Order>(page, 'GET', `oms/order/data?order_id=${order_id}`);

async function findOrder(page: Page, status: OrderStatus, matches: (order: Order) => unknown = () => true): Promise<Order> {
  return (await findOrders(page, `order_type=REPAIR_ORDER&statuses=${status}`)).find(matches)!;
}

test("an order goes from created to ready, despite failures and a colleague's change", async ({ page }) => {
  await openAs(page);
  const order = await findOrder(page, 'CREATED', ({ services_break_up }) => services_break_up.length > 1);
  // the order is shown even if all other requests fail
  for (const path of ['oms/payment', 'oms/invoice/v2', 'oms/healthcard/v2', 'oms/expense/v3', 'oms/tags/all'])
    await failNext(page, { method: 'GET', path, status: 500 });
  await send(page, 'POST', 'customer/garage/1/property/v1', { property_name: 'isBayEnabled', property_value: 'true' });
  await failNext(page, { method: 'GET', path: 'token/bay/order', status: 500, times: 2 });
  await openWith(page, '/order-details', { order });
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toHaveCount(1);
  await expect(badge(page)).toHaveText('Created');
  await press(page, 'Refresh');

  await press(page, 'In progress');
  await failNext(page, { method: 'PUT', path: 'oms/order/:id', status: 500 });
  await press(page, 'Yes');
  await expect(badge(page)).toHaveText('Created');
  await press(page, 'In progress');
  await press(page, 'Yes');
  await expect(badge(page)).toHaveText('In progress');

  await page.locator('app-summary-card .vm-fact').filter({ hasText: 'Order sub-status' }).getByRole('button').click();
  await page.getByRole('radio', { name: 'Test drive' }).click();
  await press(page, 'OK');
  await expect(page.locator('app-summary-card').getByText('Test drive')).toBeVisible();

  // the ticked services stay ticked after a failure
  const [first] = order.services_break_up;
  const services = page.locator('app-items-card').first();
  await services.getByRole('button', { name: 'Progress' }).click();
  const tick = services.getByRole('checkbox').first();
  const wasDone = await tick.isChecked();
  await tick.click();
  await failNext(page, { method: 'PUT', path: 'oms/order/:id/progress', status: 500 });
  await services.getByRole('button', { name: 'Save progress' }).click();
  await expect(tick).toBeEnabled();
  await expect(tick).toBeChecked({ checked: !wasDone });
  await services.getByRole('button', { name: 'Save progress' }).click();
  await expect(page.getByText('Progress updated successfully!')).toBeVisible();
  await expect(tick).toBeDisabled();
  expect((await stored(page, order)).services_break_up.find(({ service_id }) => service_id === first!.service_id)?.done).toBe(!wasDone);

  // the user's own change doesn't count as a colleague's, and the next status doesn't wait for the bays
  await page.route('**/token/bay/**', () => undefined);
  await press(page, 'Created');
  await press(page, 'Yes');
  await expect(badge(page)).toHaveText('Created');
  // nor does a change whose response was lost
  await loseAnswer(page, `**/api/oms/order/${order.order_id}?*`);
  await press(page, 'In progress');
  await press(page, 'Yes');
  await expect(badge(page)).toHaveText('In progress');

  // a colleague has finished the work meanwhile
  await send(page, 'PUT', `oms/order/${order.order_id}`, { status: 'VEHICLE_READY' });
  await press(page, 'Vehicle ready');
  await press(page, 'Yes & notify customer');
  await expect(page.getByText('A colleague has changed this order.')).toBeVisible();
  await expect(badge(page)).toHaveText('Vehicle ready');
  await expect(page.getByRole('button', { name: 'Prepare invoice' })).toBeVisible();
});

test('leaving an order with unsaved progress needs a confirmation', async ({ page }) => {
  await openAs(page, people.anita, '/order-search');
  const { external_order_id } = await findOrder(page, 'IN_PROGRESS', ({ services_break_up }) => services_break_up.length);
  await page.getByLabel('Jobcard number').fill(String(external_order_id));
  await press(page, 'Search');
  await seen(page, 'app-table').getByText(String(external_order_id), { exact: true }).click();
  const services = page.locator('app-items-card').first();
  const tick = services.getByRole('checkbox').first();
  const question = page.getByText('Do you want to continue without saving your changes?');
  await services.getByRole('button', { name: 'Progress' }).click();
  await tick.click();
  const isDone = await tick.isChecked();
  await press(page, 'Back');
  await expect(question).toBeVisible();
  await answer(page, 'Cancel');
  await expect(tick).toBeChecked({ checked: isDone });
  await services.getByRole('button', { name: 'Save progress' }).click();
  await expect(tick).toBeDisabled();
  await press(page, 'Back');
  await expect(page).toHaveURL(/order-search/);
});

/** Selects an action from the options menu. */
async function chooseAction(page: Page, action: string) {
  await press(page, 'Options');
  await press(page, action);
}

test('an order is cancelled with a new reason', async ({ page }) => {
  await openAs(page);
  const order = await findOrder(page, 'IN_PROGRESS', ({ paid_amount, inspection_id }) => paid_amount && !inspection_id);
  await openWith(page, '/order-details', { order });
  await chooseAction(page, 'Cancel order');
  await expect(page.getByText('You have already collected amount')).toContainText(`₹${formatAmount(order.paid_amount)}`);
  await press(page, 'Yes');
  await press(page, 'Submit');
  await expect(page.getByText('Please choose a reason or add one')).toBeVisible();
  await press(page, 'Add new reason');
  await page.getByLabel('Enter reason').fill('Gearbox & clutch < 50%');
  await press(page, 'Add reason');
  await failNext(page, { method: 'PUT', path: 'oms/order/:id', status: 500 });
  await press(page, 'Submit');
  await expect(page.getByText('Something went wrong. Please try again later')).toBeVisible();
  expect((await stored(page, order)).order_status).toBe('IN_PROGRESS');

  await chooseAction(page, 'Cancel order');
  await press(page, 'Yes');
  await expect(page.getByRole('radio', { name: 'Gearbox & clutch < 50%' })).toBeChecked();
  await dialog(page).getByRole('radio').first().click();
  await press(page, 'Submit');
  await expect(page.getByText(`order #${order.external_order_id} cancelled successfully`)).toBeVisible();
  await expect(page).toHaveURL(/dashboard/);
  expect((await stored(page, order)).order_status).toBe('CANCELLED');
});

test(
  'the documents of an invoiced order can be downloaded, and voiding its invoice cancels the order',
  { tag: '@sizes' },
  async ({ page, context, isMobile }) => {
    await openAs(page);
    const order = await findOrder(page, 'PAYMENT_DUE', ({ discount, paid_amount }) => discount || paid_amount);
    await openWith(page, '/order-details', { order });
    const { total_invoice_amount, invoice, discount, paid_amount } = order;
    const total = total_invoice_amount + (invoice?.adjustment ?? 0) - discount;
    const amount = (value: number) => value.toLocaleString('en', { minimumFractionDigits: 2, maximumFractionDigits: 2 });
    await expect(figure(page, 'Total')).toContainText(amount(total));
    await expect(figure(page, 'Due')).toContainText(amount(total - paid_amount));

    await chooseAction(page, 'Generate gatepass');
    await expect(page.getByText('Gatepass created successfully')).toBeVisible();
    for (const document of ['Repair order', 'Invoice', 'Gatepass']) {
      const response = await fileBehind(page, `Download: ${document}`);
      expect(response.headers()['content-type']).toBe('application/pdf');
    }
    if (!isMobile) {
      await context.grantPermissions(['clipboard-read', 'clipboard-write']);
      await press(page, 'Copy link: Invoice');
      await expect(page.getByText('Link copied to clipboard')).toBeVisible();
    }

    await chooseAction(page, 'Void invoice');
    await press(page, 'Yes');
    await expect(page.getByText('Reason for void invoice')).toBeVisible();
    await dialog(page).getByRole('radio').first().click();
    await press(page, 'Submit');
    await expect(page).toHaveURL(/dashboard/);
    expect((await stored(page, order)).order_status).toBe('CANCELLED');
  },
);

test('notes are stored with the order', async ({ page }) => {
  await openAs(page);
  const found = await findOrder(page, 'IN_PROGRESS', ({ services_break_up }) => services_break_up.length);
  // the same service again, with another discount
  const services_break_up = [...found.services_break_up, { ...found.services_break_up[0]!, discount: 100 }];
  const order = await send<Order>(page, 'PUT', `oms/order/${found.order_id}`, { services_break_up, parts_break_up: found.parts_break_up });
  await openWith(page, '/order-details', { order: await stored(page, order) });
  await chooseAction(page, 'Add/view internal notes');
  const notes = dialog(page);
  await notes.getByRole('textbox').fill('Seal "A&B" ordered');
  await press(page, 'Save');
  await expect(page.getByText('Please select service')).toBeVisible();
  await notes.locator('ion-select').click();
  await page.locator('ion-popover').getByText(order.services_break_up[0]!.service_name).click();
  await failNext(page, { method: 'POST', path: 'oms/order_internal_notes', status: 500 });
  await press(page, 'Save');
  await expect(notes.getByRole('textbox')).toHaveValue('Seal "A&B" ordered');
  await press(page, 'Save');
  await expect(notes.getByRole('paragraph').getByText('Seal "A&B" ordered')).toBeVisible();
  await press(page, 'Close');

  await press(page, 'Activity log');
  await expect(page.getByText('No activity found')).toBeVisible();
  await press(page, 'Add note');
  await page.getByPlaceholder('Add note').fill('Customer waits outside');
  await failNext(page, { method: 'POST', path: 'activity/user_activity/GLOBAL', status: 500 });
  await press(page, 'Add');
  await expect(page.getByText('Something went wrong')).toBeVisible();
  await expect(page.getByPlaceholder('Add note')).toHaveValue('Customer waits outside');
  await press(page, 'Add');
  await expect(page.getByText('Customer waits outside')).toBeVisible();
  await expect(page.getByText('Note added', { exact: true })).toBeVisible();
  await press(page, 'Back');
  await expect(badge(page)).toHaveText('In progress');
});

test('the owner manages the cancellation reasons', async ({ page }) => {
  await openAs(page, people.anita, '/invoice-reason');
  await press(page, 'Add new');
  await page.getByLabel('Enter reason').fill('Parts too dear');
  await press(page, 'Add reason');
  await expect(page.getByRole('heading', { name: 'Parts too dear' })).toBeVisible();
  await page.locator('.vm-head').filter({ hasText: 'Parts too dear' }).getByRole('button', { name: 'Edit' }).click();
  await page.getByLabel('Enter reason').fill('Parts took too long');
  await press(page, 'Update reason');
  await expect(page.getByRole('heading', { name: 'Parts took too long' })).toBeVisible();
});
