import type { CDPSession, Page } from '@playwright/test';
import { setTimeout as wait } from 'node:timers/promises';
import { storeSession } from '../../e2e/support/session';
import type { Measure } from './measure';

const OPENINGS = 50;
const MENU = '/tabs/menu-screen';

/** Presses a button of the menu and closes the page or dialog that it opens. Returns false if it opens none. */
async function openAndClose(page: Page, button: string): Promise<boolean> {
  const hasOpened = (menu: string) => location.pathname !== menu || !!document.querySelector('ion-modal, ion-alert, ion-action-sheet');
  await page.getByRole('button', { name: button, exact: true }).filter({ visible: true }).first().click();
  const opened = await page.waitForFunction(hasOpened, MENU, { timeout: 1500 }).catch(() => undefined);
  if (!opened) return false;
  await wait(200);
  if (new URL(page.url()).pathname === MENU) await page.keyboard.press('Escape');
  else await page.goBack();
  await page.waitForFunction(
    (menu) => location.pathname === menu && !document.querySelector('ion-modal, ion-alert, ion-action-sheet'),
    MENU,
  );
  return true;
}

/** Returns the memory used by the page's scripts in MB, after a garbage collection. */
async function measureMemory(session: CDPSession): Promise<number> {
  await wait(1000);
  await session.send('HeapProfiler.collectGarbage');
  return (await session.send('Runtime.getHeapUsage')).usedSize / 1e6;
}

const measure: Measure = async ({ browser, app }) => {
  const context = await browser.newContext({ baseURL: app, viewport: { width: 390, height: 844 }, reducedMotion: 'reduce' });
  await storeSession(context);
  const page = await context.newPage();
  const session = await context.newCDPSession(page);
  await page.goto(MENU, { waitUntil: 'networkidle' });

  const buttons: string[] = [];
  const labels = await page.locator('ion-content ion-label').filter({ visible: true }).allInnerTexts();
  for (const label of labels) if (await openAndClose(page, label)) buttons.push(label);
  const openMany = async () => {
    for (let count = 0; count < OPENINGS; count++) await openAndClose(page, buttons[count % buttons.length]!);
    return measureMemory(session);
  };
  // the first round also loads and compiles code, which rightly stays in memory
  const before = await openMany();
  const after = await openMany();
  await context.close();
  return [{ name: `Memory after ${OPENINGS} pages and dialogs`, value: after, relativeLimit: 1.1 * before, unit: 'MB' }];
};
export default measure;
