import { openWith, storeSession } from '../../e2e/support/session';
import { median, slowDown, type Measure } from './measure';

const ORDERS = 500;
const PAGE = 50;
const TIMES = 20;

/** Replaces the backend's response, since no customer of the sample garage has this many unpaid orders. */
const dues = (page: number) => ({
  orders: Array.from({ length: PAGE }, (_, index) => {
    const order_id = page * PAGE + index;
    return {
      order_id,
      external_order_id: 10_000 + order_id,
      invoice_id: order_id,
      total_invoice_amount: 100.1 + order_id,
      payments: [],
      invoice: { total: 100.1 + order_id, created_at: '2026-01-01T10:00:00' },
      user_vehicle_info_response: { display_name: 'Maruti Suzuki Ertiga', reg_number: 'KA51EZ6270' },
    };
  }),
  number: page,
  last: (page + 1) * PAGE >= ORDERS,
  total_elements: ORDERS,
  total_pages: ORDERS / PAGE,
});

/** Selects the first fifty orders, or deselects them. Returns the time until their total is visible. */
const chooseAll = async () => {
  const sum = document.querySelector('ion-footer .vm-total')!;
  const previous = sum.textContent;
  const start = performance.now();
  document.querySelector<HTMLElement>('ion-content .vm-card > [role=checkbox]')!.click();
  while (sum.textContent === previous) await new Promise(requestAnimationFrame);
  // the browser renders the frame before the next timer
  await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
};

const measure: Measure = async ({ browser, app }) => {
  const context = await browser.newContext({ baseURL: app, viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
  await storeSession(context);
  const page = await context.newPage();
  await page.route('**/api/oms/invoice/search?*', (route) =>
    route.fulfill({ json: dues(Number(new URL(route.request().url()).searchParams.get('page'))) }),
  );
  await openWith(page, '/customer-due-clear', { customer_data: { user_id: 1, display_name: 'Fleet' } });
  const rows = page.locator('app-due-row');
  for (let count = PAGE; count < ORDERS; count += PAGE) {
    await rows.nth(count - 1).waitFor({ state: 'attached' });
    await page.getByRole('button', { name: 'Load more' }).click();
  }
  await rows.nth(ORDERS - 1).waitFor({ state: 'attached' });
  await slowDown(page);

  const times: number[] = [];
  for (let time = 0; time < TIMES; time++) {
    times.push(await page.evaluate(chooseAll));
    await page.waitForTimeout(200);
  }
  await context.close();
  return [{ name: `Chose 50 of ${ORDERS} dues, sum shown, median`, value: median(times), limit: 100, unit: 'ms' }];
};
export default measure;
