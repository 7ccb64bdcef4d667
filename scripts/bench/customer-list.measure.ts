import { storeSession } from '../../e2e/support/session';
import { median, type Measure } from './measure';

const ROWS = 500;
const SEARCHES = 10;
const SLOWER = 4;
/** Each finds a page of customers, and none of the other's. */
const NAMES = ['Divya', 'Pooja'];

/** The sample garage has fewer customers than the list must bear. */
const addCustomers = async (count: number) => {
  const { access_token: authorization } = JSON.parse(localStorage.getItem('vm.AUTH_INFO')!) as { access_token: string };
  for (let number = 0; number < count; number++) {
    const customer = { display_name: `Customer ${number}`, mobile_number: `91${9_000_000_000 + number}`, garage_id: 1, address: {} };
    const headers = { authorization, 'content-type': 'application/json' };
    const answer = await fetch('/api/customer/customer', { method: 'POST', headers, body: JSON.stringify(customer) });
    if (!answer.ok) throw new Error(await answer.text());
  }
};

/** Scrolls once through the whole list, some screens a second. Gives the longest time for which nothing else could happen. */
const scroll = async () => {
  const list = await [...document.querySelectorAll('ion-content')].at(-1)!.getScrollElement();
  let longest = 0;
  let last = performance.now();
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = () => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
    port2.postMessage('');
  };
  port2.postMessage('');
  for (list.scrollTop = 0; list.scrollTop + list.clientHeight < list.scrollHeight - 1; list.scrollTop += 300)
    await new Promise(requestAnimationFrame);
  port1.close();
  return longest;
};

/** From the answer to a search to its rows. */
const search = async (name: string) => {
  const field = document.querySelector<HTMLInputElement>('ion-searchbar input')!;
  const rows = document.getElementsByClassName('vm-person');
  performance.clearResourceTimings();
  field.value = name;
  field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  const { port1, port2 } = new MessageChannel();
  do {
    await new Promise(requestAnimationFrame);
    // comes right behind the frame: what is there then has been drawn
    await new Promise((resolve) => {
      port1.onmessage = resolve;
      port2.postMessage('');
    });
  } while (!rows[0]?.textContent.includes(name));
  const answer = performance.getEntriesByType('resource').find((one) => one.name.includes(`search_param=${name}`));
  return performance.now() - (answer as PerformanceResourceTiming).responseEnd;
};

const measure: Measure = async ({ browser, app }) => {
  const context = await browser.newContext({ baseURL: app, viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
  await storeSession(context);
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
  await page.waitForLoadState('networkidle');
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: SLOWER });

  const blocks: number[] = [];
  for (let time = 0; time < 5; time++) blocks.push(await page.evaluate(scroll));
  const times: number[] = [];
  for (let time = 0; time < SEARCHES; time++) times.push(await page.evaluate(search, NAMES[time % NAMES.length]!));
  await context.close();
  return [
    { name: `Blocked by scrolling ${ROWS} customers, median`, value: median(blocks), limit: 100, unit: 'ms' },
    { name: 'Found customers after their answer, median', value: median(times), limit: 100, unit: 'ms' },
  ];
};
export default measure;
