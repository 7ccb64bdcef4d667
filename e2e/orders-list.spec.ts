import type { Page } from '@playwright/test';
import type { Order } from '#backend/orders';
import { dialog, expect, failNext, openAs, people, press, says, searchField, seen, send, test, waitForLateResponse } from './support/test';

const SUMMARY = 'oms/order/summary';
const NAME = 'Rao & Sons "50%" <b>#12</b>';
const cards = (page: Page) => seen(page, 'app-order-card');
const title = (page: Page) => page.locator('ion-title .vm-heading');
const results = (page: Page) => seen(page, 'app-customer-search ion-item');
const ordersOf = (page: Page, status: string) =>
  send<{ content: Order[] }>(page, 'GET', `${SUMMARY}?garage_id=1&page=0&page_size=200&statuses=${status}`);

/** Creates so many orders that the list has several pages. */
async function addOrders(page: Page, count: number, status: string): Promise<void> {
  const { customer_id, user_car_id } = (await ordersOf(page, status)).content[0]!;
  const order = { garage_id: 1, order_type: 'REPAIR_ORDER', customer_id, user_car_id, services_break_up: [], parts_break_up: [] };
  const addOne = async () => {
    const { order_id } = await send<Order>(page, 'POST', 'oms/order/order', order);
    await send(page, 'PUT', `oms/order/${order_id}`, { status });
  };
  await Promise.all(Array.from({ length: count }, addOne));
}

/** Records the external links that the page opens. */
async function recordLinks(page: Page): Promise<() => Promise<string[]>> {
  await page.addInitScript(() => {
    const links: string[] = [];
    const open = (address: string) => {
      links.push(address);
      return window;
    };
    Object.assign(window, { links, open });
    HTMLAnchorElement.prototype.click = function () {
      links.push(this.href);
    };
  });
  return () => page.evaluate(() => (window as unknown as { links: string[] }).links);
}

test("the list of completed orders says how to see those of other months, unless it shows all of a customer's", async ({ page }) => {
  await openAs(page);
  await press(page, 'Completed Paid and delivered orders');
  const hint = page.getByText('Choose other days in the filter to see more.');
  await expect(hint).toBeVisible();
  // of any month, because on the first day of a month the list may be empty
  const { display_name } = (await ordersOf(page, 'PAYMENT_DONE')).content[0]!.user_info_response!;
  await searchField(page).fill(display_name);
  await results(page).first().click();
  await expect(hint).toBeHidden();
  await expect(cards(page).first()).toContainText(display_name);
});

test(
  'the list of finished orders is loaded completely and sorted, and customers are contacted, despite failures',
  { tag: '@sizes' },
  async ({ page, isMobile }) => {
    const links = await recordLinks(page);
    await openAs(page);
    await addOrders(page, 22, 'VEHICLE_READY');
    await page.reload();
    const count = Number(await page.locator('.vm-card', { hasText: 'Vehicle ready' }).locator('.vm-status').innerText());
    await failNext(page, { method: 'GET', path: SUMMARY, status: 500 });
    await press(page, 'Vehicle ready');
    await press(page, 'Try again');
    await expect(title(page)).toHaveText(new RegExp(`Vehicle ready +${count}`));
    await expect(cards(page)).toHaveCount(10);

    await failNext(page, { method: 'GET', path: SUMMARY, status: 500 });
    await press(page, 'Load more');
    await press(page, 'Try again');
    await expect(cards(page)).toHaveCount(20);
    for (let shown = 20; shown < count; shown += 10) {
      await expect(cards(page)).toHaveCount(shown);
      await press(page, 'Load more');
    }
    await expect(cards(page)).toHaveCount(count);
    await expect(page.getByRole('button', { name: 'Load more' })).toHaveCount(0);
    const numbers = await cards(page)
      .getByRole('button', { name: /^#\d+$/ })
      .allTextContents();
    expect(new Set(numbers).size).toBe(count);

    await press(page, 'Sort');
    const sorting = dialog(page);
    await sorting.getByRole('button', { name: 'Sort' }).click();
    await expect(page.getByText('Please select filter')).toBeVisible();
    await sorting.getByRole('radio', { name: 'Order number' }).click();
    await sorting.getByRole('radio', { name: 'Oldest first' }).click();
    await sorting.getByRole('button', { name: 'Sort' }).click();
    await expect(cards(page).first()).toContainText(numbers.sort()[0]!);

    const far = cards(page).nth(5);
    // centred, so that the click doesn't scroll
    await far.evaluate((card) => card.scrollIntoView({ block: 'center' }));
    const position = await far.boundingBox();
    const number = await far.getByRole('button', { name: /^#/ }).textContent();
    await far.click({ position: { x: 20, y: 60 } });
    await expect(page.locator('ion-content').getByText(number!).last()).toBeVisible();
    await expect(page).toHaveURL(/order-details/);
    await page.getByRole('button', { name: 'Back' }).filter({ visible: true }).dblclick();
    await expect(far).toBeVisible();
    expect(await far.boundingBox()).toEqual(position);

    const logged: string[] = [];
    page.on('request', (request) => void (request.url().includes('user_activity') && logged.push(request.postData()!)));
    const card = cards(page).first();
    await card.getByRole('button', { name: 'WhatsApp' }).dblclick();
    await expect.poll(links).toEqual([expect.stringMatching(/^https:.+\/send\?text=.+&phone=91\d{10}$/)]);
    if (isMobile) {
      await card.getByRole('button', { name: 'Call' }).click();
      await press(page, 'Cancel');
      await card.getByRole('button', { name: 'Call' }).click();
      await page.getByPlaceholder('Add note').fill('Rings back at 5');
      await page.locator('ion-alert').getByRole('button', { name: 'Call' }).click();
      await expect.poll(links).toEqual([expect.anything(), expect.stringMatching(/^tel:\+91\d{10}$/)]);
    } else {
      const options = card.getByRole('button', { name: 'Options' });
      await options.hover();
      await expect(page.getByRole('menuitem')).not.toHaveCount(0);
      // after closing the menu with Escape, the same button opens it again
      await options.press('Escape');
      await expect(page.getByRole('menuitem')).toHaveCount(0);
      await options.press('Enter');
      await page.getByRole('menuitem', { name: 'Add note' }).click();
      await page.getByPlaceholder('Add note').fill('Rings back at 5');
      await press(page, 'Add');
    }
    await expect.poll(() => logged).toEqual([expect.stringContaining('"WHATSAPP"'), expect.stringContaining('Rings back at 5')]);
    await expect(page).toHaveURL(/repair-order/);
  },
);

test('due orders are filtered by date and by credit', async ({ page }) => {
  await openAs(page);
  const { total_due, credit_total_due } = await send<Record<string, number>>(page, 'GET', 'oms/order/due/v2?garageId=1');
  const money = (amount = 0) => amount.toLocaleString('en', { minimumFractionDigits: 2, maximumFractionDigits: 2 });
  await press(page, 'Payment due');
  await expect(title(page)).toHaveText(`Total due: ₹${money(total_due! + credit_total_due!)}`);

  await press(page, 'Filter');
  await page.locator('ion-select', { hasText: 'Period' }).click();
  await page.getByRole('radio', { name: 'Date range' }).click();
  await press(page, 'Apply');
  await expect(page.getByText('Please select date range')).toBeVisible();

  // from the first day of a month to the second day of the third month after it, which is one day too long
  await page.locator('app-date-range').getByText('Click to select a date').click();
  const day = (number: number) => page.locator('calendar-month').getByRole('button', { name: new RegExp(`^${number} `) });
  const go = async (way: 'Previous' | 'Next', months: number) => {
    for (let month = 0; month < months; month++) await page.locator('calendar-range').getByRole('button', { name: way }).click();
  };
  await go('Previous', 4);
  await day(1).click();
  await go('Next', 3);
  await day(2).click();
  await expect(page.getByText('Please select date range up to 3 months')).toBeVisible();
  await press(page, 'Dismiss');
  await expect(page.getByText('Click to select a date')).toBeVisible();
  await go('Previous', 3);
  await day(1).click();
  await go('Next', 3);
  await day(1).click();
  // whole days in the time zone of the garage
  const inRange = page.waitForRequest(/date_from=[\d-]+T18:30:00&date_to=[\d-]+T18:29:59/);
  await press(page, 'Apply');
  await inRange;

  await press(page, 'Filter');
  await page.locator('ion-select', { hasText: 'Period' }).click();
  await page.getByRole('radio', { name: 'Any time' }).click();
  const atAnyTime = page.waitForRequest((request) => /oms\/order\/(?!.*date_from)/.test(request.url()));
  await press(page, 'Apply');
  await atAnyTime;

  await press(page, 'Filter');
  await page.getByRole('radio', { name: 'Only orders on credit' }).click();
  await press(page, 'Apply');
  await expect(title(page)).toHaveText(`Total due: ₹${money(credit_total_due)}`);
  await expect(cards(page).first()).toBeVisible();
  await expect(cards(page).filter({ hasNotText: 'Credit' })).toHaveCount(0);
});

/** Types a text and clears the field at a moment when the search for the text is due, but the busy app hasn't handled the clearing yet. */
async function clearWhenDue(field: Element): Promise<void> {
  const bar = field.closest('ion-searchbar')!;
  const type = (value: string) => Object.assign(bar, { value }).dispatchEvent(new CustomEvent('ionInput'));
  type('Rao');
  await new Promise((resolve) => setTimeout(resolve, 900));
  const cleared = new Promise((resolve) => setTimeout(() => resolve(type(''))));
  const end = performance.now() + 600;
  while (performance.now() < end);
  await cleared;
}

test('a customer is found by any part of their data, and only the latest search counts', async ({ page }) => {
  await openAs(page);
  const { content: inWork } = await ordersOf(page, 'IN_PROGRESS');
  const { customer_id, user_car_id } = inWork[0]!;
  await send(page, 'PUT', `customer/customer/${customer_id}`, { display_name: NAME });
  await send(page, 'PUT', `customer/customer/user_car/${user_car_id}`, { reg_number: 'أبج1234' });
  await failNext(page, { method: 'GET', path: 'customer/customer/serach/universal', status: 500 });
  await searchField(page).fill('& Sons');
  await press(page, 'Try again');
  await expect(results(page)).toHaveCount(1);
  await searchField(page).fill('');
  await press(page, 'Work in progress');
  await expect(cards(page)).toHaveCount(inWork.length);

  const requested: string[] = [];
  page.on('request', (request) => void (request.url().includes('customer/search/v3') && requested.push(request.url())));
  await failNext(page, { method: 'GET', path: 'customer/customer/search/v3', delay_ms: 3000 });
  const late = page.waitForResponse(/search_string=987/);
  // a search starts one second after the user stops typing, and needs three characters
  await searchField(page).fill('98');
  await page.waitForTimeout(1200);
  expect(requested).toEqual([]);
  const search = page.waitForRequest(/search_string=987/);
  await searchField(page).fill('987');
  await search;
  const expectFound = async (typed: string) => {
    const answered = page.waitForResponse((answer) => new URL(answer.url()).searchParams.get('search_string') === typed);
    await searchField(page).fill(typed);
    await answered;
    await expect(results(page)).toHaveCount(1);
    await expect(results(page)).toContainText(NAME);
  };
  await expectFound('rao & sons "5');
  await waitForLateResponse(page, late);
  await expect(results(page)).toHaveCount(1);
  for (const typed of ['50%', '#12', '</b>', 'أبج1234']) await expectFound(typed);

  // selecting a customer cancels the search for the latest input
  await searchField(page).fill('أبج12');
  await results(page).click();
  await page.waitForTimeout(1200);
  await expect(results(page)).toHaveCount(0);
  await searchField(page).click();
  await results(page).click();
  await expect(cards(page).filter({ hasNotText: NAME })).toHaveCount(0);
  await expect(cards(page).first()).toBeVisible();
  const sorted = page.waitForRequest(/sort_by=orderId&.*user_id=\d+/);
  await press(page, 'Sort');
  await page.getByRole('radio', { name: 'Order number' }).click();
  await dialog(page).getByRole('button', { name: 'Sort' }).click();
  await sorted;
  await searchField(page).evaluate(clearWhenDue);
  await expect(searchField(page)).toHaveValue('');
  await expect(cards(page)).toHaveCount(inWork.length);
  await press(page, 'Back');
  await expect(page.getByRole('button', { name: 'Create order' })).toBeVisible();
});

test('an order is found by its number or date, and listed in a table on large screens', { tag: '@sizes' }, async ({ page, isMobile }) => {
  await openAs(page, people.anita, '/tabs/menu-screen');
  const [paid] = (await ordersOf(page, 'PAYMENT_DONE')).content;
  const results = seen(page, isMobile ? '.vm-rows .vm-card' : '.vm-rows tbody tr');
  await press(page, 'Order search');
  await press(page, 'Search');
  await expect(page.getByText('Please enter jobcard number')).toBeVisible();

  await failNext(page, { method: 'GET', path: 'oms/order/search/history', status: 500 });
  await page.getByRole('textbox', { name: 'Jobcard number' }).fill(String(paid!.external_order_id));
  await press(page, 'Search');
  await press(page, 'Try again');
  await expect(results).toHaveCount(1);
  await expect(results).toContainText('Payment received');
  if (!isMobile) {
    await press(page, 'Amount');
    await press(page, 'Amount');
    await expect(page.getByRole('columnheader', { name: 'Amount' })).toHaveAttribute('aria-sort', 'descending');
  }

  // the garage's own invoice number, which is printed on the invoice
  const number = String(paid!.invoice_number);
  await page.getByRole('radio', { name: 'By invoice number' }).click();
  await page.getByRole('textbox', { name: 'Invoice number' }).fill(number);
  await press(page, 'Search');
  await expect(results.first()).toContainText(String(paid!.external_order_id));
  await expect(results.first()).toContainText(new RegExp(`(?<!\\d)${number}(?!\\d)`));

  await page.getByRole('radio', { name: 'By date range' }).click();
  await expect(results).toHaveCount(0);
  await page.locator('ion-select', { hasText: 'Period' }).click();
  // on its first days, this month has too few orders
  await page.getByRole('radio', { name: 'Last month' }).click();
  await press(page, 'Search');
  await expect(results).toHaveCount(10);
  await press(page, 'Load more');
  await expect(results).toHaveCount(20);
  const far = results.nth(15);
  const name = (await far.locator('bdi').first().innerText()).trim();
  await far.click();
  await expect(page).toHaveURL(/order-details/);
  await says(page, name);
});
