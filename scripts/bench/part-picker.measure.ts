import { openWith, storeSession } from '../../e2e/support/session';
import { median, type Measure } from './measure';

const ROWS = 100;
const SEARCHES = 20;
const SLOWER = 4;
/** Each finds more than a page of parts, and none of the other's. */
const WORDS = ['brake', 'ter'];

const given = { mode: 'CREATE', userInfo: { user_id: 1, display_name: 'Customer' }, vehicleInfo: { user_car_id: 1 } };

/** From the answer to a search to all its rows. */
const measure: Measure = async ({ browser, app }) => {
  const context = await browser.newContext({ baseURL: app, viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
  await storeSession(context);
  const page = await context.newPage();
  await openWith(page, '/create-repair-order', given);
  await page.getByRole('button', { name: 'Add part' }).click();
  await page.locator('ion-modal tbody tr').last().waitFor();
  await page.waitForLoadState('networkidle');
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: SLOWER });

  const times: number[] = [];
  for (let search = 0; search < SEARCHES; search++) {
    times.push(
      await page.evaluate(
        async ([word, count]) => {
          const field = document.querySelector<HTMLInputElement>('ion-modal ion-searchbar input')!;
          const names = document.querySelector('ion-modal')!.getElementsByTagName('b');
          performance.clearResourceTimings();
          field.value = word;
          field.dispatchEvent(new InputEvent('input', { bubbles: true }));
          const { port1, port2 } = new MessageChannel();
          do {
            await new Promise(requestAnimationFrame);
            // comes right behind the frame: what is there then has been drawn
            await new Promise((resolve) => {
              port1.onmessage = resolve;
              port2.postMessage('');
            });
          } while (names.length < count || !names[count - 1]!.textContent.toLowerCase().includes(word));
          const answer = performance.getEntriesByType('resource').find(({ name }) => name.includes('oms/part/v3'));
          return performance.now() - (answer as PerformanceResourceTiming).responseEnd;
        },
        [WORDS[search % WORDS.length]!, ROWS] as const,
      ),
    );
    await page.waitForTimeout(300);
  }
  await context.close();
  return [{ name: `${ROWS} parts after their answer, median`, value: median(times), limit: 100, unit: 'ms' }];
};
export default measure;
