import { devices, type Page } from '@playwright/test';
import type { Order } from '#backend/orders';
import type { OrderStatus } from '#backend/value-types';
import { findOrders } from './support/orders';
import { openWith } from './support/session';
import { expect, failNext, openAs, people, press, send, test } from './support/test';

test.use({ userAgent: devices['Desktop Safari'].userAgent });

/** As in Safari, a window opens only during a tap, and the page behind it isn't rendered until the window is closed. */
const simulateSafari = (page: Page) =>
  page.addInitScript(() => {
    const openAlways = open.bind(window);
    const drawAlways = requestAnimationFrame.bind(window);
    let isTapped = false;
    let inFront: Window | null = null;
    const tap = () => {
      isTapped = true;
      setTimeout(() => (isTapped = false));
    };
    addEventListener('click', tap, true);
    const draw = (work: FrameRequestCallback): number => drawAlways((time) => (inFront && !inFront.closed ? void draw(work) : work(time)));
    Object.assign(window, {
      open: (...input: Parameters<typeof open>) => (inFront = isTapped ? openAlways(...input) : null),
      requestAnimationFrame: draw,
    });
  });

async function openOrder(page: Page, status: OrderStatus): Promise<Order> {
  const orders = await findOrders(page, `statuses=${status}`);
  const order = orders.find(({ order_type, user_car_id }) => order_type === 'REPAIR_ORDER' && user_car_id)!;
  await openWith(page, '/order-details', { order });
  return order;
}

const choose = (page: Page, entry: string) => async () => {
  await press(page, 'Options');
  await press(page, entry);
};

/** Returns the address of the window that `tap` opens, although the response with the address is delayed. */
async function openedBy(page: Page, path: string, tap: () => Promise<void>): Promise<URL> {
  await failNext(page, { method: 'GET', path, delay_ms: 700 });
  const opened = page.waitForEvent('popup');
  await tap();
  const window = await opened;
  await window.waitForURL(/^http/);
  expect(await window.evaluate(() => opener as unknown)).toBeNull();
  await window.close();
  return new URL(window.url());
}

/** Expects that a window that was opened for a response closes if the request fails. */
async function expectNoWindow(page: Page, path: string, tap: () => Promise<void>, message: string): Promise<void> {
  await failNext(page, { method: 'GET', path, status: 500, delay_ms: 300 });
  await tap();
  await expect(page.getByText(message)).toBeVisible();
  await expect.poll(() => page.context().pages()).toEqual([page]);
}

/** Replaces external pages and documents with empty ones, since their content doesn't matter here. */
async function emptyExternalPages(page: Page): Promise<void> {
  for (const address of ['https://api.whatsapp.com/**', '**/files/**'])
    await page
      .context()
      .route(address, (route) => (route.request().isNavigationRequest() ? route.fulfill({ body: '' }) : route.continue()));
}

test('documents and messages from the backend open at the first tap', { tag: '@sizes' }, async ({ page, isMobile }) => {
  await emptyExternalPages(page);
  await simulateSafari(page);
  await openAs(page);

  await openOrder(page, 'IN_PROGRESS');
  const whatsapp = () => press(page, 'WhatsApp');
  await expectNoWindow(page, 'oms/template/whatsapp', whatsapp, 'Something went wrong');
  expect((await openedBy(page, 'oms/template/whatsapp', whatsapp)).searchParams.get('text')).not.toBe('');
  const copy = choose(page, 'Download technician copy');
  const path = 'oms/order/:id/technician_copy';
  if (isMobile) {
    expect((await openedBy(page, path, copy)).pathname).toMatch(/pdf$/);
  } else {
    await copy();
    await press(page, 'Cancel');
    const copyAfterQuestion = async () => {
      await copy();
      await press(page, 'Download');
    };
    expect((await openedBy(page, path, copyAfterQuestion)).pathname).toMatch(/pdf$/);

    // browsers without a PDF viewer download the file
    const saved = page.context().waitForEvent('download');
    const printed = page.waitForEvent('popup');
    await press(page, 'Print: Repair order');
    const paper = await printed;
    await Promise.any([paper.waitForURL(/^blob:/), saved]);
    await paper.close();
  }

  const { customer_id, user_car_id: vehicle_id } = await openOrder(page, 'COMPLETED');
  const sticker = choose(page, 'Next service due sticker');
  await expectNoWindow(page, 'oms/reminder_sticker', sticker, 'Sticker not found');
  const next_schedule = new Date(Date.now() + 86_400_000).toISOString().slice(0, 19);
  await send(page, 'POST', 'customer/reminder', { garage_id: 1, customer_id, vehicle_id, next_schedule });
  expect((await openedBy(page, 'oms/reminder_sticker', sticker)).pathname).toMatch(/pdf$/);
  await expect(page.getByText('has blocked')).toHaveCount(0);
});

test('if a response is empty, no window opens and the user is told', { tag: '@desktop' }, async ({ page }) => {
  await openAs(page);
  await openOrder(page, 'IN_PROGRESS');
  const nothing = 'There is nothing to open. Please try again later';
  const cases: [address: string, tap: () => Promise<void>, message: string][] = [
    ['**/oms/template/whatsapp?*', () => press(page, 'WhatsApp'), nothing],
    ['**/technician_copy', choose(page, 'Download technician copy'), nothing],
    ['**/files/**', () => press(page, 'Print: Repair order'), "The document can't be downloaded. Please try again"],
  ];
  for (const [address, tap, message] of cases) {
    await page.route(address, (route) => route.fulfill({ body: '' }), { times: 1 });
    await Promise.all([expect(page.getByText(message)).toBeVisible(), tap()]);
    await expect(page.getByText(message)).toHaveCount(0);
    await expect(page.locator('ion-alert')).toHaveCount(0);
    expect(page.context().pages()).toEqual([page]);
  }
});

test("a document is shared as a file, or as a link if the browser can't share files", async ({ page, pageErrors }) => {
  await openAs(page);
  await openOrder(page, 'IN_PROGRESS');
  const shared = async (canShare: boolean) => {
    const input = page.evaluate(
      (can) =>
        new Promise<string | undefined>((take) => {
          const share = ({ files, url }: ShareData) => Promise.resolve(take(files?.[0]?.name ?? url));
          Object.assign(navigator, { canShare: () => can, share });
        }),
      canShare,
    );
    await press(page, 'Share: Repair order');
    return input;
  };
  expect(await shared(true)).toMatch(/^estimate-\d+\.pdf$/);
  expect(await shared(false)).toMatch(/^http:.*\/estimate-/);

  // if the file can't be fetched, the app doesn't share a link instead that opens on no other device
  await page.evaluate(() => Object.assign(navigator, { canShare: () => true }) && undefined);
  await page.route('**/files/**', (route) => route.abort());
  await press(page, 'Share: Repair order');
  await expect(page.getByText("Can't share. Please download and then share")).toBeVisible();
  pageErrors.splice(0);
});

test('links can be copied over http, where browsers have no clipboard object', { tag: '@desktop' }, async ({ page, context }) => {
  await openAs(page);
  await openOrder(page, 'IN_PROGRESS');
  await page.evaluate(() => Object.defineProperty(navigator, 'clipboard', { value: undefined, configurable: true }));
  await press(page, 'Copy link: Repair order');
  await expect(page.getByText('Link copied to clipboard')).toBeVisible();
  await context.grantPermissions(['clipboard-read']);
  const copied = await page.evaluate(() => {
    Reflect.deleteProperty(navigator, 'clipboard');
    return navigator.clipboard.readText();
  });
  expect(copied).toMatch(/^http:.*\/estimate-/);
});

test('a CSV file that needs a choice first opens only once, right after the choice', async ({ page }) => {
  await emptyExternalPages(page);
  await simulateSafari(page);
  await openAs(page, people.anita, '/my-vendors');
  await page.getByRole('button', { name: 'Peenya Auto Electricals' }).click();
  await press(page, 'Vendor pricing list');
  await press(page, 'CSV upload');
  const sample = page.getByText('Download sample CSV');
  const opened = openedBy(page, 'oms/vendor_price/csv', async () => {
    await sample.click();
    await page.getByRole('button', { name: 'Part and battery' }).dblclick();
  });
  expect((await opened).pathname).toMatch(/csv$/);
  await expect(page.getByText('Please keep the headers of the sample file.')).toBeVisible();
  expect(page.context().pages()).toEqual([page]);
});
