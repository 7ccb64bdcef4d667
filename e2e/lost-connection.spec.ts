import type { Page } from '@playwright/test';
import type { CustomerData } from '#backend/customers';
import type { PurchaseOrder } from '#backend/purchase-orders';
import type { StockPurchase } from '#backend/stock-in';
import type { GarageVendor } from '#backend/vendors';
import { openWith } from './support/session';
import { dialog, expect, openAs, people, press, seen, send, test } from './support/test';

const MESSAGE = 'Check your internet connection or please contact administrator.';

const customers = (page: Page) => seen(page, '.vm-person bdi');
const orders = (page: Page) => seen(page, 'app-customer-order');

/** Simulates a connection that can be lost, in a browser that doesn't load a failed script again until the app is reloaded. */
async function simulateConnection(page: Page) {
  const connection = {
    isLost: false,
    /** A new version has replaced the files that failed. */
    isReplaced: false,
    /** The files also fail after the app was reloaded. */
    isBroken: false,
    /** The number of scripts that still load after the connection was lost. */
    late: 0,
    failed: new Set<string>(),
    starts: 0,
  };
  await page.route('**', (route) => {
    const request = route.request();
    if (request.isNavigationRequest()) {
      connection.starts++;
      if (!connection.isBroken) connection.failed.clear();
    }
    const isCode = request.resourceType() === 'script';
    if (connection.isLost && isCode && connection.late-- > 0) return route.continue();
    if (connection.isLost && isCode) connection.failed.add(request.url());
    const isFailed = connection.failed.has(request.url());
    if (connection.isLost || (isCode && isFailed)) return route.abort();
    return isFailed && connection.isReplaced ? route.fulfill({ status: 404 }) : route.continue();
  });
  return connection;
}

/** Opens a page without preloading the code of other pages and dialogs. Only the code for messages is loaded. */
async function openWithoutPreloading(page: Page, address: string): Promise<void> {
  await page.addInitScript(() => (window.requestIdleCallback = () => 0));
  await openAs(page, people.anita, address);
  await page.waitForFunction(() => customElements.get('ion-toast'));
}

// pages are animated here, as for most users, because the animation must work without a connection, too
test.use({ contextOptions: { reducedMotion: 'no-preference' } });

test.afterEach(({ pageErrors }) => {
  expect(pageErrors.splice(0).filter((error) => !/net::ERR|status of 404/.test(error))).toEqual([]);
});

for (const isReplaced of [false, true])
  test(`a page whose code failed to load opens when the connection is back${isReplaced ? ' with a new version' : ''}`, async ({ page }) => {
    const connection = await simulateConnection(page);
    await openWithoutPreloading(page, '/customer');
    const { customer_list } = await send<{ customer_list: CustomerData[] }>(page, 'GET', 'customer/customer/search/v2?garage_id=1');
    const lines = { services_break_up: [], parts_break_up: [] };
    const order = { garage_id: 1, order_type: 'REPAIR_ORDER', customer_id: customer_list[2]!.user_id, ...lines };
    await send(page, 'POST', 'oms/order/order', order);
    const name = await customers(page).nth(2).innerText();
    connection.isLost = true;
    await customers(page).nth(2).click();
    await expect(page.getByText(MESSAGE)).toBeVisible();
    await expect(page).toHaveURL(/\/customer$/);
    Object.assign(connection, { isLost: false, isReplaced });
    await customers(page).nth(2).click();
    await expect(orders(page).first()).toContainText(name);
    expect(connection.starts).toBe(2);
    await page.goBack();
    await expect(customers(page).nth(2)).toHaveText(name);
    await page.goForward();
    await expect(orders(page).first()).toContainText(name);
  });

test('if code still fails to load, a tap reloads the app only once', async ({ page }) => {
  const connection = await simulateConnection(page);
  await openWithoutPreloading(page, '/customer');
  connection.isLost = true;
  await customers(page).first().click();
  await expect(page.getByText(MESSAGE)).toBeVisible();
  Object.assign(connection, { isLost: false, isBroken: true });
  await customers(page).first().click();
  await expect.poll(() => connection.starts).toBe(2);
  await expect(page.getByText(MESSAGE)).toBeVisible();
  await expect(customers(page).first()).toBeVisible();
  await page.waitForLoadState('networkidle');
  expect(connection.starts).toBe(2);
  connection.isBroken = false;
  await customers(page).first().click();
  await expect(orders(page).first()).toBeVisible();
});

test('a dialog whose code failed to load opens when the connection is back, and the page keeps the input', async ({ page }) => {
  const connection = await simulateConnection(page);
  await openWithoutPreloading(page, '/create-customer');
  await page.getByRole('searchbox').fill('KA01ZZ9999');
  await press(page, 'Add new vehicle');
  await page.getByLabel('Customer name').fill('Ravi Menon');
  const make = page.getByRole('button', { name: 'Make' });
  connection.isLost = true;
  await make.click();
  await expect(page.getByText(MESSAGE)).toBeVisible();
  connection.isLost = false;
  await make.click();
  await dialog(page).getByText('Hyundai').click();
  await expect(dialog(page).getByText('i20 Petrol')).toBeVisible();
  await press(page, 'Close');
  await expect(make).toContainText('Hyundai');
  await expect(page.getByLabel('Customer name')).toHaveValue('Ravi Menon');
  expect(connection.starts).toBe(1);
});

test('if only some files of a dialog failed to load, the app reloads and keeps the input', async ({ page }) => {
  const connection = await simulateConnection(page);
  await openWithoutPreloading(page, '/create-customer');
  await page.getByRole('searchbox').fill('KA01ZZ9999');
  await press(page, 'Add new vehicle');
  await page.getByLabel('Customer name').fill('Ravi Menon');
  const make = page.getByRole('button', { name: 'Make' });
  Object.assign(connection, { isLost: true, late: 1 });
  await make.click();
  await expect(page.getByText(MESSAGE)).toBeVisible();
  connection.isLost = false;
  const started = page.waitForEvent('load');
  await make.click();
  await started;
  await make.click();
  await dialog(page).getByText('Hyundai').click();
  await expect(page.getByLabel('Customer name')).toHaveValue('Ravi Menon');
});

test('a form that was saved leads to the next page, even if the connection is lost after the response', async ({ page }) => {
  const connection = await simulateConnection(page);
  await openWithoutPreloading(page, '/tabs/private/create-stock-audit');
  await page.route('**/api/oms/stock_audit*', async (route) => {
    if (route.request().method() !== 'POST') return route.fallback();
    const response = await route.fetch();
    connection.isLost = true;
    await route.fulfill({ response });
  });
  await page.getByText('Partial audit').click();
  await press(page, 'Start');
  await press(page, 'Confirm');
  await expect(page).toHaveURL(/edit-stock-audit/);
});

test('an ordered delivery is added to the stock only once, even if the connection is lost after the response', async ({ page }) => {
  const connection = await simulateConnection(page);
  await openWithoutPreloading(page, '/tabs/private/inventory-stock-in');
  const [purchaseOrder] = await send<PurchaseOrder[]>(page, 'GET', 'oms/purchase_order/v2?garage_id=1&status=APPROVED');
  await openWith(page, '/tabs/private/inventory-stock-in', { purchaseOrder });
  await expect(page.getByRole('button', { name: purchaseOrder!.garage_vendor!.vendor_name })).toBeVisible();
  await press(page, 'Next');
  await press(page, 'Next');
  await page.route('**/api/oms/stock_purchase/v1*', async (route) => {
    const response = await route.fetch();
    connection.isLost = true;
    await route.fulfill({ response });
  });
  await press(page, 'Save');
  await press(page, 'Agree');
  await expect(page).toHaveURL(/inventory\//);
});

test("parts are returned to the vendor only once, even if the previous page can't be loaded", async ({ page }) => {
  const connection = await simulateConnection(page);
  await openWithoutPreloading(page, '/customer');
  const { part_id } = await send<{ part_id: number }>(page, 'POST', 'oms/part', { garage_id: 1, part_name: 'Tow bar', type: 'SPARE' });
  const { garage_vendor_id: vendor_id } = await send<GarageVendor>(page, 'POST', 'oms/garage_vendor', {
    garage_id: 1,
    vendor_name: 'Acme',
  });
  const [bought] = await send<StockPurchase[]>(page, 'POST', 'oms/stock_purchase/v1', {
    garage_id: 1,
    vendor_id,
    purchase_date: '2026-03-05T04:50:30',
    payment_amount: 500,
    expenses: [],
    purchase_items: [{ part_id, purchase_quantity: 5, purchase_price: 100 }],
  });
  const { purchase_order_id } = bought!;
  await openWith(page, '/expense-vendor-memo', { purchase_order_id });
  await press(page, 'Create vendor memo');
  await page.waitForURL('**/vendor-part-return/**');
  await page.reload();
  await press(page, 'Select parts to refund');
  await dialog(page).getByText('Tow bar (5)').click();
  await press(page, 'Choose');
  await page.getByRole('textbox', { name: 'Return qty' }).fill('1');
  await page.route('**/api/oms/vendor_credit_note*', async (route) => {
    if (route.request().method() !== 'POST') return route.fallback();
    const response = await route.fetch();
    connection.isLost = true;
    await route.fulfill({ response });
  });
  await press(page, 'Return');
  await expect(page.getByText('Items returned successfully')).toBeVisible();
  await expect(page.getByText(MESSAGE)).toBeVisible();
  connection.isLost = false;
  await press(page, 'Return');
  await expect(page).toHaveURL(/expense-vendor-memo/);
  // loading the missing page may reload the app
  await expect(async () => {
    expect(await send(page, 'GET', `oms/stock?garage_id=1&part_ids=${part_id}`)).toMatchObject([{ running_stock: 4 }]);
  }).toPass();
});

test('a calendar whose code failed to load opens when the connection is back', async ({ page }) => {
  const connection = await simulateConnection(page);
  await openWithoutPreloading(page, '/tally-export');
  const days = page.getByRole('button', { name: 'Date range' });
  await expect(days).toBeVisible();
  connection.isLost = true;
  await days.click();
  await expect(page.getByText(MESSAGE)).toBeVisible();
  connection.isLost = false;
  await days.click();
  await expect(page.locator('calendar-range')).toBeVisible();
  expect(connection.starts).toBe(1);
});

test('a part of a page whose code failed to load can be loaded with a tap when the connection is back', async ({ page }) => {
  const connection = await simulateConnection(page);
  await openWithoutPreloading(page, '/preferences');
  connection.isLost = true;
  await page.getByText('Terms of invoices').click();
  const again = page.getByRole('button', { name: 'Try again' });
  await again.click();
  await expect(page.getByText(MESSAGE)).toBeVisible();
  connection.isLost = false;
  await again.click();
  await expect(again).toBeHidden();
  await page.getByText('Terms of invoices').click();
  await expect(page.getByRole('textbox', { name: 'Terms of invoices' })).toBeVisible();
});

test('preloading pauses while the connection is lost', async ({ page }) => {
  const connection = await simulateConnection(page);
  const fetched = new Set<string>();
  page.on('requestfinished', (request) => request.resourceType() === 'script' && fetched.add(request.url()));
  await openAs(page, people.anita, '/customer');
  await page.waitForFunction(() => customElements.get('ion-toast'));
  connection.isLost = true;
  await expect.poll(() => connection.failed.size).toBeGreaterThan(0);
  const before = fetched.size;
  await page.waitForTimeout(1000);
  // the app has tried only the files of one page
  expect(connection.failed.size).toBeLessThan(30);
  connection.isLost = false;
  await page.getByRole('searchbox').fill('divya');
  await expect.poll(() => fetched.size).toBeGreaterThan(before + 50);
});

test('"Reload" without a connection keeps the app open', async ({ page }) => {
  const connection = await simulateConnection(page);
  await openAs(page, people.anita, '/tabs/dashboard');
  await expect(page.getByRole('button', { name: 'Reload' })).toBeVisible();
  connection.isLost = true;
  await press(page, 'Reload');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  connection.isLost = false;
  await Promise.all([page.waitForEvent('load'), press(page, 'Reload')]);
  expect(connection.starts).toBe(2);
});

test('a page that is reloaded without a connection keeps its parameters and input until the connection is back', async ({ page }) => {
  await openAs(page, people.suresh);
  await page.getByText('Suresh Gowda').click();
  const comment = page.getByLabel('Any comments?');
  await comment.fill('Seal leaks');
  await page.context().setOffline(true);
  await expect(page.reload()).rejects.toThrow('ERR_INTERNET_DISCONNECTED');
  await page.context().setOffline(false);
  await page.reload();
  await expect(comment).toHaveValue('Seal leaks');
});
