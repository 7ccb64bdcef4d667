import type { Browser } from '@playwright/test';

/** What a measure works with: the browser and the addresses of our app and of the empty one. */
export interface Bench {
  browser: Browser;
  app: string;
  floor: string;
}

export interface Result {
  name: string;
  value: number;
  /** The highest value that is fast enough. */
  limit: number;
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
    // comes right behind the frame: what is there then has been drawn
    await new Promise((resolve) => {
      port1.onmessage = resolve;
      port2.postMessage('');
    });
  } while (!document.querySelectorAll(rows)[count - 1]?.textContent.toLowerCase().includes(word.toLowerCase()));
  const answer = performance.getEntriesByType('resource').find(({ name }) => name.includes(request));
  return performance.now() - (answer as PerformanceResourceTiming).responseEnd;
};

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!;
