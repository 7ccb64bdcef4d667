import type { Browser } from '@playwright/test';
import { slowDown } from './measure';

const ROWS = 500;
const TIMES = 60;
/** What the work took at its quickest, in ms, on the machine where the limits were set. */
const THERE = 70;

/** To be run in the page: a piece of work that no change of the app makes longer. Gives how long it takes. */
const work = (rows: number) => {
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
  document.body.append(list);
  // asks for the layout, which would come with the next frame
  void list.offsetHeight;
  list.remove();
  return performance.now() - start;
};

/** How many times as long this machine takes as that one. A faster one counts as equal: frames don't come more often there. */
export async function paceOf(browser: Browser): Promise<number> {
  const page = await browser.newPage();
  await slowDown(page);
  const times: number[] = [];
  for (let time = 0; time < TIMES; time++) times.push(await page.evaluate(work, ROWS));
  await page.close();
  // the quickest one: what else the machine did meanwhile isn't in it
  const pace = Math.min(...times) / THERE;
  // in tenths: what differs from run to run moves no limit
  return Math.max(1, Math.round(pace * 10) / 10);
}
