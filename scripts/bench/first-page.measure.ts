import { storeSession } from '../../e2e/support/session';
import { median, SLOWDOWN, type Bench, type Measure } from './measure';
import { openPlainPage } from './plain-page';

const ROUNDS = 7;

/** A script for the page. It sets `painted` to the time when the page's text becomes visible. */
const WATCH_TEXT = `(function check() {
  const pages = [...document.querySelectorAll('ion-content')].filter((page) => page.textContent.trim());
  const isVisible = pages.some((page) => page.checkVisibility({ opacityProperty: true, visibilityProperty: true }));
  // the browser renders the frame before the next timer
  if (isVisible) setTimeout(() => (window.painted = performance.now()));
  else requestAnimationFrame(check);
})()`;
const TIMEOUT_MS = 30_000;

type Stored = { name: string; value: string }[];

/** Opens the address in a new browser context with this local storage. Returns the time until the page's text is visible. */
async function open(browser: Bench['browser'], address: string, stored: Stored = []): Promise<number> {
  const page = await openPlainPage(browser);
  const waitUntil = async (condition: string) => {
    for (const end = Date.now() + TIMEOUT_MS; Date.now() < end; await new Promise((next) => setTimeout(next, 50)))
      if (await page.evaluate(condition)) return;
    throw new Error(`${address}: after ${TIMEOUT_MS / 1000} s still not ${condition}`);
  };
  await page.send('Emulation.setDeviceMetricsOverride', { width: 390, height: 844, deviceScaleFactor: 1, mobile: true });
  if (stored.length) {
    await page.send('Page.navigate', { url: `${address}/assets/logo.svg` });
    await waitUntil(`location.protocol === 'http:' && document.readyState === 'complete'`);
    await page.evaluate(`for (const { name, value } of ${JSON.stringify(stored)}) localStorage.setItem(name, value)`);
  }
  await page.send('Page.enable');
  await page.send('Page.addScriptToEvaluateOnNewDocument', { source: WATCH_TEXT });
  await page.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
  await page.send('Page.navigate', { url: `${address}/` });
  await waitUntil('window.painted');
  const time = await page.evaluate<number>('window.painted');
  await page.close();
  return time;
}

/** Signs in and returns the local storage. */
async function signIn(browser: Bench['browser'], baseURL: string): Promise<Stored> {
  const context = await browser.newContext({ baseURL });
  await storeSession(context);
  const { origins } = await context.storageState();
  await context.close();
  return origins[0]!.localStorage;
}

/** The size of the scripts that are loaded at the start, in kB. */
async function measureScripts(browser: Bench['browser'], baseURL: string): Promise<number> {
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

const measure: Measure = async ({ browser, app, emptyApp }) => {
  // first of all, because the servers compress their files at the first request
  const script = { empty: await measureScripts(browser, emptyApp), first: await measureScripts(browser, app) };
  const session = await signIn(browser, app);
  const openings = {
    empty: () => open(browser, emptyApp),
    first: () => open(browser, app),
    home: () => open(browser, app, session),
  };
  const times = { empty: [] as number[], first: [] as number[], home: [] as number[] };
  await openings.home();
  for (let round = 0; round < ROUNDS; round++)
    for (const name of ['empty', 'first', 'home'] as const) times[name].push(await openings[name]());

  const emptyAppTime = median(times.empty);
  return [
    { name: 'First page without a session', value: median(times.first), relativeLimit: 1.3 * emptyAppTime, unit: 'ms' },
    { name: 'Home with a stored session', value: median(times.home), relativeLimit: 1.3 * emptyAppTime, unit: 'ms' },
    { name: 'Script for the first page', value: script.first, relativeLimit: 1.5 * script.empty, unit: 'kB' },
  ];
};
export default measure;
