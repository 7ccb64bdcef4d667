import './scripts/lib/clock.mjs';
import { defineConfig } from '@playwright/test';
import { findChromium, findWholeChromium } from './scripts/lib/prepare.mjs';
import { freePort } from './scripts/lib/processes.mjs';

// the workers read this file again and must find the same port
const port = (process.env['PORT'] ??= String(await freePort()));
const baseURL = `http://localhost:${port}`;
const chromium = findChromium();
const wholeChromium = findWholeChromium();
const DESKTOP = { viewport: { width: 1280, height: 800 } };

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  forbidOnly: !!process.env['CI'],
  retries: 1,
  reporter: 'list',
  // more than Playwright's usual half of the processors, because journeys mostly wait for their page
  workers: '75%',
  // generous, because other programs may be running on this machine
  timeout: 180_000,
  expect: { timeout: 20_000 },
  use: {
    // shorter than the timeout of a journey, so that the error names the button that is missing
    actionTimeout: 30_000,
    baseURL,
    locale: 'en-GB',
    timezoneId: 'Asia/Kolkata',
    contextOptions: { reducedMotion: 'reduce' },
    launchOptions: { executablePath: chromium },
    screenshot: 'only-on-failure',
    // recording every journey would take 40 % of the time, so only the second attempt of a failed one is recorded
    trace: 'on-first-retry',
  },
  // Journeys run on a phone. Those with { tag: '@sizes' } also run on a desktop, and those with '@desktop' only there. Those with
  // '@every-browser' also run in a complete Chromium, if one is installed and the others use the headless shell.
  projects: [
    { name: 'phone', grepInvert: /@desktop/, use: { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true } },
    { name: 'desktop', grep: /@sizes|@desktop/, use: DESKTOP },
    ...(wholeChromium && wholeChromium !== chromium
      ? [{ name: 'whole browser', grep: /@every-browser/, use: { ...DESKTOP, launchOptions: { executablePath: wholeChromium } } }]
      : []),
  ],
  // also builds the app, if its sources have changed
  webServer: {
    command: 'node scripts/run.mjs start',
    url: baseURL,
    env: { PORT: port, DATA_FILE: ':memory:', TEST_SWITCHES: '1' },
    // the first build takes some minutes if other programs are running on this machine
    timeout: 600_000,
  },
});
