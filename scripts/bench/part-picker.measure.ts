import { openWith, storeSession } from '../../e2e/support/session';
import { median, searchTime, slowDown, type Measure } from './measure';

const ROWS = 100;
const SEARCHES = 20;
/** Each word finds more than a page of parts, and none that the other word finds. */
const WORDS = ['brake', 'ter'];

const input = { mode: 'CREATE', userInfo: { user_id: 1, display_name: 'Customer' }, vehicleInfo: { user_car_id: 1 } };

/** Measures the time from the response to a search until all its rows are visible. */
const measure: Measure = async ({ browser, app }) => {
  const context = await browser.newContext({ baseURL: app, viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
  await storeSession(context);
  const page = await context.newPage();
  await openWith(page, '/create-repair-order', input);
  await page.getByRole('button', { name: 'Add part' }).click();
  await page.locator('ion-modal tbody tr').last().waitFor();
  await slowDown(page);

  const times: number[] = [];
  for (let search = 0; search < SEARCHES; search++) {
    const where = { field: 'ion-modal ion-searchbar input', rows: 'ion-modal b', count: ROWS, request: 'oms/part/v3' };
    times.push(await page.evaluate(searchTime, { word: WORDS[search % WORDS.length]!, ...where }));
    await page.waitForTimeout(300);
  }
  await context.close();
  return [{ name: `${ROWS} parts after their response, median`, value: median(times), limit: 100, unit: 'ms' }];
};
export default measure;
