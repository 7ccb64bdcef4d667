import { storeSession } from '../../e2e/support/session';
import { median, slowDown, type Bench, type Measure } from './measure';

const VISITS = 5;
const ORDERS = 3;

/** Returns the times from the tap on a card until the order is readable. The list has already loaded the order. */
async function openOrders({ browser, app }: Bench): Promise<number[]> {
  const context = await browser.newContext({ baseURL: app, viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
  await storeSession(context);
  const page = await context.newPage();
  await page.goto('/repair-order');
  await page.locator('app-order-card').first().waitFor();
  // no user reads a list faster than this
  await page.waitForTimeout(1000);
  await slowDown(page);

  const times: number[] = [];
  for (let index = 0; index < ORDERS; index++) {
    times.push(
      await page.evaluate(async (index) => {
        const start = performance.now();
        document.querySelectorAll<HTMLElement>('app-order-card .vm-order > :first-child')[index]!.click();
        const options = { opacityProperty: true, visibilityProperty: true };
        while (!document.querySelector('app-summary-card')?.checkVisibility(options)) await new Promise(requestAnimationFrame);
        // the browser renders the frame before the next timer
        await new Promise((resolve) => setTimeout(resolve));
        return performance.now() - start;
      }, index),
    );
    await page.waitForLoadState('networkidle');
    await page.goBack();
    await page.locator('app-summary-card').waitFor({ state: 'detached' });
    await page.waitForTimeout(500);
  }
  await context.close();
  return times;
}

const measure: Measure = async (bench) => {
  const firsts: number[] = [];
  const others: number[] = [];
  for (let visit = 0; visit < VISITS; visit++) {
    const [first, ...rest] = await openOrders(bench);
    firsts.push(first!);
    others.push(...rest);
  }
  return [
    { name: 'Order from its card, first one', value: median(firsts), limit: 300, unit: 'ms' },
    { name: 'The next ones, median', value: median(others), limit: 300, unit: 'ms' },
  ];
};
export default measure;
