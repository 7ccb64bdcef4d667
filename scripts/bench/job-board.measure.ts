import type { Page } from '@playwright/test';
import { storeSession } from '../../e2e/support/session';
import type { TechnicianAssignment } from '#backend/technicians';
import { slowDown, type Measure } from './measure';

const ORDERS = 60;
const SERVICES = 10;
const PAGE = 10;

/** Replaces the backend's response, since no sample garage has this much work. */
const assignments = (page: number) => ({
  technician_assignments: Array.from({ length: PAGE }, (_, index): TechnicianAssignment => {
    const order_id = page * PAGE + index + 1;
    return {
      order_id,
      external_order_id: 10_000 + order_id,
      created_at: '2026-01-01T10:00:00',
      user_vehicle_info_response: { user_car_id: order_id, display_name: 'Maruti Suzuki Ertiga', reg_number: `KA51EZ${1000 + order_id}` },
      service_assignment_dtos: Array.from({ length: SERVICES }, (_, service_id) => ({
        service_id,
        service_name: `Service ${service_id}`,
        assigned_to: service_id % 2 ? [7, 8] : null,
      })),
    };
  }),
  number: page,
  last: (page + 1) * PAGE >= ORDERS,
});

/** Returns the time from the response until the last of `count` orders is visible. */
const waitForCards = async (count: number) => {
  performance.clearResourceTimings();
  const cards = document.getElementsByTagName('app-work-card');
  [...document.querySelectorAll('ion-button')].find(({ textContent }) => textContent.includes('Load more'))!.click();
  while (cards.length < count) await new Promise(requestAnimationFrame);
  // the browser renders the frame before the next timer
  await new Promise((resolve) => setTimeout(resolve));
  const response = performance.getEntriesByType('resource').find(({ name }) => name.includes('oms/assignment'));
  return performance.now() - (response as PerformanceResourceTiming).responseEnd;
};

/** Returns the time from the tap on an order until its services are visible. */
const open = async () => {
  const start = performance.now();
  document.querySelector<HTMLElement>('app-work-card [aria-expanded]')!.click();
  while (!document.querySelector('app-work-lines input')) await new Promise(requestAnimationFrame);
  await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
};

const loadAll = async (page: Page) => {
  const times: number[] = [];
  for (let count = 2 * PAGE; count <= ORDERS; count += PAGE) {
    times.push(await page.evaluate(waitForCards, count));
    await page.waitForTimeout(200);
  }
  return Math.max(...times);
};

const measure: Measure = async ({ browser, app }) => {
  const context = await browser.newContext({ baseURL: app, viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
  await storeSession(context);
  const page = await context.newPage();
  await page.route('**/api/oms/assignment?*', (route) =>
    route.fulfill({ json: assignments(Number(new URL(route.request().url()).searchParams.get('page_number'))) }),
  );
  await page.goto('/job-board');
  await page.locator('app-work-card').first().waitFor();
  await slowDown(page);

  const slowest = await loadAll(page);
  const opened = await page.evaluate(open);
  await context.close();
  return [
    { name: `Job board up to ${ORDERS} orders, each response`, value: slowest, limit: 500, unit: 'ms' },
    { name: `Order with ${SERVICES} services opened`, value: opened, limit: 500, unit: 'ms' },
  ];
};
export default measure;
