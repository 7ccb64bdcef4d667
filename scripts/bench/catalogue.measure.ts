import { openWith } from '../../e2e/support/session';
import { median, openPage, scrollingBlock, slowDown, type Bench, type Measure } from './measure';

const PARTS = 1000;
const CATEGORIES = 500;
/** The number of categories that fill a phone's screen. */
const SCREEN = 14;
const OPENINGS = 10;

async function scrollParts(bench: Bench): Promise<number> {
  const page = await openPage(bench);
  await page.goto('/tabs/private/garage-items-new');
  await page.locator('ion-segment-button').nth(1).click();
  const rows = page.locator('app-master-list .vm-card');
  return scrollingBlock(page, rows, { count: PARTS, perPage: 100, more: 'Load more' });
}

/** Adds categories, because the sample garage has too few for this measurement. */
const addCategories = async (count: number) => {
  const { access_token: authorization } = JSON.parse(localStorage.getItem('vm.AUTH_INFO')!) as { access_token: string };
  const headers = { authorization, 'content-type': 'application/json' };
  for (let number = 0; number < count; number++) {
    const body = JSON.stringify({ component_category_name: `Category ${number}`, garage_id: 1, type: 'SERVICE' });
    const response = await fetch('/api/oms/component_category/v1', { method: 'POST', headers, body });
    if (!response.ok) throw new Error(await response.text());
  }
};

/** Returns the time from the tap that opens the tree until categories fill the screen. All of them are on the top level. */
const openTree = async (count: number) => {
  const rows = document.getElementsByClassName('vm-branch');
  const start = performance.now();
  history.forward();
  while (rows.length < count || rows[0]!.closest('.ion-page-invisible')) await new Promise(requestAnimationFrame);
  // the browser renders the frame before the next timer
  await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
};

async function openCategories(bench: Bench): Promise<number> {
  const page = await openPage(bench);
  await page.goto('/tabs/menu-screen');
  await page.evaluate(addCategories, CATEGORIES);
  const path = '/multi-level-category';
  await openWith(page, path, { type: 'SERVICE' });
  await page.locator('.vm-branch').first().waitFor();
  await page.goto('/tabs/menu-screen');
  await slowDown(page);

  const times: number[] = [];
  for (let visit = 0; visit < OPENINGS; visit++) {
    // going forward to an entry that the app hasn't visited yet opens a new page, as a button would
    await page.evaluate((address) => {
      history.pushState({ type: 'SERVICE' }, '', address);
      history.back();
    }, `${path}/${visit}`);
    await page.waitForTimeout(300);
    times.push(await page.evaluate(openTree, SCREEN));
    await page.goBack();
    await page.locator('.vm-branch').first().waitFor({ state: 'detached' });
  }
  await page.context().close();
  return median(times.slice(1));
}

const measure: Measure = async (bench) => [
  { name: `Blocked by scrolling ${PARTS} parts, median`, value: await scrollParts(bench), limit: 100, unit: 'ms' },
  { name: `Tree of ${CATEGORIES} categories, median`, value: await openCategories(bench), limit: 300, unit: 'ms' },
];
export default measure;
