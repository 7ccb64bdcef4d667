import { storeSession } from '../../e2e/support/session';
import { median, SLOWER, type Bench, type Measure } from './measure';
import { openPlainPage } from './plain-page';

const ROUNDS = 7;

/** Sets `painted` to the time when the page's text stands. */
const WATCH = `(function look() {
  const pages = [...document.querySelectorAll('ion-content')].filter((one) => one.textContent.trim());
  const stands = pages.some((one) => one.checkVisibility({ opacityProperty: true, visibilityProperty: true }));
  // the frame that shows it comes before the next timer
  if (stands) setTimeout(() => (window.painted = performance.now()));
  else requestAnimationFrame(look);
})()`;
const LIMIT = 30_000;

type Stored = { name: string; value: string }[];

/** Opens the address as new, with what is stored for it, and gives the time until the page's text is painted. */
async function open(browser: Bench['browser'], address: string, stored: Stored = []): Promise<number> {
  const page = await openPlainPage(browser);
  const until = async (condition: string) => {
    for (const end = Date.now() + LIMIT; Date.now() < end; await new Promise((next) => setTimeout(next, 50)))
      if (await page.evaluate(condition)) return;
    throw new Error(`${address}: after ${LIMIT / 1000} s still not ${condition}`);
  };
  await page.send('Emulation.setDeviceMetricsOverride', { width: 390, height: 844, deviceScaleFactor: 1, mobile: true });
  if (stored.length) {
    await page.send('Page.navigate', { url: `${address}/assets/logo.svg` });
    await until(`location.protocol === 'http:' && document.readyState === 'complete'`);
    await page.evaluate(`for (const { name, value } of ${JSON.stringify(stored)}) localStorage.setItem(name, value)`);
  }
  await page.send('Page.enable');
  await page.send('Page.addScriptToEvaluateOnNewDocument', { source: WATCH });
  await page.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
  await page.send('Page.navigate', { url: `${address}/` });
  await until('window.painted');
  const time = await page.evaluate<number>('window.painted');
  await page.close();
  return time;
}

/** What a stored session consists of. */
async function sessionOf(browser: Bench['browser'], baseURL: string): Promise<Stored> {
  const context = await browser.newContext({ baseURL });
  await storeSession(context);
  const { origins } = await context.storageState();
  await context.close();
  return origins[0]!.localStorage;
}

/** The kB of script that the address loads to begin with. */
async function scriptOf(browser: Bench['browser'], baseURL: string): Promise<number> {
  const context = await browser.newContext({ baseURL });
  const page = await context.newPage();
  const scripts: Promise<number>[] = [];
  page.on('requestfinished', (request) => {
    if (request.resourceType() === 'script') scripts.push(request.sizes().then(({ responseBodySize }) => responseBodySize));
  });
  await page.goto('/', { waitUntil: 'networkidle' });
  const sizes = await Promise.all(scripts);
  await context.close();
  return sizes.reduce((sum, size) => sum + size, 0) / 1000;
}

const measure: Measure = async ({ browser, app, floor }) => {
  // the servers compress their files at the first request
  const script = { empty: await scriptOf(browser, floor), first: await scriptOf(browser, app) };
  const session = await sessionOf(browser, app);
  const openings = {
    empty: () => open(browser, floor),
    first: () => open(browser, app),
    home: () => open(browser, app, session),
  };
  const times = { empty: [] as number[], first: [] as number[], home: [] as number[] };
  await openings.home();
  for (let round = 0; round < ROUNDS; round++)
    for (const name of ['empty', 'first', 'home'] as const) times[name].push(await openings[name]());

  const floorTime = median(times.empty);
  return [
    { name: 'First page without a session', value: median(times.first), limitHere: 1.3 * floorTime, unit: 'ms' },
    { name: 'Home with a stored session', value: median(times.home), limitHere: 1.3 * floorTime, unit: 'ms' },
    { name: 'Script for the first page', value: script.first, limitHere: 1.5 * script.empty, unit: 'kB' },
  ];
};
export default measure;
