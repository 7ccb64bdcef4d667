import { chromium, type Page } from '@playwright/test';
import { parseArgs } from 'node:util';
import { storeSession } from '../e2e/support/session';
import { people } from '../local-backend/sample/people';
import type { PageEntry } from '#core/pages/page-table';
import type { Language } from '#core/session/records';
import { pages } from '#shell/pages';
import { findChromium } from './lib/prepare.mjs';
import { freePort } from './lib/processes.mjs';
import { serve } from './lib/serve.mjs';

const USAGE = `Pictures of pages, for people to look at:
  npm run shots -- PageKey … [--path /address] [--lang ar] [--as MOBILE_NUMBER] [--full]`;
const SIZES = {
  phone: { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true },
  desktop: { viewport: { width: 1280, height: 800 } },
};

export default async function shots(args: string[]) {
  const { positionals: keys, values } = parseArgs({
    args,
    allowPositionals: true,
    options: {
      path: { type: 'string', multiple: true, default: [] },
      lang: { type: 'string', default: 'en' },
      as: { type: 'string', default: people.anita.mobile_number },
      full: { type: 'boolean', default: false },
    },
  });
  const addresses = [...keys.map(addressOf), ...values.path];
  if (!addresses.length) throw new Error(USAGE);
  const person = Object.values(people).find(({ mobile_number }) => mobile_number === values.as);
  if (!person) throw new Error(`No sample user has the number ${values.as}.`);
  if (!['en', 'ar', 'sp'].includes(values.lang)) throw new Error('The languages are en, ar and sp.');

  const service = await serve(await freePort(), { env: { DATA_FILE: ':memory:', TEST_SWITCHES: '1' }, quiet: true });
  const browser = await chromium.launch({ executablePath: findChromium() });
  for (const [size, look] of Object.entries(SIZES)) {
    const context = await browser.newContext({ ...look, baseURL: service.address, reducedMotion: 'reduce' });
    await storeSession(context, person, values.lang as Language['language_code']);
    for (const address of addresses) {
      const page = await context.newPage();
      // on a busy machine, it takes a while until the app has preloaded its other pages
      await page.goto(address, { waitUntil: 'networkidle', timeout: 120_000 });
      if (values.full) await showAll(page);
      const name = [address.replace(/^\//, '').replaceAll('/', '-') || 'start', size, ...(values.lang === 'en' ? [] : [values.lang])];
      const path = `shots/${name.join('-')}.png`;
      await page.screenshot({ path });
      console.log(path);
      await page.close();
    }
  }
  await browser.close();
  service.stop();
}

function addressOf(key: string): string {
  const entry = (pages as Record<string, PageEntry>)[key];
  if (!entry) throw new Error(`No page has the key ${key}.`);
  return `/${entry.path}`;
}

/** Makes the window as high as the content of the page, so that nothing has to be scrolled. */
async function showAll(page: Page): Promise<void> {
  const hidden = await page.evaluate(async () => {
    const content = [...document.querySelectorAll('ion-content')].findLast((item) => item.checkVisibility());
    const scroll = await content?.getScrollElement();
    return scroll ? scroll.scrollHeight - scroll.clientHeight : 0;
  });
  const { width, height } = page.viewportSize()!;
  await page.setViewportSize({ width, height: height + hidden });
}
