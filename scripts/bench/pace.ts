import type { Browser } from '@playwright/test';
import { median, slowDown } from './measure';

const ROWS = 100;
const TIMES = 60;
/** How many ms `work` took on the machine where the limits were set. */
const REFERENCE_MS = 25;

/**
 * Runs in the page. The work doesn't depend on the app, so its time only depends on the machine. Returns the time until the result is
 * visible.
 */
const work = async (rows: number) => {
  const start = performance.now();
  const list = document.createElement('ul');
  for (let row = 0; row < rows; row++) {
    const card = document.createElement('li');
    card.style.cssText = 'display: flex; flex-wrap: wrap; padding: 8px';
    for (const member of JSON.stringify({ row, name: `Item ${row}`, price: row * 1.18 }).split(',')) {
      const text = document.createElement('span');
      text.textContent = member;
      card.append(text);
    }
    list.append(card);
  }
  document.body.replaceChildren(list);
  await new Promise(requestAnimationFrame);
  // the browser renders the frame before the next timer
  await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
};

/**
 * Returns how many times slower this machine is than the one where the limits were set. At least 1, because a faster machine doesn't render
 * frames more often.
 */
export async function paceOf(browser: Browser): Promise<number> {
  const page = await browser.newPage();
  await slowDown(page);
  const times: number[] = [];
  for (let time = 0; time < TIMES; time++) times.push(await page.evaluate(work, ROWS));
  await page.close();
  // rounded to tenths, so that small differences between runs don't change the limits
  return Math.max(1, Math.round((median(times) / REFERENCE_MS) * 10) / 10);
}
