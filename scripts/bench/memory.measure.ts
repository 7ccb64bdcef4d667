import type { CDPSession, Page } from '@playwright/test';
import { setTimeout as wait } from 'node:timers/promises';
import { storeSession } from '../../e2e/support/session';
import type { Measure } from './measure';

const OPENINGS = 50;
const MENU = '/tabs/menu-screen';

/** Presses a button of the menu, closes the page or dialog that it opens, and tells whether there was one. */
async function openAndClose(page: Page, button: string): Promise<boolean> {
  const away = (menu: string) => location.pathname !== menu || !!document.querySelector('ion-modal, ion-alert, ion-action-sheet');
  await page.getByRole('button', { name: button, exact: true }).filter({ visible: true }).first().click();
  const opened = await page.waitForFunction(away, MENU, { timeout: 1500 }).catch(() => undefined);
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

/** Used by the page's script, in MB, without what is only waiting to be collected. */
async function heap(session: CDPSession): Promise<number> {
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
  const openSome = async () => {
    for (let count = 0; count < OPENINGS; count++) await openAndClose(page, buttons[count % buttons.length]!);
    return heap(session);
  };
  // code that is loaded and compiled on the way stays, and rightly
  const before = await openSome();
  const after = await openSome();
  await context.close();
  return [{ name: `Memory after ${OPENINGS} pages and dialogs`, value: after, limitHere: 1.1 * before, unit: 'MB' }];
};
export default measure;
