import { storeSession } from '../../e2e/support/session';
import { median, type Bench, type Measure } from './measure';

const ROUNDS = 7;
const SLOWER = 4;

/** Opens the address as new and gives the time until the page's text is painted, and the kB of script loaded until then. */
async function open(browser: Bench['browser'], baseURL: string, signedIn = false) {
  const context = await browser.newContext({ baseURL, viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
  if (signedIn) await storeSession(context);
  const page = await context.newPage();
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
  const scripts: Promise<number>[] = [];
  page.on('requestfinished', (request) => {
    if (request.resourceType() === 'script') scripts.push(request.sizes().then(({ responseBodySize }) => responseBodySize));
  });
  await page.goto('/', { waitUntil: 'commit' });
  const time = await page.evaluate(async () => {
    for (;;) {
      await new Promise(requestAnimationFrame);
      if (performance.now() > 60_000) throw new Error('Nothing is painted after a minute');
      const pages = [...document.querySelectorAll('ion-content')].filter((one) => one.textContent.trim());
      if (!pages.some((one) => one.checkVisibility({ opacityProperty: true, visibilityProperty: true }))) continue;
      // the frame that shows it comes before the next timer
      await new Promise((resolve) => setTimeout(resolve));
      return performance.now();
    }
  });
  const sizes = await Promise.all(scripts);
  const result = { time, script: sizes.reduce((sum, size) => sum + size, 0) / 1000 };
  await context.close();
  return result;
}

const measure: Measure = async ({ browser, app, floor }) => {
  const openings = {
    empty: () => open(browser, floor),
    first: () => open(browser, app),
    home: () => open(browser, app, true),
  };
  const times = { empty: [] as number[], first: [] as number[], home: [] as number[] };
  // the servers compress their files at the first request
  const script = { empty: (await openings.empty()).script, first: (await openings.first()).script };
  await openings.home();
  for (let round = 0; round < ROUNDS; round++)
    for (const name of ['empty', 'first', 'home'] as const) times[name].push((await openings[name]()).time);

  const floorTime = median(times.empty);
  return [
    { name: 'First page without a session', value: median(times.first), limit: 1.3 * floorTime, unit: 'ms' },
    { name: 'Home with a stored session', value: median(times.home), limit: 1.3 * floorTime, unit: 'ms' },
    { name: 'Script for the first page', value: script.first, limit: 1.5 * script.empty, unit: 'kB' },
  ];
};
export default measure;
