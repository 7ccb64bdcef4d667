import type { Browser } from '@playwright/test';
import { median, slowDown } from './measure';

const ROWS = 100;
const TIMES = 60;
/** What the work took, in ms, on the machine where the limits were set. */
const THERE = 25;

/** To be run in the page: a piece of work that no change of the app makes longer, up to the frame that shows it. Gives how long it takes. */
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
  // the frame that shows it comes before the next timer
  await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
};

/** How many times as long this machine takes as that one. A faster one counts as equal: frames don't come more often there. */
export async function paceOf(browser: Browser): Promise<number> {
  const page = await browser.newPage();
  await slowDown(page);
  const times: number[] = [];
  for (let time = 0; time < TIMES; time++) times.push(await page.evaluate(work, ROWS));
  await page.close();
  // in tenths: what differs from run to run moves no limit
  return Math.max(1, Math.round((median(times) / THERE) * 10) / 10);
}
