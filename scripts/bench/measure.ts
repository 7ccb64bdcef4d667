import type { Browser, BrowserContextOptions, Locator, Page } from '@playwright/test';
import { storeSession } from '../../e2e/support/session';

/** What a measurement needs: the browser, and the addresses of our app and of the empty one. */
export interface Bench {
  browser: Browser;
  app: string;
  emptyApp: string;
}

export interface Result {
  name: string;
  value: number;
  /** The highest acceptable value on the machine described in `pace.ts`. On slower machines it is raised accordingly. */
  limit?: number;
  /**
   * The highest acceptable value compared with another one from the same run, so it is valid on any machine. If both limits are set, the
   * higher one is used.
   */
  relativeLimit?: number;
  unit: 'ms' | 'kB' | 'MB';
}

/** The type of the default export of all "….measure.ts" files. */
export type Measure = (bench: Bench) => Promise<Result[]>;

declare global {
  interface Window {
    longestBlock(work: () => Promise<void>): Promise<number>;
  }
}

/** For `addInitScript`. Adds a function that runs some work and returns the longest time in ms for which it blocked the page. */
export const installProbe = () => {
  window.longestBlock = async (work) => {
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
    await work();
    port1.close();
    return longest;
  };
};

interface Search {
  word: string;
  field: string;
  /** The search has finished when there are `count` of these elements and the last one contains the word. */
  rows: string;
  count: number;
  /** A part of the URL of the search request. */
  request: string;
}
/** Runs in the page. Searches, and returns the time from the response until its rows are visible. */
export const searchTime = async ({ word, field: fieldSelector, rows, count, request }: Search) => {
  const field = document.querySelector<HTMLInputElement>(fieldSelector)!;
  performance.clearResourceTimings();
  field.value = word;
  field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  const { port1, port2 } = new MessageChannel();
  do {
    await new Promise(requestAnimationFrame);
    // the message arrives directly after the frame, so everything that exists now has been rendered
    await new Promise((resolve) => {
      port1.onmessage = resolve;
      port2.postMessage('');
    });
  } while (!document.querySelectorAll(rows)[count - 1]?.textContent.toLowerCase().includes(word.toLowerCase()));
  const response = performance.getEntriesByType('resource').find(({ name }) => name.includes(request));
  return performance.now() - (response as PerformanceResourceTiming).responseEnd;
};

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!;

export const SLOWDOWN = 4;

/** Slows down the page to a quarter of this machine's speed. */
export const slowDown = async (page: Page) => {
  await page.waitForLoadState('networkidle');
  await (await page.context().newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
};

const PHONE = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true } satisfies BrowserContextOptions;

export async function openPage({ browser, app }: Bench, options: BrowserContextOptions = PHONE): Promise<Page> {
  const context = await browser.newContext({ baseURL: app, reducedMotion: 'reduce', ...options });
  await storeSession(context);
  await context.addInitScript(installProbe);
  return context.newPage();
}

/** Runs in the page. Scrolls through the whole list quickly, and returns the longest time for which that blocked the page. */
export const scroll = async () => {
  const list = await [...document.querySelectorAll('ion-content')].at(-1)!.getScrollElement();
  return window.longestBlock(async () => {
    for (list.scrollTop = 0; list.scrollTop + list.clientHeight < list.scrollHeight - 1; list.scrollTop += 300)
      await new Promise(requestAnimationFrame);
  });
};

/** Loads a list page by page until it has `count` rows. Returns how long scrolling blocks the slowed-down page. */
export async function scrollingBlock(page: Page, rows: Locator, list: { count: number; perPage: number; more: string }): Promise<number> {
  for (let count = list.perPage; count < list.count; count += list.perPage) {
    await rows.nth(count - 1).waitFor({ state: 'attached' });
    await page.getByRole('button', { name: list.more }).click();
  }
  await rows.nth(list.count - 1).waitFor({ state: 'attached' });
  await slowDown(page);
  const blocks: number[] = [];
  for (let time = 0; time < 5; time++) blocks.push(await page.evaluate(scroll));
  await page.context().close();
  return median(blocks);
}
