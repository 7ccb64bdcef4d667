import { openWith, storeSession } from '../../e2e/support/session';
import { median, slowDown, type Measure } from './measure';

const COUNT = 300;
const TIMES = 7;

/** Replaces the backend's response. The customers' names contain the month, to tell when it is shown. */
const appointments = (from: string) => {
  const month = new Date(Date.parse(`${from}Z`) + 7 * 24 * 3600_000).toISOString().slice(0, 7);
  return Array.from({ length: COUNT }, (_, index) => ({
    appointment_id: index + 1,
    appointment_status: index % 5 ? 'CONFIRMED' : 'CANCELLED',
    customer: { display_name: `${month} Priya` },
    scheduled_date: `${month}-${String((index % 28) + 1).padStart(2, '0')}T0${index % 10}:30:00`,
  }));
};

/** Goes to the next month. Returns the time from the response until its appointments are visible. */
const nextMonth = async () => {
  const previous = document.querySelector('app-calendar-view')!.textContent.match(/\d{4}-\d\d/)![0];
  performance.clearResourceTimings();
  document.querySelector('ion-icon[name=chevron-forward]')!.closest('ion-button')!.click();
  let shown: string | undefined;
  do {
    await new Promise(requestAnimationFrame);
    shown = /\d{4}-\d\d/.exec(document.querySelector('app-calendar-view')!.textContent)?.[0];
  } while (!shown || shown === previous);
  // the browser renders the frame before the next timer
  await new Promise((resolve) => setTimeout(resolve));
  const response = performance.getEntriesByType('resource').find(({ name }) => name.includes('oms/appointment'));
  return performance.now() - (response as PerformanceResourceTiming).responseEnd;
};

const measure: Measure = async ({ browser, app }) => {
  const context = await browser.newContext({ baseURL: app, viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
  await storeSession(context);
  const page = await context.newPage();
  await page.route('**/api/oms/appointment?*', (route) => {
    const from = new URL(route.request().url()).searchParams.get('from')!;
    return route.fulfill({ json: { appointments: appointments(from), number: 0, last: true, total_pages: 1 } });
  });
  await openWith(page, '/calendar', {});
  await page.locator('app-calendar-view').getByText('Priya').first().waitFor();
  await slowDown(page);

  const times: number[] = [];
  for (let time = 0; time < TIMES; time++) {
    times.push(await page.evaluate(nextMonth));
    await page.waitForTimeout(200);
  }
  await context.close();
  return [{ name: `Month of ${COUNT} appointments, median`, value: median(times), limit: 500, unit: 'ms' }];
};
export default measure;
