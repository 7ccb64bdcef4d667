import { storeSession } from '../../e2e/support/session';
import { installProbe, median, scroll, searchTime, slowDown, type Measure } from './measure';

const ROWS = 500;
const SEARCHES = 10;
/** Each name finds a full page of customers, and none that the other name finds. */
const NAMES = ['Divya', 'Pooja'];

/** Adds customers, because the sample garage has too few for this measurement. */
const addCustomers = async (count: number) => {
  const { access_token: authorization } = JSON.parse(localStorage.getItem('vm.AUTH_INFO')!) as { access_token: string };
  for (let number = 0; number < count; number++) {
    const customer = { display_name: `Customer ${number}`, mobile_number: `91${9_000_000_000 + number}`, garage_id: 1, address: {} };
    const headers = { authorization, 'content-type': 'application/json' };
    const response = await fetch('/api/customer/customer', { method: 'POST', headers, body: JSON.stringify(customer) });
    if (!response.ok) throw new Error(await response.text());
  }
};

const measure: Measure = async ({ browser, app }) => {
  const context = await browser.newContext({ baseURL: app, viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
  await storeSession(context);
  await context.addInitScript(installProbe);
  const page = await context.newPage();
  await page.goto('/');
  await page.evaluate(addCustomers, ROWS);
  await page.goto('/customer');
  const rows = page.locator('.vm-person');
  await rows.first().waitFor();
  for (let count = await rows.count(); count < ROWS; count = await rows.count()) {
    await rows.last().scrollIntoViewIfNeeded();
    await rows.nth(count).waitFor({ state: 'attached' });
  }
  await slowDown(page);

  const blocks: number[] = [];
  for (let time = 0; time < 5; time++) blocks.push(await page.evaluate(scroll));
  const times: number[] = [];
  for (let time = 0; time < SEARCHES; time++) {
    const word = NAMES[time % NAMES.length]!;
    const where = { field: 'ion-searchbar input', rows: '.vm-person', count: 1, request: `search_param=${word}` };
    times.push(await page.evaluate(searchTime, { word, ...where }));
  }
  await context.close();
  return [
    { name: `Blocked by scrolling ${ROWS} customers, median`, value: median(blocks), limit: 100, unit: 'ms' },
    { name: 'Found customers after their response, median', value: median(times), limit: 100, unit: 'ms' },
  ];
};
export default measure;
