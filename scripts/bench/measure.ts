import type { Browser, BrowserContextOptions, Locator, Page } from '@playwright/test';
import { storeSession } from '../../e2e/support/session';

/** What a measure works with: the browser and the addresses of our app and of the empty one. */
export interface Bench {
  browser: Browser;
  app: string;
  floor: string;
}

export interface Result {
  name: string;
  value: number;
  /** The longest time that is fast enough, on the machine that `pace.ts` names: on others it follows their pace. */
  limit?: number;
  /** The highest value beside something that was measured in the same run: it holds on any machine. The higher one of both counts. */
  limitHere?: number;
  unit: 'ms' | 'kB' | 'MB';
}

/** The default export of each file "….measure.ts". */
export type Measure = (bench: Bench) => Promise<Result[]>;

declare global {
  interface Window {
    longestBlock(work: () => Promise<void>): Promise<number>;
  }
}

/** For `addInitScript`: lets the page tell for how long, at most, nothing else could happen during some work. */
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
  /** The search is done when so many of them are there, the last one with the word. */
  rows: string;
  count: number;
  /** What the address of its request holds. */
  request: string;
}
/** To be run in the page: searches, and gives the time from the answer to its rows. */
export const searchTime = async ({ word, field: fieldSelector, rows, count, request }: Search) => {
  const field = document.querySelector<HTMLInputElement>(fieldSelector)!;
  performance.clearResourceTimings();
  field.value = word;
  field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  const { port1, port2 } = new MessageChannel();
  do {
    await new Promise(requestAnimationFrame);
    // the message comes right behind the frame: what is there then has been drawn
    await new Promise((resolve) => {
      port1.onmessage = resolve;
      port2.postMessage('');
    });
  } while (!document.querySelectorAll(rows)[count - 1]?.textContent.toLowerCase().includes(word.toLowerCase()));
  const answer = performance.getEntriesByType('resource').find(({ name }) => name.includes(request));
  return performance.now() - (answer as PerformanceResourceTiming).responseEnd;
};

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!;

export const SLOWER = 4;

/** From now on the page has a quarter of this machine's processor. */
export const slowDown = async (page: Page) => {
  await page.waitForLoadState('networkidle');
  await (await page.context().newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
};

const PHONE = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true } satisfies BrowserContextOptions;

export async function openPage({ browser, app }: Bench, look: BrowserContextOptions = PHONE): Promise<Page> {
  const context = await browser.newContext({ baseURL: app, reducedMotion: 'reduce', ...look });
  await storeSession(context);
  await context.addInitScript(installProbe);
  return context.newPage();
}

/** To be run in the page: scrolls once through the whole list, some screens a second, and gives the longest block. */
export const scroll = async () => {
  const list = await [...document.querySelectorAll('ion-content')].at(-1)!.getScrollElement();
  return window.longestBlock(async () => {
    for (list.scrollTop = 0; list.scrollTop + list.clientHeight < list.scrollHeight - 1; list.scrollTop += 300)
      await new Promise(requestAnimationFrame);
  });
};

/** Loads a list page by page to so many rows, and gives how long scrolling through it blocks the page, slowed down. */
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
