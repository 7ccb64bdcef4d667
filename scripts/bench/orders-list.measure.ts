import type { Page } from '@playwright/test';
import { storeSession } from '../../e2e/support/session';
import { send } from '../../e2e/support/test';
import type { Order } from '#backend/orders';
import { installProbe, median, slowDown, type Measure } from './measure';

const CARDS = 500;
const PAGE = 10;
/** The number of pages and cards that are measured. */
const TIMES = 10;

/** Loads the next page. Returns the longest time for which that blocked the browser. */
const loadMore = (page: Page) =>
  page.evaluate(async () => {
    const cards = document.getElementsByTagName('app-order-card');
    const { length } = cards;
    const more = [...document.querySelectorAll('ion-button')].find(({ textContent }) => textContent.includes('Load more'))!;
    return window.longestBlock(async () => {
      more.click();
      while (cards.length === length) await new Promise(requestAnimationFrame);
      await new Promise((resolve) => setTimeout(resolve, 200));
    });
  });

/** Opens the order of a card, or goes back to the list. Returns how long that takes. */
const go = (page: Page, direction: 'there' | 'back', index: number) =>
  page.evaluate(
    async ([direction, index]) => {
      const card = document.getElementsByTagName('app-order-card')[index]!;
      const list = card.closest('.ion-page')!;
      const start = performance.now();
      if (direction === 'there') card.querySelector('button')!.click();
      else history.back();
      while (!(direction === 'there' ? list.nextElementSibling : list)?.matches(':not(.ion-page-hidden, .ion-page-invisible)'))
        await new Promise(requestAnimationFrame);
      // the browser renders the frame before the next timer
      await new Promise((resolve) => setTimeout(resolve));
      return performance.now() - start;
    },
    [direction, index] as const,
  );

/** Adds orders, because the sample garage has too few for this measurement. */
async function addOrders(page: Page): Promise<void> {
  const existing = await send<{ orders: Order[]; total_elements: number }>(page, 'GET', 'oms/order/search/v3?garage_id=1&page_size=1');
  const { customer_id, user_car_id, services_break_up, parts_break_up, total_invoice_amount } = existing.orders[0]!;
  const lines = { services_break_up, parts_break_up, total_invoice_amount };
  for (let count = existing.total_elements; count < CARDS; count++)
    await send(page, 'POST', 'oms/order/order', { garage_id: 1, order_type: 'REPAIR_ORDER', customer_id, user_car_id, ...lines });
}

const measure: Measure = async ({ browser, app }) => {
  const options = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true, reducedMotion: 'reduce' } as const;
  const context = await browser.newContext({ baseURL: app, ...options });
  await storeSession(context);
  await context.addInitScript(installProbe);
  const page = await context.newPage();
  await page.goto('/repair-order');
  await addOrders(page);
  await page.reload();
  const cards = page.locator('app-order-card');
  await cards.first().waitFor();

  const blocks: number[] = [];
  for (let count = PAGE; count < CARDS; count += PAGE) {
    if (count === CARDS - TIMES * PAGE) await slowDown(page);
    blocks.push(await loadMore(page));
  }

  const there: number[] = [];
  const back: number[] = [];
  for (let index = CARDS / TIMES - 1; index < CARDS; index += CARDS / TIMES) {
    const card = cards.nth(index);
    await card.scrollIntoViewIfNeeded();
    await page.waitForTimeout(500);
    const position = await card.boundingBox();
    there.push(await go(page, 'there', index));
    await page.waitForTimeout(500);
    back.push(await go(page, 'back', index));
    if ((await card.boundingBox())?.y !== position?.y) throw new Error('The list has lost its scroll position');
  }
  await context.close();
  return [
    { name: `From ${CARDS} orders to one, median`, value: median(there), limit: 150, unit: 'ms' },
    { name: 'And back, median', value: median(back), limit: 150, unit: 'ms' },
    { name: 'Blocked by their next page, median', value: median(blocks.slice(-TIMES)), limit: 100, unit: 'ms' },
  ];
};
export default measure;
